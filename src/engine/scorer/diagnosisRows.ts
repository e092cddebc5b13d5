/*
 * Builds the result row of one record, on two separate paths. A disease is weighed against the
 * findings, its breakdown is summed and bounded, and the bounded score picks the confidence band.
 * A public-health event has no weights: one fact of the case decides between a fixed score and
 * zero. Both paths return the same row shape, so diseases and events can be ranked in one list.
 */
import type { EngineSettings } from '../data/engineSettings'
import type { EventRecord, ScoredDiseaseRecord } from '../diseaseRecord'
import { bandForScore } from './confidenceBands'
import { type CaseFindings, weighDisease } from './diseaseScore'
import type { ClinicalContext } from './findings'
import type { ForcedAlertLevel } from './triageOverrides'
import type { ScoredDiagnosis } from './types'

/**
 * Lies above the reportable minimum of 25 and, where no escalation rule fires, between the score
 * fallbacks of 35 and 55, so such an event on top reads as medium risk.
 */
const EVENT_SCORE = 50

/** The case fact that reports each public-health event. */
const EVENT_FACTS: Partial<Record<string, keyof ClinicalContext>> = {
  cluster_of_deaths: 'cluster_deaths_in_community',
  cluster_similar_symptoms: 'cluster_similar_illness',
  public_health_event_unknown: 'unusual_event_flag',
}

export function scoreDiseaseRecord(
  record: ScoredDiseaseRecord,
  findings: CaseFindings,
  { formula, normalization }: EngineSettings,
  forcedLevel: ForcedAlertLevel | null,
): ScoredDiagnosis {
  // The breakdown is split off because it is summed below; the matched lists go into the row as
  // they are.
  const { score_breakdown, ...matched } = weighDisease(record, findings, formula)
  const total = Object.values(score_breakdown).reduce((sum, points) => sum + points, 0)
  // Rounds first and bounds afterwards. With a floor of 0 and a cap of 100, for example, a total
  // of -12.4 becomes -12 and ends as 0, while 112.4 ends as 100.
  const score = Math.min(
    formula.max_score_cap,
    Math.max(formula.min_score_floor, Math.round(total)),
  )
  return {
    disease_id: record.id,
    name: record.name,
    final_score: score,
    raw_score: score,
    confidence_band: bandForScore(normalization.confidence_bands, score),
    priority_tier: record.priority_tier,
    ihr_category: record.who_category,
    severity: record.severity,
    cfr_pct: record.case_fatality_rate_pct,
    alert_level: forcedLevel ?? record.alert_level_if_top_ranked,
    ...matched,
    score_breakdown,
    key_distinguishers: record.key_distinguishers,
    recommended_tests: record.recommended_tests,
    immediate_actions: record.immediate_actions,
    differential_diseases: record.differential_diseases ?? [],
    probability_like_percent: null,
  }
}

/** An event is reported or it is not: symptoms and exposures have no part in it. */
export function scoreEventRecord(
  record: EventRecord,
  context: ClinicalContext,
  forcedLevel: ForcedAlertLevel | null,
): ScoredDiagnosis {
  // A record whose id is not in the table has no fact, so it counts as not reported: score 0 and
  // level `low`, even when a level is forced.
  const fact = EVENT_FACTS[record.id]
  const isReported = fact !== undefined && Boolean(context[fact])
  const score = isReported ? EVENT_SCORE : 0
  return {
    disease_id: record.id,
    name: record.name,
    final_score: score,
    raw_score: score,
    confidence_band: isReported ? 'moderate' : 'minimal',
    priority_tier: record.priority_tier,
    ihr_category: 'IDSR_EVENT',
    severity: record.severity,
    cfr_pct: null,
    alert_level: isReported ? (forcedLevel ?? record.alert_level_if_top_ranked) : 'low',
    matched_hallmarks: [],
    matched_symptoms: [],
    matched_exposures: [],
    score_breakdown: { event_flag_present: isReported, event_score: score },
    key_distinguishers: [],
    recommended_tests: [],
    immediate_actions: record.immediate_actions,
    differential_diseases: [],
    probability_like_percent: null,
  }
}

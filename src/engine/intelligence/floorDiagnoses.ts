/*
 * Builds fixed, low-scored answers for an ill traveller without calling the scorer, so they are
 * available even when scoring has failed. The first row's illness is picked from the present
 * signs; the second row reuses the first one's shape under another illness and a lower score. The
 * full answer wraps both rows in neutral, low-risk defaults.
 */
import type { EnhancedScoreResult, ScoredDiagnosis } from '../scorer/types'
import { NO_POINTS } from './noPoints'

const FLOOR_SCORE = 22

const FEBRILE_ILLNESS = { disease_id: 'acute_febrile_illness', name: 'Acute febrile illness' }
const UNSPECIFIED_ILLNESS = {
  disease_id: 'viral_syndrome_unspecified',
  name: 'Unspecified viral syndrome',
}

/** Illnesses of no known cause, by the first of their signs that is present. */
const SYNDROMIC_ILLNESSES = [
  {
    disease_id: 'acute_gastroenteritis',
    name: 'Acute gastroenteritis',
    signs: ['watery_diarrhea', 'diarrhea', 'vomiting'],
  },
  {
    disease_id: 'upper_respiratory_tract_infection',
    name: 'Upper respiratory tract infection',
    signs: ['cough', 'sore_throat', 'coryza', 'shortness_of_breath'],
  },
]

/** The least that is said of an ill traveller when no disease of the catalogue is left. */
export function buildFloorCase(present: readonly string[]): ScoredDiagnosis {
  // The order of the illness list decides, not that of the traveller's signs: cough followed by
  // vomiting still gives gastroenteritis. With no match, or no signs at all, the febrile illness
  // stands in.
  const illness = SYNDROMIC_ILLNESSES.find(({ signs }) =>
    signs.some(code => present.includes(code)),
  )
  const { disease_id, name } = illness ?? FEBRILE_ILLNESS
  return {
    disease_id,
    name,
    final_score: FLOOR_SCORE,
    raw_score: FLOOR_SCORE,
    confidence_band: 'low',
    priority_tier: 'tier_4_syndromic',
    ihr_category: null,
    severity: 'mild',
    cfr_pct: null,
    alert_level: 'medium',
    matched_hallmarks: [],
    matched_symptoms: [...present],
    matched_exposures: [],
    score_breakdown: { ...NO_POINTS, symptom_score: FLOOR_SCORE },
    key_distinguishers: [],
    recommended_tests: [],
    immediate_actions: ['Routine clinical assessment', 'Symptomatic care'],
    differential_diseases: [],
    probability_like_percent: 57,
    _is_floor_case: true,
  }
}

export function buildSecondFloorCase(
  present: readonly string[],
  first: ScoredDiagnosis,
): ScoredDiagnosis {
  // The second row must name another illness than the first, so the unspecified one steps in when
  // the febrile one already leads. Both 16 and 18 lie under the first row's 22, which keeps the
  // pair in falling order.
  const [illness, score] =
    first.disease_id === FEBRILE_ILLNESS.disease_id
      ? [UNSPECIFIED_ILLNESS, 16]
      : [FEBRILE_ILLNESS, 18]
  // The spreads go from general to particular: illness and score have to come after the copied
  // row, or its own values would win.
  return {
    ...buildFloorCase(present),
    ...illness,
    final_score: score,
    raw_score: score,
    probability_like_percent: 0,
  }
}

/** The whole answer for an ill traveller whose diseases could not be scored. */
export function answerWithFloorCases(present: readonly string[]): EnhancedScoreResult {
  const floorCase = buildFloorCase(present)
  // The top disease fields below are taken from the same row that leads the ranking, so the two
  // cannot disagree. The second row is shown but not listed as reportable.
  return {
    top_diagnoses: [floorCase, buildSecondFloorCase(present, floorCase)],
    all_reportable: [floorCase],
    overrides_fired: [],
    global_flags: ['FLOOR_CASE_APPLIED'],
    input_summary: { symptoms_count: present.length, confidence_baseline: 'floor' },
    syndrome: {
      syndrome: 'NONE',
      confidence: 'LOW',
      reasoning: 'Floor case — engine error.',
      who_criteria_met: [],
      rule_id: null,
    },
    ihr_risk: {
      risk_level: 'LOW',
      routing_level: 'DISTRICT',
      ihr_alert_required: false,
      ihr_tier: null,
      triggered_rules: [],
      reasoning: ['Floor case applied'],
    },
    non_case: { isNonCase: false, reasoning: 'Floor case' },
    clinical_validation: { needs_emergency_triage: false },
    outbreak_context_used: [],
    is_non_case: false,
    ihr_notification_required: false,
    show_emergency_banner: false,
    top_disease_id: floorCase.disease_id,
    top_disease_confidence: floorCase.confidence_band,
    suggested_risk_level: 'LOW',
    suggested_routing: 'DISTRICT',
  }
}

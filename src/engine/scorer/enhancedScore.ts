/*
 * Answers a case in one of two ways, chosen by the non-case verdict. A non-case gets a fixed,
 * unscored answer, though its vital signs are still checked. For any other case the outbreak
 * context is built first because scoring needs it, and the IHR risk is computed after scoring
 * because it reads the ranking and its flags. Both ways return the same shape, and neither changes
 * the findings it is given.
 */
import { validateClinicalData } from './clinicalValidation'
import type { EngineOptions, EngineVitals, VisitedCountry } from './findings'
import { getNonCaseVerdict } from './nonCaseVerdict'
import type { EngineOperations, GetEnhancedScoreResult } from './operations'
import type { DiseaseScoreResult, EnhancedScoreResult } from './types'
import { deriveWHOSyndrome } from './whoSyndrome'

/** The operations that an answer is made with: those of the app-wide `DISEASES`. */
export type AnswerOperations = Pick<
  EngineOperations,
  'scoreDiseases' | 'buildOutbreakContext' | 'computeIHRRiskLevel'
>

/**
 * The arguments of one call with the defaults filled in, so that the functions below need not deal
 * with missing lists.
 */
export interface ClinicalCase {
  present: readonly string[]
  absent: readonly string[]
  exposures: readonly string[]
  visited: readonly (VisitedCountry | string)[]
  vitals: EngineVitals
  options: EngineOptions
}

/**
 * The innermost layer of the engine's answer for a case. It asks `engine` at every call, and so
 * reaches the outermost layer of the scorer even when that was installed later.
 */
export function enhancedScorer(engine: AnswerOperations): GetEnhancedScoreResult {
  // The defaults stand in for omitted or undefined arguments only; a null is passed on as it is.
  return (present = [], absent = [], exposures = [], visited = [], vitals = {}, options = {}) => {
    const clinicalCase = { present, absent, exposures, visited, vitals, options }
    return getNonCaseVerdict(present, absent, vitals).isNonCase
      ? answerNonCase(engine, clinicalCase)
      : scoreCase(engine, clinicalCase)
  }
}

/** Scores the diseases of a case, whatever the verdict on it is. */
export function scoreCase(
  engine: AnswerOperations,
  clinicalCase: ClinicalCase,
): EnhancedScoreResult {
  // `is_non_case` is false in this answer even if the verdict in `non_case` says otherwise,
  // because a caller may score a case that the verdict would have turned away.
  const { present, absent, exposures, visited, vitals } = clinicalCase
  const outbreakContext = engine.buildOutbreakContext(visited)
  const scored = rankDiseases(engine, clinicalCase, outbreakContext)
  // The first row is taken as the leading diagnosis. With an empty ranking it is undefined, and
  // the top disease and its confidence become null.
  const [topRow] = scored.top_diagnoses
  const ihrRisk = engine.computeIHRRiskLevel(scored, vitals, scored.global_flags, {
    present,
    exposures,
  })
  const validation = validateClinicalData(present, vitals)
  return {
    top_diagnoses: scored.top_diagnoses,
    all_reportable: scored.all_reportable,
    overrides_fired: scored.overrides_fired,
    global_flags: scored.global_flags,
    input_summary: scored.input_summary,
    syndrome: deriveWHOSyndrome(present, vitals),
    ihr_risk: ihrRisk,
    non_case: getNonCaseVerdict(present, absent, vitals),
    clinical_validation: validation,
    outbreak_context_used: outbreakContext,
    is_non_case: false,
    ihr_notification_required: ihrRisk.ihr_alert_required,
    show_emergency_banner: validation.needs_emergency_triage,
    top_disease_id: topRow?.disease_id ?? null,
    top_disease_confidence: topRow?.confidence_band ?? null,
    suggested_risk_level: ihrRisk.risk_level,
    suggested_routing: ihrRisk.routing_level,
  }
}

/**
 * Kept apart from `scoreCase` so that a ranking can be had without the risk assessment, for an
 * outbreak context that the caller supplies.
 */
export function rankDiseases(
  engine: AnswerOperations,
  { present, absent, exposures, vitals, options }: ClinicalCase,
  outbreakContext: readonly string[],
): DiseaseScoreResult {
  // Later spreads win, so a fact in the options beats the nested context of the vitals, which
  // beats a fact standing among the vitals. With `days_since_onset` 1 in the nested context and 8
  // in the options, 8 is scored. A key that is present but undefined also overrides the earlier
  // value.
  return engine.scoreDiseases(present, absent, exposures, {
    outbreak_context: outbreakContext,
    clinical_context: { ...vitals, ...vitals.clinical_context, ...options.clinical_context },
    vaccination_history: options.vaccination_history ?? {},
  })
}

/**
 * Calls neither the scorer nor the risk rules, so the low risk and the district routing are
 * constants here and not results.
 */
function answerNonCase(
  engine: AnswerOperations,
  { present, absent, visited, vitals }: ClinicalCase,
): EnhancedScoreResult {
  // Needed even without symptoms or fever: a pulse of 170 alone calls for emergency triage, which
  // raises the banner and withholds the disposition.
  const validation = validateClinicalData(present, vitals)
  const verdict = getNonCaseVerdict(present, absent, vitals)
  return {
    top_diagnoses: [],
    all_reportable: [],
    overrides_fired: [],
    global_flags: ['NON_CASE_VERDICT'],
    input_summary: { symptoms_count: 0, confidence_baseline: 'non_case' },
    syndrome: {
      syndrome: 'NONE',
      confidence: 'HIGH',
      reasoning: 'No symptoms present.',
      who_criteria_met: [],
      rule_id: null,
    },
    ihr_risk: {
      risk_level: 'LOW',
      routing_level: 'DISTRICT',
      ihr_alert_required: false,
      ihr_tier: null,
      triggered_rules: [],
      reasoning: ['Non-case: no clinical indicators.'],
    },
    // Nobody is to be released on vital signs that call for emergency care.
    non_case: validation.needs_emergency_triage
      ? { ...verdict, recommended_disposition: null }
      : verdict,
    clinical_validation: validation,
    outbreak_context_used: engine.buildOutbreakContext(visited),
    is_non_case: true,
    ihr_notification_required: false,
    show_emergency_banner: validation.needs_emergency_triage,
    top_disease_id: null,
    top_disease_confidence: null,
    suggested_risk_level: 'LOW',
    suggested_routing: 'DISTRICT',
  }
}

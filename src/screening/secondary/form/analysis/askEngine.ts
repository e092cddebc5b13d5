import type { ReportedFlag } from '@/engine/reportTexts/reportedAnswer'
import type { EngineOptions, EngineVitals, VisitedCountry } from '@/engine/scorer/findings'
import type {
  DiseaseScoreResult,
  EnhancedScoreResult,
  OfficerOverrideEligibility,
} from '@/engine/scorer/types'
import { caseLog } from '../caseLog'

/** What the form tells the engine, in every call the same. */
export interface Evidence {
  present: string[]
  absent: string[]
  hasHighFever: boolean
  exposures: string[]
  visited: VisitedCountry[]
  vitals: EngineVitals
}

export interface AnalysisResult extends Omit<EnhancedScoreResult, 'global_flags'> {
  global_flags: ReportedFlag[]
  /** The officer's diseases that the last re-run found without evidence. */
  rejected_overrides?: NonNullable<EnhancedScoreResult['officer_override_rejected']>[]
  /** Stands in for an analysis that could not be run. */
  isSubstitute?: true
}

const NOTHING_SCORED: DiseaseScoreResult = {
  top_diagnoses: [],
  all_reportable: [],
  overrides_fired: [],
  global_flags: [],
  input_summary: { symptoms_count: 0, confidence_baseline: 'very_low' },
}

/** Neither mild nor grave, so that the case can still be filed on the officer's judgement. */
function engineFallbackResult(reasoning: string, scored = NOTHING_SCORED): AnalysisResult {
  return {
    ...scored,
    isSubstitute: true,
    syndrome: {
      syndrome: 'OTHER',
      confidence: 'LOW',
      reasoning,
      who_criteria_met: [],
      rule_id: null,
    },
    ihr_risk: {
      risk_level: 'MEDIUM',
      routing_level: 'DISTRICT',
      ihr_alert_required: false,
      ihr_tier: null,
      triggered_rules: [],
      reasoning: ['Fallback mode'],
    },
    non_case: { isNonCase: false, reasoning },
    clinical_validation: { needs_emergency_triage: false },
    outbreak_context_used: [],
    is_non_case: false,
    ihr_notification_required: false,
    show_emergency_banner: false,
    top_disease_id: null,
    top_disease_confidence: null,
    suggested_risk_level: 'MEDIUM',
    suggested_routing: 'DISTRICT',
  }
}

function ask({ present, absent, exposures, visited, vitals }: Evidence, options?: EngineOptions) {
  const engine = globalThis.DISEASES
  return engine?.getEnhancedScoreResult?.(present, absent, exposures, visited, vitals, options)
}

/** The engine's answer, or a substitute where it is missing or fails. */
export function analyseEvidence(evidence: Evidence): AnalysisResult {
  try {
    const result = ask(evidence)
    if (result) {
      caseLog.ok('getEnhancedScoreResult OK', {
        syndrome: result.syndrome.syndrome,
        is_non_case: result.is_non_case,
        risk_level: result.ihr_risk.risk_level,
        top_disease: result.top_disease_id,
        outbreak_diseases: result.outbreak_context_used.length,
      })
      return result
    }
    caseLog.warn('getEnhancedScoreResult not available — using fallback scoreDiseases')
    const { present, absent, exposures } = evidence
    const scored = globalThis.DISEASES?.scoreDiseases?.(present, absent, exposures, {})
    return engineFallbackResult('Intelligence layer not loaded', scored)
  } catch (error) {
    caseLog.warn('saveStep3AndAnalyse: intelligence call threw', error)
    return { ...engineFallbackResult(''), global_flags: ['ANALYSIS_ERROR'] }
  }
}

function eligibilityWith(id: string, { present, exposures, vitals }: Evidence) {
  const { getOfficerOverrideEligibility } = globalThis.DISEASES?.engine ?? {}
  const answer = getOfficerOverrideEligibility?.(id, present, exposures, vitals)
  return answer ?? ({ selectable: true, reason: '', required_evidence: null } as const)
}

/** `high_fever` is named only for a disease that would be refused without it. */
function evidenceFor(id: string, evidence: Evidence): Evidence {
  if (!evidence.hasHighFever || eligibilityWith(id, evidence).selectable) return evidence
  return { ...evidence, present: [...evidence.present, 'high_fever'] }
}

export function overrideEligibility(id: string, evidence: Evidence): OfficerOverrideEligibility {
  return eligibilityWith(id, evidenceFor(id, evidence))
}

/** The engine's answer when the officer suspects a disease; undefined without the engine. */
export function analyseWithSuspicion(id: string, evidence: Evidence): AnalysisResult | undefined {
  return ask(evidenceFor(id, evidence), { officer_declared_suspicion: id, officer_override: true })
}

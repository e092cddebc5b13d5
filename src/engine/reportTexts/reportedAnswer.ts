import type { EngineOptions } from '../scorer/findings'
import type {
  ClinicalValidation,
  ForcedCaseVerdict,
  GlobalFlag,
  IHRRiskAssessment,
  InputSummary,
  NonCaseVerdict,
  ScoredDiagnosis,
  SyndromeClassification,
} from '../scorer/types'

/** A case whose analysis failed carries a flag that the engine itself never raises. */
export type ReportedFlag = GlobalFlag | 'ANALYSIS_ERROR'

type MayBeMissing = 'name' | 'confidence_band' | 'score_breakdown'

export type ReportedDiagnosis = Omit<ScoredDiagnosis, MayBeMissing> &
  Partial<Pick<ScoredDiagnosis, MayBeMissing>>

/** The engine's answer, or what a failed or reduced analysis put in its place. */
export interface ReportedAnswer {
  is_non_case?: boolean | null
  top_diagnoses?: readonly ReportedDiagnosis[] | null
  overrides_fired?: readonly string[] | null
  global_flags?: readonly ReportedFlag[] | null
  outbreak_context_used?: readonly string[] | null
  syndrome?: Partial<SyndromeClassification> | null
  ihr_risk?: Partial<IHRRiskAssessment> | null
  clinical_validation?: Partial<ClinicalValidation> | null
  non_case?: Partial<NonCaseVerdict> | ForcedCaseVerdict | null
  input_summary?: Partial<InputSummary> | null
  officer_declared_suspicion?: EngineOptions['officer_declared_suspicion'] | null
}

/** The answer with an empty list or record for every part that is missing. */
export function completeAnswer(answer: ReportedAnswer | null | undefined) {
  return {
    isNonCase: answer?.is_non_case === true,
    rows: answer?.top_diagnoses ?? [],
    firedRules: answer?.overrides_fired ?? [],
    flags: answer?.global_flags ?? [],
    outbreakContext: answer?.outbreak_context_used ?? [],
    syndrome: answer?.syndrome ?? {},
    ihrRisk: answer?.ihr_risk ?? {},
    validation: answer?.clinical_validation ?? {},
    nonCase: answer?.non_case ?? {},
    inputSummary: answer?.input_summary ?? {},
    suspicion: answer?.officer_declared_suspicion,
  }
}

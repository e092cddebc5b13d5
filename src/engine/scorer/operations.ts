import type { ClinicalReport, ClinicalReportInput } from '../clinicalReport/types'
import type { ENGINE_TO_WHO_SYNDROME } from '../data/whoSyndromes'
import type { CaseDefinition } from '../diseaseRecord'
import type {
  ClinicalIntelligenceContext,
  ClinicalIntelligenceReport,
} from '../intelligenceReport/types'
import type { ReportedAnswer } from '../reportTexts/reportedAnswer'
import type { IDSRThresholds } from '../rules/idsrThresholds'
import type {
  ClinicalPicture,
  IHR_TIER_BY_RULE,
  IHREscalationRule,
} from '../rules/ihrEscalationRules'
import type { SyndromeRule } from '../rules/syndromeRules'
import type { EngineOptions, EngineVitals, ScoringOptions, VisitedCountry } from './findings'
import type {
  ClinicalValidation,
  DiseaseScoreResult,
  EnhancedScoreResult,
  GlobalFlag,
  IHRRiskAssessment,
  NonCaseVerdict,
  OfficerOverrideEligibility,
  OfficerOverrideExplanation,
  SyndromeClassification,
} from './types'

type Codes = readonly string[]

/** Ranks the diseases. The layers of the scorer share this form, each around the one before. */
export type ScoreDiseases = (
  present: Codes,
  absent?: Codes,
  exposures?: Codes,
  options?: ScoringOptions,
) => DiseaseScoreResult

/** Answers for a whole case; layered like `ScoreDiseases`. */
export type GetEnhancedScoreResult = (
  present?: Codes,
  absent?: Codes,
  exposures?: Codes,
  visited?: readonly (VisitedCountry | string)[],
  vitals?: EngineVitals,
  options?: EngineOptions,
) => EnhancedScoreResult

/** What the engine offers the rest of the system on the app-wide `DISEASES`. */
export interface EngineOperations {
  scoreDiseases: ScoreDiseases
  getEnhancedScoreResult: GetEnhancedScoreResult
  buildOutbreakContext(visited?: readonly (VisitedCountry | string)[]): string[]
  deriveWHOSyndrome(present?: Codes, vitals?: EngineVitals): SyndromeClassification
  getNonCaseVerdict(present?: Codes, absent?: Codes, vitals?: EngineVitals): NonCaseVerdict
  computeIHRRiskLevel(
    result: DiseaseScoreResult | null,
    vitals?: EngineVitals,
    flags?: readonly GlobalFlag[],
    picture?: ClinicalPicture,
  ): IHRRiskAssessment
  validateClinicalData(present?: Codes, vitals?: EngineVitals): ClinicalValidation
  getWHOCaseDefinition(id: string): CaseDefinition | null
  evaluateIDSRThresholds(id: string): IDSRThresholds | null
  generateClinicalReport(
    answer?: ReportedAnswer | null,
    input?: ClinicalReportInput | null,
  ): ClinicalReport
  buildClinicalReport(
    answer?: ReportedAnswer | null,
    context?: ClinicalIntelligenceContext | null,
  ): ClinicalIntelligenceReport
  /** The same function as `deriveWHOSyndrome`. */
  deriveIDSRSyndrome: EngineOperations['deriveWHOSyndrome']
  /** The same function as `getWHOCaseDefinition`. */
  getIDSRCaseDefinition: EngineOperations['getWHOCaseDefinition']
}

/** The tables behind the operations, for screens and reports that explain an answer. */
export interface EngineKnowledge {
  syndrome_rules: readonly SyndromeRule[]
  engine_to_who_syndrome: typeof ENGINE_TO_WHO_SYNDROME
  /** The same table as `engine_to_who_syndrome`. */
  engine_to_idsr_syndrome: typeof ENGINE_TO_WHO_SYNDROME
  ihr_escalation_rules: readonly IHREscalationRule[]
  ihr_tier_by_rule: typeof IHR_TIER_BY_RULE
  IDSR_PHEIC_DISEASES: readonly string[]
  IDSR_AHF_DISEASES: readonly string[]
}

type AskAboutDisease<Answer> = (
  id: string,
  present?: Codes,
  exposures?: Codes,
  vitals?: EngineVitals,
) => Answer

/** What `engine` of `DISEASES` offers for a disease that the officer declares. */
export interface OfficerOperations {
  getOfficerOverrideEligibility: AskAboutDisease<OfficerOverrideEligibility>
  buildOfficerOverrideExplanation: AskAboutDisease<OfficerOverrideExplanation | null>
}

import type { CaseDefinition } from '../diseaseRecord'
import type { IDSRThresholds } from '../rules/idsrThresholds'
import type { EngineOptions, EngineVitals, ScoringOptions, VisitedCountry } from './findings'
import type {
  ClinicalValidation,
  DiseaseScoreResult,
  EnhancedScoreResult,
  GlobalFlag,
  IHRRiskAssessment,
  NonCaseVerdict,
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
  ): IHRRiskAssessment
  validateClinicalData(present?: Codes, vitals?: EngineVitals): ClinicalValidation
  getWHOCaseDefinition(id: string): CaseDefinition | null
  evaluateIDSRThresholds(id: string): IDSRThresholds | null
}

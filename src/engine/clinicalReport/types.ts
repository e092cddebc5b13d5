import type { ExposureAnswer } from '../exposures/exposureCatalogue'
import type { EngineVitals, VisitedCountry } from '../scorer/findings'

/** What the officer did against the engine's advice. */
export interface OfficerOverride {
  syndromeOverridden?: boolean | null
  riskOverridden?: boolean | null
  overrideNonCase?: boolean | null
  /** Ids of the diseases that the officer declared. */
  addedDiseases?: readonly string[] | null
  overrideNote?: string | null
}

/** The facts of a case as the case form holds them. */
export interface ClinicalReportInput {
  vitals?: EngineVitals | null
  presentSymptoms?: readonly string[] | null
  absentSymptoms?: readonly string[] | null
  visitedCountries?: readonly VisitedCountry[] | null
  exposures?: readonly ExposureAnswer[] | null
  /** ENTRY, EXIT or TRANSIT. */
  travelerDirection?: string | null
  poeCode?: string | null
  travelerGender?: string | null
  /** In years; a fraction for infants. */
  travelerAge?: number | null
  officerOverride?: OfficerOverride | null
}

export type ClinicalVerdict =
  'NON_CASE' | 'LOW_PROBABILITY' | 'MODERATE_CONCERN' | 'HIGH_PROBABILITY' | 'CRITICAL_EMERGENCY'

export type SectionSeverity = 'ok' | 'low' | 'moderate' | 'high' | 'critical'

export interface ClinicalReportSection {
  id: string
  title: string
  severity: SectionSeverity
  /** Always empty. */
  icon: string
  paragraphs: string[]
  /** With their own indentation; some begin with a line break. */
  bullets: string[]
}

export interface ClinicalReport {
  verdict: ClinicalVerdict
  headline: string
  risk_color: string
  sections: ClinicalReportSection[]
  summary_brief: string
  /** Empty unless the International Health Regulations ask for a notification. */
  ihr_notification_text: string
  sms_alert: string
  printable_text: string
  generated_at: string
}

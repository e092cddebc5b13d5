import type { RiskLevel } from '@/records/kinds/codes'
import type { EngineRouting } from '../rules/levels'
import type { VisitedCountry } from '../scorer/findings'
import type { ConfidenceBandName } from '../scorer/types'

/** What the caller knows of the traveller, the place and the findings. */
export interface ClinicalIntelligenceContext {
  poe_code?: string | null
  district_code?: string | null
  officer_name?: string | null
  traveler_gender?: string | null
  traveler_age_years?: number | null
  traveler_nationality?: string | null
  present_symptoms?: readonly string[] | null
  absent_symptoms?: readonly string[] | null
  visited_countries?: readonly (VisitedCountry | string)[] | null
  /** The exposures that were confirmed, as texts to be shown. */
  exposures_yes?: readonly string[] | null
}

export type IntelligenceAlertLevel = 'NON_CASE' | RiskLevel

export interface ClinicalIntelligenceSection {
  id: string
  title: string
  level: 'info' | 'low' | 'medium' | 'high' | 'critical'
  /** May hold several paragraphs. */
  body: string
  /** With their own indentation; an empty one stands for an empty line. */
  bullets: string[]
}

export interface ClinicalIntelligenceSummary {
  headline: string
  top_diagnosis: string | null
  confidence: ConfidenceBandName | 'HIGH (non-case)' | null
  ihr_required: boolean
  routing: EngineRouting
  alert_level: IntelligenceAlertLevel
  action_required: string
}

export interface ClinicalIntelligenceReport {
  report_id: string
  generated_at: string
  algorithm_version: string
  intelligence_version: string
  alert_level: IntelligenceAlertLevel
  sections: ClinicalIntelligenceSection[]
  summary: ClinicalIntelligenceSummary
  plain_text: string
}

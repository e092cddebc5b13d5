import type { RiskLevel } from '@/records/kinds/codes'

/** Facts of the case that are neither symptoms nor vital signs. */
export interface ClinicalContext {
  days_since_onset?: number | null
  pregnant?: boolean
  cluster_deaths_in_community?: boolean
  cluster_similar_illness?: boolean
  unusual_event_flag?: boolean
}

/** Vital signs; a missing or null figure was not taken. Case facts may stand among them. */
export interface EngineVitals extends ClinicalContext {
  temperature_c?: number | null
  /** Beats per minute. */
  pulse_rate?: number | null
  /** Breaths per minute. */
  respiratory_rate?: number | null
  /** SpO₂ in percent. */
  oxygen_saturation?: number | null
  /** mmHg */
  bp_systolic?: number | null
  clinical_context?: ClinicalContext
}

export interface VisitedCountry {
  /** ISO alpha-2 */
  country_code: string
  travel_role?: string
}

/** Documented status by vaccine, such as `yellow_fever` to `documented_valid`. */
export type VaccinationHistory = Readonly<Record<string, string>>

export interface ScoringOptions {
  /** Diseases active where the traveller has been. */
  outbreak_context?: readonly string[]
  vaccination_history?: VaccinationHistory
  clinical_context?: ClinicalContext
}

export interface DeclaredSuspicion {
  disease_id?: string
  min_risk_level?: RiskLevel
}

export interface EngineOptions {
  clinical_context?: ClinicalContext
  vaccination_history?: VaccinationHistory
  /** The disease that the officer suspects. */
  officer_declared_suspicion?: string | DeclaredSuspicion
  /** Whether the suspicion is to lead the ranking. */
  officer_override?: boolean
}

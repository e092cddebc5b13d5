import type { RiskLevel } from './codes'

/** What a traveller declared in the self-screening form before the journey. */
export interface SelfScreenDeclaration {
  /** Reference of the pass. */
  public_ref: string
  declared_at: string | null
  traveller_full_name: string | null
  traveller_family_name: string | null
  traveller_given_name: string | null
  sex: string | null
  age_years: number | null
  /** YYYY-MM-DD */
  date_of_birth: string | null
  nationality_country_code: string | null
  travel_document_type: string | null
  phone: string | null
  email: string | null
  home_address: string | null
  in_country_address: string | null
  emergency_contact_name: string | null
  emergency_contact_phone: string | null
  from_country: string | null
  from_country_code: string | null
  visited_country_codes: string[]
  conveyance_type: string | null
  conveyance_identifier: string | null
  seat_number: string | null
  travelling_alone: boolean | null
  expected_arrival_date: string | null
  companions: { full_name: string; [field: string]: unknown }[]
  /** Symptoms and exposures stand here as the traveller read them, as codes and as answers. */
  symptoms: string[]
  symptom_codes: string[]
  symptom_responses: { symptom_code: string; is_present: boolean }[]
  symptom_onset_date: string | null
  exposures: string[]
  exposure_codes: string[]
  exposure_responses: { exposure_code: string; response: 'YES' | 'NO' | 'UNKNOWN' }[]
  feels_unwell: boolean
  temperature: SelfScreenTemperature | null
  risk_band: Exclude<RiskLevel, 'CRITICAL'> | null
  is_flagged: boolean
  reason_labels: string[]
  reason_codes: string[]
  /** The server's summary of suspected diseases, shown as it came. */
  suspected: unknown
  engine_version: string | null
  consent_notice_version: string | null
  consent_accepted_at: string | null
}

export interface SelfScreenTemperature {
  celsius: number | null
  display: string | null
  value: number | null
  unit: string | null
  /** "observed" when it was taken at the border. */
  source: string | null
}

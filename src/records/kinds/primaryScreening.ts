import type { RecordEnvelope } from '../recordEnvelope'
import type { SyncFields } from '../sync/syncFields'
import type {
  CaseStatus,
  Flag,
  ReferralPriority,
  ReferralStatus,
  RiskLevel,
  Sex,
  TemperatureUnit,
  TravelDirection,
  TravelDocumentType,
  UserId,
} from './codes'

/** One traveller at the primary screening desk. */
export interface PrimaryScreeningRecord
  extends RecordEnvelope,
    SyncFields,
    ScreeningProvenance,
    ScreeningServerFields {
  traveler_direction: TravelDirection | null
  gender: Sex
  /** Alpha-2 code, or "UNKNOWN" when the traveller cannot tell. */
  traveler_origin_country_code: string | null
  /** JSON list of the countries of the last 21 days, without the origin; null when not asked. */
  countries_visited_json: string | string[] | null
  conveyance_type: 'AIR' | 'LAND' | 'FOOT' | 'SEA' | null
  /** Flight, vehicle or boat. */
  conveyance_identifier: string | null
  email: string | null
  phone_number: string | null
  destination_address_text: string | null
  traveler_full_name: string | null
  temperature_value: number | null
  temperature_unit: TemperatureUnit | null
  symptoms_present: Flag
  /** JSON list of quick-symptom codes in the order chosen. */
  quick_symptoms_json: string | null
  /** UTC text of the device clock. */
  captured_at: string
  /** IANA name. */
  captured_timezone: string | null
  captured_by_user_id?: UserId | null
  referral_created: Flag
  record_status: 'COMPLETED' | 'VOIDED'
  void_reason: string | null
  traveler_nationality_country_code: string | null
  travel_document_type: TravelDocumentType | null
  travel_document_number: string | null
  traveler_age_years: number | null
  /** YYYY-MM-DD */
  traveler_dob: string | null
  /** The journey calls for the 21-day follow-up. */
  followup_required: Flag
  /** The same traveller has the same key on every visit. */
  traveller_key: string | null
  /** 0 on a copy from a list of the server, which lacks fields and must never be sent back. */
  full_copy_version?: number
  deleted_at?: string | null
}

/** How the identity came onto the form and how far its document was proven. */
export interface ScreeningProvenance {
  capture_method: 'SCAN' | 'PASTE' | 'REPEAT' | 'MANUAL'
  travel_document_expiry: string | null
  travel_document_issuer: string | null
  document_check: 'VERIFIED' | 'READ' | 'FAILED' | 'UNCHECKED' | null
  departure_airport: string | null
  /** Which fields were filled for the officer, and from what. */
  autofill_json: string | Record<string, string> | null
  capture_seconds: number | null
}

/** What the server adds to the screenings that it lists. */
export interface ScreeningServerFields {
  temperature_c?: number | null
  temperature_flag?: string | null
  can_void?: boolean
  screener_name?: string | null
  screener_role?: string | null
  screener_username?: string | null
  screener_phone?: string | null
  notification_id?: number | null
  notification_uuid?: string | null
  notification_status?: ReferralStatus | null
  notification_priority?: ReferralPriority | null
  secondary_case_id?: number | null
  secondary_case_status?: CaseStatus | null
  secondary_risk_level?: RiskLevel | null
  secondary_syndrome?: string | null
  secondary_disposition?: string | null
}

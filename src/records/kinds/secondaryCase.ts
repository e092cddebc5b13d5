import type { RecordEnvelope } from '../recordEnvelope'
import type { SyncFields } from '../sync/syncFields'
import type {
  CaseStatus,
  Flag,
  ReferralPriority,
  ReferralStatus,
  RiskLevel,
  RoutingLevel,
  Sex,
  TemperatureUnit,
  TravelDocumentType,
  UserId,
} from './codes'

/**
 * The clinical case of one referred traveller. The fields of each group are missing until the step
 * of the case form that asks for them is saved.
 */
export interface SecondaryCase
  extends RecordEnvelope,
    SyncFields,
    CaseIdentity,
    CaseVitalSigns,
    CaseDecision,
    CaseServerFields {
  /** The screening's `client_uuid`. */
  primary_screening_id: string
  /** The referral's `client_uuid`; a copy from the server may hold the server's id. */
  notification_id: string | number
  opened_by_user_id: UserId | null
  opened_at: string | null
  /** IANA name. */
  opened_timezone: string | null
  case_status: CaseStatus
  /** Set while the phone holds all fields and rows only of this older version; 0 for a list's copy. */
  full_copy_version?: number
  /**
   * The steps of the case form, by their rows, that this phone saved before it had the screening:
   * their gaps were not left by somebody who knew what the screener had found.
   */
  steps_without_screening?: readonly string[]
  /**
   * What this phone has answered since the server last had the whole case: the version that brought
   * each answer, by its name (`whoseAnswer.ts`), or 0 for a prefill. Missing where nobody can tell.
   */
  unsent_answers?: Readonly<Record<string, number>>
  deleted_at?: string | null
}

export interface CaseIdentity {
  traveler_full_name?: string | null
  /** Empty when no sex was chosen. */
  traveler_gender?: Sex | '' | null
  /** With two decimals for an infant under one year. */
  traveler_age_years?: number | null
  /** YYYY-MM-DD */
  traveler_dob?: string | null
  traveler_initials?: string | null
  traveler_anonymous_code?: string | null
  travel_document_type?: TravelDocumentType | null
  travel_document_number?: string | null
  traveler_nationality_country_code?: string | null
  residence_country_code?: string | null
  journey_start_country_code?: string | null
  phone_number?: string | null
  alternative_phone?: string | null
  email?: string | null
  emergency_contact_name?: string | null
  emergency_contact_phone?: string | null
  residence_address_text?: string | null
  destination_address_text?: string | null
  destination_district_code?: string | null
  traveler_occupation?: string | null
  conveyance_type?: 'AIR' | 'LAND' | 'SEA' | 'OTHER' | null
  conveyance_identifier?: string | null
  seat_number?: string | null
  embarkation_port_city?: string | null
  departure_datetime?: string | null
  /** Local time as the officer typed it, YYYY-MM-DD HH:MM:00. */
  arrival_datetime?: string | null
  purpose_of_travel?: string | null
  planned_length_of_stay_days?: number | null
}

export interface CaseVitalSigns {
  temperature_value?: number | null
  temperature_unit?: TemperatureUnit | null
  pulse_rate?: number | null
  respiratory_rate?: number | null
  bp_systolic?: number | null
  bp_diastolic?: number | null
  oxygen_saturation?: number | null
  triage_category?: 'NON_URGENT' | 'URGENT' | 'EMERGENCY' | null
  emergency_signs_present?: Flag | null
  general_appearance?: 'WELL' | 'UNWELL' | 'SEVERELY_ILL' | null
}

export interface CaseDecision {
  syndrome_classification?: string | null
  risk_level?: RiskLevel | null
  final_disposition?: string | null
  disposition_details?: string | null
  screening_outcome?: string | null
  officer_notes?: string | null
  followup_required?: Flag | null
  followup_assigned_level?: RoutingLevel | null
  followup_consent_at?: string | null
  followup_consent_version?: string | null
  followup_channel_pref?: 'SMS' | 'EMAIL' | null
  dispositioned_at?: string | null
  closed_at?: string | null
}

/** What the server adds to the cases that it lists. */
export interface CaseServerFields {
  opener_name?: string | null
  opener_role?: string | null
  opener_username?: string | null
  opener_phone?: string | null
  opener_email?: string | null
  notification_status?: ReferralStatus | null
  notification_priority?: ReferralPriority | null
  notification_reason_code?: string | null
  notification_reason_text?: string | null
  notification_opened_at?: string | null
  notification_closed_at?: string | null
  notification_assigned_role?: string | null
  primary_temp_value?: number | null
  primary_symptoms_present?: boolean | number | null
  primary_referral_created?: boolean | number | null
  primary_captured_timezone?: string | null
  primary_poe_code?: string | null
  primary_sync_status?: string | null
  top_disease?: { disease_code: string; confidence: number | null } | null
  actions_done_count?: number
}

/** A row that belongs to a case and travels inside it. */
export interface CaseChild {
  client_uuid: string
  /** The case's `client_uuid`. */
  secondary_screening_id: string
  sync_status: 'UNSYNCED' | 'SYNCED'
  deleted_at?: string | null
}

export interface SecondarySymptom extends CaseChild {
  symptom_code: string
  is_present: Flag
  /** YYYY-MM-DD */
  onset_date: string | null
  details: string | null
}

export interface SecondaryExposure extends CaseChild {
  exposure_code: string
  response: 'YES' | 'NO' | 'UNKNOWN'
  details: string | null
}

export interface SecondaryAction extends CaseChild {
  action_code: string
  is_done: Flag
  details: string | null
}

export interface SecondaryTravelCountry extends CaseChild {
  country_code: string
  travel_role: 'VISITED' | 'TRANSIT'
  /** YYYY-MM-DD */
  arrival_date: string | null
  departure_date: string | null
}

export interface SecondarySuspectedDisease extends CaseChild {
  disease_code: string
  display_name?: string | null
  /** From 1, the most likely first. */
  rank_order: number
  /** Percent. */
  confidence: number | null
  confidence_band?: string | null
  source?: 'ENGINE' | 'OFFICER'
  final_score?: number | null
  ihr_category?: string | null
  reasoning: string | null
}

/** Laboratory samples are entered on the server; the phone only holds copies. */
export interface SecondarySample extends CaseChild {
  sample_collected?: boolean | number | null
  sample_type?: string | null
  sample_identifier?: string | null
  lab_destination?: string | null
  collected_at?: string | null
  sample_status?: string | null
  notes?: string | null
}

import { flag, list, number, optional, row, text, texts } from '@/records/rowReader'

const readScreening = row({
  ...texts('client_uuid', 'temperature_unit', 'syndrome_classification'),
  temperature_value: number,
  pulse_rate: number,
  respiratory_rate: number,
  oxygen_saturation: number,
  bp_systolic: number,
  bp_diastolic: number,
  blood_pressure_systolic: number,
  blood_pressure_diastolic: number,

  ...texts('journey_start_country_code', 'embarkation_port_city', 'purpose_of_travel'),
  ...texts('conveyance_type', 'conveyance_identifier', 'seat_number'),
  ...texts('arrival_datetime', 'departure_datetime'),
  planned_length_of_stay_days: number,

  ...texts('traveler_full_name', 'traveler_initials', 'traveler_dob', 'traveler_gender'),
  ...texts('traveler_nationality_country_code', 'traveler_nationality', 'traveler_occupation'),
  traveler_age_years: number,

  ...texts('travel_document_number', 'travel_document_type'),
  ...texts('phone_number', 'alternative_phone', 'email'),
  ...texts('residence_address_text', 'residence_country_code'),
  ...texts('destination_address_text', 'destination_district_code'),
  ...texts('emergency_contact_name', 'emergency_contact_phone'),

  ...texts('case_status', 'triage_category', 'final_disposition', 'screening_outcome'),
  ...texts('followup_assigned_level', 'disposition_details', 'officer_notes'),
  emergency_signs_present: flag,
  followup_required: flag,

  ...texts('scoring_engine_version', 'override_reason'),
  concordance_score: number,
  override_applied: flag,

  ...texts('opened_at', 'dispositioned_at', 'closed_at', 'opened_timezone'),
  ...texts('device_id', 'app_version', 'platform'),
})

const readSuspectedDisease = row({
  ...texts('disease_code', 'disease_name', 'case_definition'),
  confidence: number,
  incubation_days_min: number,
  incubation_days_max: number,
  notifiable_who: flag,
})

const readSymptom = row({
  ...texts('symptom_code', 'symptom_name', 'severity'),
  duration_hours: number,
  is_critical: flag,
  is_present: flag,
})

const readTravelRow = row({
  ...texts('country_code', 'travel_role', 'arrival_date', 'departure_date'),
  days_in_country: number,
})

export type CaseScreening = ReturnType<typeof readScreening>
export type CaseSuspectedDisease = ReturnType<typeof readSuspectedDisease>
export type CaseSymptom = ReturnType<typeof readSymptom>
export type CaseTravelRow = ReturnType<typeof readTravelRow>

/** The members of a case file that tell of the screening behind the alert. */
export const CLINICAL_RECORD = {
  screening: optional(readScreening),
  suspected_diseases: list(readSuspectedDisease),
  /** A case also holds the symptoms that the traveller denied. */
  symptoms: (value: unknown) =>
    list(readSymptom)(value).filter(symptom => symptom.is_present !== false),
  exposures: list(
    row(texts('exposure_code', 'exposure_label', 'response', 'details', 'notes', 'exposure_date')),
  ),
  travel: list(readTravelRow),
  samples: list(
    row(
      texts('result', 'sample_status', 'sample_type', 'lab_destination', 'notes', 'collected_at'),
    ),
  ),
  actions: list(row({ ...texts('action_code', 'action_label'), details: text, is_done: flag })),
}

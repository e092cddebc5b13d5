/*
 * Translates a whole case and its rows for the server, and names the groups of fields that make up
 * a case. The payload sends those groups with null for each gap, passes the coded answers through
 * the shared normalizers, and adds optional fields only where the case has them. Child rows are
 * stripped to the fields sent and freed of repeats. The same groups build the exported lists of
 * findings and answers, and the answers also decide what is filled in from the server's case, so a
 * change to a group reaches both.
 */
import { CASE_FIELD_NORMALIZERS, OPTIONAL_CASE_FIELDS, optionalCaseFields } from '../../caseFields'
import type {
  SecondaryAction,
  SecondaryCase,
  SecondaryExposure,
  SecondarySuspectedDisease,
  SecondarySymptom,
  SecondaryTravelCountry,
} from '../../kinds/secondaryCase'
import { dedupeBy, isBlank } from '../../lists'
import { caseOpener } from './caseOpeningPayload'

/**
 * Rows are handed in by the caller, since the builder reads nothing from the database. A list that
 * is left out is sent as an empty one.
 */
export interface SentCaseChildren {
  symptoms?: SecondarySymptom[]
  exposures?: SecondaryExposure[]
  actions?: SecondaryAction[]
  travelCountries?: SecondaryTravelCountry[]
  suspectedDiseases?: SecondarySuspectedDisease[]
}

export type SecondaryCasePayload = ReturnType<typeof buildSecondaryCasePayload>

/**
 * A name added here is sent with every case, as null where there is no value, and also becomes one
 * of the findings and answers below.
 */
const IDENTITY_AND_JOURNEY = [
  'traveler_age_years',
  'traveler_dob',
  'travel_document_type',
  'travel_document_number',
  'traveler_nationality_country_code',
  'residence_country_code',
  'phone_number',
  'journey_start_country_code',
  'conveyance_type',
  'conveyance_identifier',
  'arrival_datetime',
  'purpose_of_travel',
  'destination_district_code',
  'destination_address_text',
  'traveler_occupation',
  'email',
  'alternative_phone',
  'residence_address_text',
  'emergency_contact_name',
  'emergency_contact_phone',
] as const

/**
 * Sent and shared in the same way as the group above.
 */
const VITAL_SIGNS = [
  'temperature_value',
  'temperature_unit',
  'pulse_rate',
  'respiratory_rate',
  'bp_systolic',
  'bp_diastolic',
  'oxygen_saturation',
] as const

/**
 * Part of the answers but not of the findings.
 */
const FOLLOW_UP = [
  'followup_assigned_level',
  'followup_consent_at',
  'followup_consent_version',
  'followup_channel_pref',
] as const

/** What officers learn of the traveller. */
export const CASE_FINDINGS = [
  'traveler_full_name',
  'traveler_gender',
  ...IDENTITY_AND_JOURNEY,
  ...OPTIONAL_CASE_FIELDS.filter(field => field !== 'disposition_details'),
  ...VITAL_SIGNS,
  'triage_category',
  'emergency_signs_present',
  'general_appearance',
] as const

/** All that officers enter before a case ends. */
export const CASE_ANSWERS = [
  ...CASE_FINDINGS,
  'syndrome_classification',
  'risk_level',
  'officer_notes',
  'followup_required',
  ...FOLLOW_UP,
] as const

/** The whole case with its rows, in the words that the server takes. */
export function buildSecondaryCasePayload(
  secondaryCase: SecondaryCase,
  children: SentCaseChildren = {},
) {
  // `??` replaces only null and undefined, so a measured 0 or an empty text is sent as it stands.
  // The key type makes a misspelt field fail to compile.
  const orNull = (fields: readonly (keyof SecondaryCase)[]) =>
    Object.fromEntries(fields.map(field => [field, secondaryCase[field] ?? null]))
  // The normalizers put older and newer words into those the server knows: 'routine' becomes
  // 'NON_URGENT' and 'ISOLATED_ADMITTED' becomes 'ISOLATED'. The optional fields are spread in
  // without `orNull`, because a missing one must leave no key behind.
  return {
    user_id: caseOpener(secondaryCase),
    record_version: secondaryCase.record_version ?? 1,
    case_status: CASE_FIELD_NORMALIZERS.case_status(secondaryCase.case_status),
    traveler_full_name: secondaryCase.traveler_full_name ?? null,
    traveler_gender: secondaryCase.traveler_gender ?? 'UNKNOWN',
    ...orNull(IDENTITY_AND_JOURNEY),
    ...orNull(VITAL_SIGNS),
    triage_category: CASE_FIELD_NORMALIZERS.triage_category(secondaryCase.triage_category),
    emergency_signs_present: secondaryCase.emergency_signs_present ?? 0,
    general_appearance: secondaryCase.general_appearance ?? null,
    syndrome_classification: CASE_FIELD_NORMALIZERS.syndrome_classification(
      secondaryCase.syndrome_classification,
    ),
    risk_level: CASE_FIELD_NORMALIZERS.risk_level(secondaryCase.risk_level),
    officer_notes: secondaryCase.officer_notes ?? null,
    final_disposition: CASE_FIELD_NORMALIZERS.final_disposition(secondaryCase.final_disposition),
    followup_required: secondaryCase.followup_required ?? 0,
    ...orNull(FOLLOW_UP),
    ...orNull(['dispositioned_at', 'closed_at']),
    ...optionalCaseFields(secondaryCase),
    ...buildChildRows(children),
  }
}

/** One row for each code: the server refuses a case that names one twice. */
function buildChildRows(children: SentCaseChildren) {
  // The first row with a code wins, so the order in which the caller passes rows decides which
  // answer is sent. Naming each field keeps the row's own `client_uuid`, case reference and sync
  // status on the phone.
  return {
    symptoms: dedupeBy(children.symptoms, row => row.symptom_code).map(row => ({
      symptom_code: row.symptom_code,
      is_present: row.is_present,
      onset_date: row.onset_date ?? null,
      details: row.details ?? null,
    })),
    exposures: dedupeBy(children.exposures, row => row.exposure_code).map(row => ({
      exposure_code: row.exposure_code,
      response: row.response,
      details: row.details ?? null,
    })),
    actions: dedupeBy(children.actions, row => row.action_code).map(row => ({
      action_code: row.action_code,
      is_done: row.is_done,
      details: row.details ?? null,
    })),
    travel_countries: dedupeBy(children.travelCountries, countryAndRole).map(row => ({
      country_code: row.country_code,
      travel_role: row.travel_role,
      arrival_date: row.arrival_date ?? null,
      departure_date: row.departure_date ?? null,
    })),
    suspected_diseases: dedupeBy(children.suspectedDiseases, row => row.disease_code).map(row => ({
      disease_code: row.disease_code,
      rank_order: row.rank_order,
      confidence: row.confidence ?? null,
      reasoning: row.reasoning ?? null,
    })),
  }
}

/**
 * The key by which two stays count as one: the same country in the same role. ' ke ' and 'KE' in
 * transit both give 'KE TRANSIT', while a visit to KE gives 'KE VISITED' and stays a row of its
 * own.
 */
function countryAndRole({ country_code, travel_role }: SecondaryTravelCountry) {
  // A null key makes `dedupeBy` leave the row out, so a stay without a country is never sent.
  if (isBlank(country_code)) return null
  return `${country_code.trim().toUpperCase()} ${travel_role ?? ''}`
}

/*
 * Turns a stored screening into the object that goes to the server, field by field, so that the
 * phone's own bookkeeping stays behind. Values that may be too long are either shortened or
 * replaced by null, depending on whether a part of them is still of use. Missing values fall back
 * on the caller's options, on the app's settings or on null. The capture time and the autofill
 * sources have checks of their own at the end of the module.
 */
import { APP_CONFIG } from '../../appConfig'
import {
  capCountriesVisitedJson,
  dropIfTooLong,
  type LimitedField,
  truncateField,
} from '../../fieldLimits'
import type { UserId } from '../../kinds/codes'
import type { PrimaryScreeningRecord } from '../../kinds/primaryScreening'

export interface PrimaryPayloadOptions {
  /** Stands in for a record that does not say who captured it. */
  fallbackUserId?: UserId | null
  /**
   * Used when the record's `device_id` is missing or empty; 'unknown' when the caller gives none.
   */
  deviceFallback?: string
  platformFallback?: string
}

/**
 * Follows from the builder's return value, so a field added there appears here by itself.
 */
export type PrimaryScreeningPayload = ReturnType<typeof buildPrimaryScreeningPayload>

/**
 * An hour, which itself still counts as a valid capture.
 */
const LONGEST_CAPTURE_SECONDS = 3600

/** What the server gets to know of a screening. */
export function buildPrimaryScreeningPayload(
  record: PrimaryScreeningRecord,
  options: PrimaryPayloadOptions = {},
) {
  // These defaults replace only undefined. An empty text from the caller is used as it is.
  const { fallbackUserId, deviceFallback = 'unknown', platformFallback = 'ANDROID' } = options
  // The field's name also selects its limit. `cut` keeps the beginning of a long value, which
  // suits names and addresses.
  const cut = (field: LimitedField) => truncateField(record[field], field)
  // For values that mean nothing when shortened, such as an e-mail address or a date: one that is
  // too long becomes null.
  const whole = (field: LimitedField) => dropIfTooLong(record[field], field)
  // The temperature uses `??`, so that a 0 stays a 0. The user uses `||`, so that null, 0 and an
  // empty text all pass on to the next candidate, and end as undefined when there is none.
  return {
    client_uuid: record.client_uuid,
    reference_data_version: record.reference_data_version || APP_CONFIG.REFERENCE_DATA_VER,
    captured_by_user_id:
      record.created_by_user_id || record.captured_by_user_id || fallbackUserId || undefined,
    traveler_direction: record.traveler_direction || null,
    traveler_origin_country_code: record.traveler_origin_country_code || null,
    gender: record.gender,
    traveler_full_name: cut('traveler_full_name'),
    temperature_value: record.temperature_value ?? null,
    temperature_unit: record.temperature_unit ?? null,
    symptoms_present: record.symptoms_present ?? 0,
    captured_at: record.captured_at,
    captured_timezone: record.captured_timezone || null,
    device_id: record.device_id || deviceFallback,
    app_version: record.app_version || APP_CONFIG.VERSION,
    platform: record.platform || platformFallback,
    record_version: record.record_version || 1,
    quick_symptoms_json: record.quick_symptoms_json ?? null,
    traveler_nationality_country_code: cut('traveler_nationality_country_code'),
    travel_document_type: cut('travel_document_type'),
    travel_document_number: cut('travel_document_number'),
    traveler_dob: cut('traveler_dob'),
    email: whole('email'),
    phone_number: cut('phone_number'),
    destination_address_text: cut('destination_address_text'),
    conveyance_type: whole('conveyance_type'),
    conveyance_identifier: cut('conveyance_identifier'),
    countries_visited_json: capCountriesVisitedJson(record.countries_visited_json),
    capture_method: whole('capture_method'),
    travel_document_expiry: whole('travel_document_expiry'),
    travel_document_issuer: whole('travel_document_issuer'),
    document_check: whole('document_check'),
    departure_airport: whole('departure_airport'),
    autofill_json: dropIfTooLong(asJsonText(record.autofill_json), 'autofill_json'),
    capture_seconds: isCaptureTime(record.capture_seconds) ? record.capture_seconds : null,
    country_code: record.country_code,
    province_code: record.province_code,
    pheoc_code: record.pheoc_code,
    district_code: record.district_code,
    poe_code: record.poe_code,
  }
}

/**
 * The limit is measured on text, so an object has to become JSON first: `{ identity: 'SCAN' }`
 * becomes a text of 19 characters. Text and null pass unchanged.
 */
function asJsonText(value: unknown) {
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : value
}

/**
 * `Number.isInteger` turns away null, fractions and numbers in text. So 0 and 3600 pass, while
 * 12.5, -1 and 3601 are sent as null.
 */
function isCaptureTime(seconds: number | null) {
  return (
    Number.isInteger(seconds) && Number(seconds) >= 0 && Number(seconds) <= LONGEST_CAPTURE_SECONDS
  )
}

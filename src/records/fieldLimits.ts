import { normalizeCountriesVisited } from './countryRules'
import { parseJson } from './keyValueStorage'

/** What the server takes of a primary screening's texts, in Unicode code points. */
export const PRIMARY_FIELD_LIMITS = {
  traveler_full_name: 150,
  traveler_nationality_country_code: 10,
  travel_document_type: 30,
  travel_document_number: 60,
  traveler_dob: 20,
  email: 190,
  phone_number: 40,
  destination_address_text: 255,
  conveyance_type: 10,
  conveyance_identifier: 80,
  countries_visited_json: 2000,
  capture_method: 12,
  travel_document_expiry: 20,
  travel_document_issuer: 10,
  document_check: 12,
  departure_airport: 10,
  autofill_json: 255,
} as const

export type LimitedField = keyof typeof PRIMARY_FIELD_LIMITS

/** For texts that still help when cut, such as a name. */
export function truncateField(value: unknown, field: LimitedField): string | null {
  const characters = [...String(value ?? '')]
  return characters.slice(0, PRIMARY_FIELD_LIMITS[field]).join('').trim() || null
}

/** For texts that are wrong when cut, such as an e-mail address. */
export function dropIfTooLong(value: unknown, field: LimitedField): string | null {
  const text = String(value ?? '')
  return text && [...text].length <= PRIMARY_FIELD_LIMITS[field] ? text : null
}

/** The list of visited countries as JSON text; only one that is too long is read and shortened. */
export function capCountriesVisitedJson(value: unknown): string | null {
  if ((value ?? '') === '') return null
  const text = typeof value === 'string' ? value : JSON.stringify(value)
  if (text.length <= PRIMARY_FIELD_LIMITS.countries_visited_json) return text
  const visited = parseJson(text)
  return visited === null ? null : JSON.stringify(normalizeCountriesVisited(visited))
}

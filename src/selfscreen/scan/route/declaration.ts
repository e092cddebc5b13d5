import { recordsIn } from '@/records/guards'
import type { SelfScreenDeclaration } from '@/records/kinds/selfScreenDeclaration'
import { flag, list, number, optional, row, text, textOrNull, words } from '@/records/rowReader'
import { isFlagSet, upperCode } from '@/records/values'

const RISK_BANDS = ['LOW', 'MEDIUM', 'HIGH'] as const
const RESPONSES = ['YES', 'NO', 'UNKNOWN'] as const

/** What the traveller declared, out of the server's answer to a scan. */
export const readDeclaration: (data: unknown) => SelfScreenDeclaration = row({
  public_ref: text,
  declared_at: textOrNull,
  traveller_full_name: textOrNull,
  traveller_family_name: textOrNull,
  traveller_given_name: textOrNull,
  sex: textOrNull,
  age_years: number,
  date_of_birth: textOrNull,
  nationality_country_code: textOrNull,
  travel_document_type: textOrNull,
  phone: textOrNull,
  email: textOrNull,
  home_address: textOrNull,
  in_country_address: textOrNull,
  emergency_contact_name: textOrNull,
  emergency_contact_phone: textOrNull,
  from_country: textOrNull,
  from_country_code: textOrNull,
  visited_country_codes: words,
  conveyance_type: textOrNull,
  conveyance_identifier: textOrNull,
  seat_number: textOrNull,
  travelling_alone: flag,
  expected_arrival_date: textOrNull,
  companions: value => recordsIn(value).map(one => ({ ...one, full_name: text(one.full_name) })),
  symptoms: words,
  symptom_codes: words,
  symptom_responses: list(row({ symptom_code: text, is_present: isFlagSet })),
  symptom_onset_date: textOrNull,
  exposures: words,
  exposure_codes: words,
  exposure_responses: list(
    row({
      exposure_code: text,
      response: value => RESPONSES.find(known => known === upperCode(value)) ?? 'UNKNOWN',
    }),
  ),
  feels_unwell: isFlagSet,
  temperature: optional(
    row({
      celsius: number,
      display: textOrNull,
      value: number,
      unit: textOrNull,
      source: textOrNull,
    }),
  ),
  risk_band: value => RISK_BANDS.find(band => band === upperCode(value)) ?? null,
  is_flagged: isFlagSet,
  reason_labels: words,
  reason_codes: words,
  suspected: value => value ?? null,
  engine_version: textOrNull,
  consent_notice_version: textOrNull,
  consent_accepted_at: textOrNull,
})

/**
 * The declaration for the case form. That reads answers before codes, so an empty list in place of
 * answers that the server did not send would hide the symptoms and exposures that it did send.
 */
export function declarationToStore(data: Record<string, unknown>): SelfScreenDeclaration {
  const { symptom_codes, exposure_codes } = readDeclaration(data)
  return readDeclaration({
    ...data,
    symptom_responses:
      data.symptom_responses ??
      symptom_codes.map(symptom_code => ({ symptom_code, is_present: true })),
    exposure_responses:
      data.exposure_responses ??
      exposure_codes.map(exposure_code => ({ exposure_code, response: 'YES' })),
  })
}

/** Only what the answer really holds, so that it takes nothing from a declaration that is stored. */
export function statedFields(data: Record<string, unknown>): Partial<SelfScreenDeclaration> {
  const isEmpty = (value: unknown) =>
    (value ?? '') === '' || (Array.isArray(value) && value.length === 0)
  return Object.fromEntries(
    Object.entries(readDeclaration(data)).filter(
      ([field, value]) => !isEmpty(value) && !isEmpty(data[field]),
    ),
  )
}

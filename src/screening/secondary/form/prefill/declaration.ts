/*
 * Reads a declaration of unknown shape into values that the form can hold. Each function takes the
 * raw declaration, drops what it cannot read instead of failing, and returns a profile, symptom
 * pairs, exposure answers or country codes. Nothing is written to the form here; the caller
 * decides which of the values fill a gap.
 */
import { isRecord } from '@/records/guards'
import type { Flag } from '@/records/kinds/codes'
import type { SelfScreenDeclaration } from '@/records/kinds/selfScreenDeclaration'
import { dedupeBy } from '@/records/lists'
import { alpha2, calendarDate, looseText, readCount, trimmedText } from '@/records/values'
import { CONVEYANCE_OPTIONS } from '../data/identityOptions'
import { type ExposureAnswer, RESPONSE_OPTIONS } from '../exposures/useExposures'
import { OLDEST_AGE } from '../identity/age'
import { type CaseProfile, readProfile } from '../identity/profile'
import { codeAmong } from '../options'

/** A traveller wrote it on their own phone: any field may be missing or of another shape. */
export type Declaration = { [Field in keyof SelfScreenDeclaration]?: unknown }

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The document number is never taken from a declaration. */
export function declaredProfile(declared: Declaration): CaseProfile {
  // An unreadable age becomes -1, which fails the range check below and ends as null. A default of
  // 0 would turn it into a newborn's age.
  const age = readCount(declared.age_years) ?? -1
  // An impossible date such as 1991-02-30 comes back empty, and then so does the birth year cut
  // from it.
  const dateOfBirth = calendarDate(declared.date_of_birth)
  // The recognised type decides what else is kept. BUS is not among the options, so its identifier
  // and seat are dropped too; land becomes LAND and keeps the identifier, but no seat.
  const conveyance = codeAmong(CONVEYANCE_OPTIONS, declared.conveyance_type)
  return readProfile({
    traveler_full_name: trimmedText(declared.traveller_full_name),
    traveler_gender: declared.sex,
    traveler_age_years: Number.isInteger(age) && age >= 0 && age <= OLDEST_AGE ? age : null,
    traveler_dob: dateOfBirth,
    _birth_year: dateOfBirth.slice(0, 4),
    traveler_nationality_country_code: alpha2(declared.nationality_country_code),
    travel_document_type: declared.travel_document_type,
    phone_number: trimmedText(declared.phone),
    email: trimmedText(declared.email),
    residence_address_text: trimmedText(declared.home_address),
    emergency_contact_name: trimmedText(declared.emergency_contact_name),
    emergency_contact_phone: trimmedText(declared.emergency_contact_phone),
    journey_start_country_code: alpha2(declared.from_country_code),
    conveyance_type: conveyance,
    conveyance_identifier: conveyance && trimmedText(declared.conveyance_identifier),
    seat_number:
      (conveyance === 'AIR' || conveyance === 'SEA') && trimmedText(declared.seat_number),
    destination_address_text: trimmedText(declared.in_country_address),
  })
}

/** The answers, even an empty list of them, go before the bare codes. */
export function declaredSymptoms({ symptom_responses, symptom_codes }: Declaration) {
  const answers = Array.isArray(symptom_responses)
    ? symptom_responses.filter(isRecord)
    : listOf(symptom_codes).map(symptom_code => ({ symptom_code, is_present: true }))
  // Only true and false are answers. A row with 1 or without a value is left out, not read as
  // absent.
  return answers
    .filter(({ is_present }) => typeof is_present === 'boolean')
    .map((answer): [code: string, presence: Flag] => [
      looseText(answer.symptom_code),
      answer.is_present ? 1 : 0,
    ])
}

/**
 * Under the codes of today's questions. Where several retired codes became one question, an answer
 * to that question itself wins, and else the gravest.
 */
export function declaredExposures({ exposure_responses, exposure_codes }: Declaration) {
  const given = Array.isArray(exposure_responses)
    ? exposure_responses.filter(isRecord)
    : listOf(exposure_codes).map(exposure_code => ({ exposure_code, response: 'YES' }))
  const ranked = given.flatMap(row => {
    // The lookup also takes retired codes and gives the code of today's question; an unknown code
    // drops the row.
    const exposure_code = globalThis.EXPOSURES?.getByCode(looseText(row.exposure_code))?.code
    const response = codeAmong(RESPONSE_OPTIONS, row.response)
    if (!exposure_code || !response) return []
    // The options stand from gravest to least grave, so their position serves as the rank.
    // Reordering them would change which answer wins.
    const gravity = RESPONSE_OPTIONS.findIndex(({ value }) => value === response)
    const answer: ExposureAnswer = { exposure_code, response, details: null }
    // A row that already bears today's code ranks -1, ahead of any gravity. So NO to
    // CONTACT_PERSON_INFECTIOUS itself beats a YES to the retired SEXUAL_CONTACT.
    return { answer, rank: exposure_code === row.exposure_code ? -1 : gravity }
  })
  // The sort must come before the deduplication, which keeps the first answer for a code.
  const answers = ranked.sort((a, b) => a.rank - b.rank).map(({ answer }) => answer)
  return dedupeBy(answers, answer => answer.exposure_code)
}

export function declaredCountries({ visited_country_codes }: Declaration): string[] {
  // Codes are normalised before the set is built, so two spellings of one country give one entry.
  return [...new Set(listOf(visited_country_codes).map(alpha2))].filter(Boolean)
}

/*
 * Converts the traveller's answers between the form's profile, where an empty text stands for no
 * answer, and the stored case, which mostly uses null. Reading goes through readProfile for drafts
 * and cases alike, so wrong shapes become empty in one place. caseIdentityOf leads back to the
 * case.
 */
import type { TravelDocumentType } from '@/records/kinds/codes'
import type { CaseIdentity } from '@/records/kinds/secondaryCase'
import { sqlTimestampOfInput } from '@/records/time/timestamps'
import { calendarDate, looseText, readCount } from '@/records/values'
import { CONVEYANCE_OPTIONS, DOCUMENT_TYPE_OPTIONS, SEX_OPTIONS } from '../data/identityOptions'
import { codeAmong } from '../options'

/** The answers that a case keeps as they were typed or picked. */
const TEXT_FIELDS = [
  'traveler_full_name',
  'travel_document_number',
  'traveler_nationality_country_code',
  'residence_country_code',
  'phone_number',
  'journey_start_country_code',
  'conveyance_identifier',
  'seat_number',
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

export type ProfileText = (typeof TEXT_FIELDS)[number]

export interface CaseProfile extends Record<ProfileText, string> {
  traveler_gender: 'MALE' | 'FEMALE' | ''
  /** A fraction for an infant whose months were chosen. */
  traveler_age_years: number | null
  /**
   * This and the months below serve the form only. They are not written to the case; the year is
   * taken from the date of birth when the case is read again.
   */
  _birth_year: number | null
  _age_months: number | null
  traveler_dob: string
  travel_document_type: TravelDocumentType | ''
  conveyance_type: NonNullable<CaseIdentity['conveyance_type']> | ''
  /** Local time, YYYY-MM-DDTHH:MM. */
  arrival_datetime_input: string
}

/**
 * The type accepts a list with gaps, so a new field of the profile has to be added here by hand.
 */
export const PROFILE_FIELDS: readonly (keyof CaseProfile)[] = [
  ...TEXT_FIELDS,
  'traveler_gender',
  'traveler_age_years',
  '_birth_year',
  '_age_months',
  'traveler_dob',
  'travel_document_type',
  'conveyance_type',
  'arrival_datetime_input',
]

function eachText<Value>(valueFor: (field: ProfileText) => Value) {
  // The entries are exactly those fields, which `fromEntries` cannot tell.
  return Object.fromEntries(TEXT_FIELDS.map(field => [field, valueFor(field)])) as Record<
    ProfileText,
    Value
  >
}

/** The profile in a draft or a case; what is missing or of the wrong shape is empty. */
export function readProfile(given: { [Field in keyof CaseProfile]?: unknown } = {}): CaseProfile {
  // Codes are kept only if they are among the options; an unknown gender, for example, becomes an
  // empty text.
  return {
    ...eachText(field => looseText(given[field])),
    traveler_gender: codeAmong(SEX_OPTIONS, given.traveler_gender),
    traveler_age_years: readCount(given.traveler_age_years),
    _birth_year: readCount(given._birth_year),
    _age_months: readCount(given._age_months),
    traveler_dob: calendarDate(looseText(given.traveler_dob).slice(0, 10)),
    travel_document_type: codeAmong(DOCUMENT_TYPE_OPTIONS, given.travel_document_type),
    conveyance_type: codeAmong(CONVEYANCE_OPTIONS, given.conveyance_type),
    arrival_datetime_input: looseText(given.arrival_datetime_input),
  }
}

/**
 * A stored arrival of "2026-03-10 08:30:00" becomes "2026-03-10T08:30", the form that the input
 * needs, and a birth date of "1990-06-15" gives the year 1990. A missing value stays undefined and
 * is read as empty.
 */
export function profileOfCase(stored: CaseIdentity): CaseProfile {
  return readProfile({
    ...stored,
    _birth_year: stored.traveler_dob?.slice(0, 4),
    arrival_datetime_input: stored.arrival_datetime?.slice(0, 16).replace(' ', 'T'),
  })
}

/**
 * Empty texts become null, except for the gender, which stays an empty text. The age is passed on
 * as it is, since a test for falsy values would turn 0 into null.
 */
export function caseIdentityOf(profile: CaseProfile): CaseIdentity {
  return {
    ...eachText(field => profile[field] || null),
    traveler_gender: profile.traveler_gender,
    traveler_age_years: profile.traveler_age_years,
    traveler_dob: profile.traveler_dob || null,
    travel_document_type: profile.travel_document_type || null,
    conveyance_type: profile.conveyance_type || null,
    arrival_datetime: sqlTimestampOfInput(profile.arrival_datetime_input) || null,
  }
}

/** An age of 0 is an answer. */
export const isEmpty = (value: unknown) => (value ?? '') === ''

/** The fields that hold an answer. */
export function answeredFields<Answers extends Partial<CaseProfile>>(profile: Answers) {
  // A copy, so that deleting the blanks leaves the form's live profile alone.
  const answered: Partial<Answers> = { ...profile }
  for (const field in answered) if (isEmpty(answered[field])) delete answered[field]
  return answered
}

import { alpha2 } from '@/records/values'
import {
  birthDate,
  documentKey,
  nameKey,
  normalizeEmail,
  phoneDigits,
  sexLetter,
} from './identityValues'

/** What tells one traveller from another, in a record or on the form. */
export type TravellerIdentity = Partial<
  Record<
    | 'travel_document_number'
    | 'traveler_nationality_country_code'
    | 'traveler_full_name'
    | 'traveler_dob'
    | 'gender'
    | 'email'
    | 'phone_number',
    unknown
  >
>

/** The same for every visit of one traveller; null when too little is known to tell. */
export function travellerKeyOf(record: TravellerIdentity | null | undefined): string | null {
  if (!record) return null
  const document = documentKey(record.travel_document_number)
  if (document) {
    return `DOC|${document}|${alpha2(record.traveler_nationality_country_code)}`
  }
  const name = nameKey(record.traveler_full_name)
  if (!name) return null
  const born = birthDate(record.traveler_dob)
  if (born) return `NDB|${name}|${born}|${sexLetter(record.gender)}`
  const email = normalizeEmail(record.email)
  if (email) return `NEM|${name}|${email}`
  const phone = phoneDigits(record.phone_number)
  return phone && `NPH|${name}|${phone}`
}

const areSame = (a: string | null, b: string | null) => a !== null && a === b

/**
 * Finds the holder of a document whose nationality was recorded once and not the other time. Two
 * nationalities are left to the keys: document numbers repeat from country to country.
 */
export function sameDocumentHolder(
  a: TravellerIdentity | null | undefined,
  b: TravellerIdentity | null | undefined,
): boolean {
  if (!a || !b) return false
  if (!areSame(documentKey(a.travel_document_number), documentKey(b.travel_document_number))) {
    return false
  }
  const nationalities = [a, b].map(record => alpha2(record.traveler_nationality_country_code))
  if (nationalities.every(Boolean)) return false
  return (
    areSame(nameKey(a.traveler_full_name), nameKey(b.traveler_full_name)) ||
    areSame(birthDate(a.traveler_dob), birthDate(b.traveler_dob))
  )
}

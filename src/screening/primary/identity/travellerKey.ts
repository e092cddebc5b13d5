/*
 * Declares the identity fields that records and the form share, all of them optional, and the
 * functions around them: two normalizers that take unknown values and give a string or null, a key
 * for one traveller, and a comparison of two.
 */
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'

/** What tells one traveller from another in a record or on the form. */
export type TravellerIdentity = Partial<
  Pick<
    PrimaryScreeningRecord,
    | 'travel_document_number'
    | 'traveler_nationality_country_code'
    | 'traveler_full_name'
    | 'traveler_dob'
    | 'email'
    | 'phone_number'
  >
> & { gender?: string | null }

export declare function normalizeEmail(value: unknown): string | null
export declare function phoneDigits(value: unknown): string | null
export declare function travellerKeyOf(record: TravellerIdentity | null | undefined): string | null
export declare function sameDocumentHolder(
  a: TravellerIdentity | null | undefined,
  b: TravellerIdentity | null | undefined,
): boolean

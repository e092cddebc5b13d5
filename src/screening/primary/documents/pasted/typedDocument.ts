import { PRIMARY_FIELD_LIMITS } from '@/records/fieldLimits'
import { alpha3, looseText, trimmedText, upperCode } from '@/records/values'
import type { FieldStatus, ScannedDocument, ScannedSex } from '../scannedDocument'

/** What a pasted text tells of a traveller, as it was found. */
export interface TypedFields {
  name?: unknown
  surname?: unknown
  given?: unknown
  sex?: unknown
  dob?: unknown
  nationality?: unknown
  passport?: unknown
  expiry?: unknown
}

/** "DOE<<JOHN" as "Doe John"; a name in mixed case, such as McDonald, keeps it. */
export function tidyName(value: unknown): string {
  return looseText(value)
    .replace(/[<\s]+/g, ' ')
    .trim()
    .replace(/\b[A-Z]{2,}/g, word => word.charAt(0) + word.slice(1).toLowerCase())
}

const SEX_CODES: ReadonlyMap<string, ScannedSex> = new Map([
  ['M', 'MALE'],
  ['MALE', 'MALE'],
  ['F', 'FEMALE'],
  ['FEMALE', 'FEMALE'],
  ['X', 'OTHER'],
  ['O', 'OTHER'],
  ['UNSPECIFIED', 'OTHER'],
])

export function screeningSexCode(value: unknown): ScannedSex {
  return SEX_CODES.get(upperCode(looseText(value))) ?? ''
}

/** The officer sees and corrects a typed date, so only its form is checked. */
function typedDate(value: unknown): string {
  const text = trimmedText(value)
  return /^\d{4}-\d{2}-\d{2}$/.test(text) ? text : ''
}

const typedStatus = (value: string): FieldStatus => (value ? 'typed' : 'missing')

/** The identity in a typed text; null when it names nobody. */
export function typedDocument(format: string, fields: TypedFields): ScannedDocument | null {
  const name = tidyName(fields.name)
  if (!name) return null
  const given = tidyName(fields.given)
  const sex = screeningSexCode(fields.sex)
  const born = typedDate(fields.dob)
  const nationality = alpha3(fields.nationality)
  const expiry = typedDate(fields.expiry)
  const number = upperCode(fields.passport)
    .replace(/\s+/g, '')
    .slice(0, PRIMARY_FIELD_LIMITS.travel_document_number)
  return {
    format,
    name,
    surname: tidyName(fields.surname),
    given,
    given_names: given,
    sex,
    dob_iso: born,
    nationality_iso3: nationality,
    passport_no: number,
    expiry_iso: expiry,
    source: 'TYPED',
    checksums: null,
    field_status: {
      name: typedStatus(name),
      sex: typedStatus(sex),
      nationality: typedStatus(nationality),
      document_number: typedStatus(number),
      dob: typedStatus(born),
      expiry: typedStatus(expiry),
    },
    warnings: [],
    needs_manual_check: false,
  }
}

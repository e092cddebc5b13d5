/*
 * Finds a traveller's fields in pasted text that has a structure, and hands them to typedDocument
 * along with the format they came from. JSON is tried first, then a link's query, then name and
 * value pairs. Each source supplies only a lookup by key and its own list of name keys; pickFields
 * does the choosing for all three.
 */
import { isRecord } from '@/records/guards'
import { parseJson } from '@/records/keyValueStorage'
import { looseText } from '@/records/values'
import type { ScannedDocument } from '../scannedDocument'
import { type TypedFields, typedDocument } from './typedDocument'

/** The names under which a field may stand; the first that holds a value counts. */
const FIELD_NAMES = {
  surname: ['surname', 'family_name', 'last_name'],
  given: ['given_name', 'given_names', 'first_name'],
  sex: ['sex', 'gender'],
  dob: ['dob', 'date_of_birth', 'birth_date'],
  nationality: ['nationality', 'nationality_iso3'],
  passport: ['passport', 'passport_no', 'document_number'],
  expiry: ['expiry', 'expiration_date'],
}

function pickFields(nameKeys: string[], read: (key: string) => unknown): TypedFields {
  const fields = Object.entries({ name: nameKeys, ...FIELD_NAMES })
  // Blank values are passed over, but the value found is returned as it stood, untrimmed and
  // perhaps not a string.
  return Object.fromEntries(
    fields.map(([field, keys]) => [field, keys.map(read).find(value => looseText(value).trim())]),
  )
}

function fromJson(json: unknown): ScannedDocument | null {
  if (!isRecord(json)) return null
  const fields = pickFields(['full_name', 'name', 'traveler_name'], key => json[key])
  const parts = `${looseText(fields.given)} ${looseText(fields.surname)}`
  // The parts are used only when no name key held a value, as with "Ann" and "McDONALD".
  return typedDocument('JSON', { ...fields, name: fields.name ?? parts })
}

function fromUrl(text: string): ScannedDocument | null {
  try {
    const { searchParams } = new URL(text)
    const nameKeys = ['name', 'full_name', 'traveler', 'n']
    return typedDocument(
      'URL',
      pickFields(nameKeys, key => searchParams.get(key)),
    )
  } catch {
    return null // Not an address.
  }
}

/** "Full Name: JANE DOE; Sex=F" */
function fromPairs(text: string): ScannedDocument | null {
  const values = new Map<string, string>()
  for (const piece of text.split(/[|;\r\n]/)) {
    const [, name, value = ''] = /^\s*([A-Za-z][\w ]*)[:=](.*)/s.exec(piece) ?? []
    // "Full Name" is stored as full_name, and a repeated name overwrites the earlier value.
    if (name) values.set(name.trim().toLowerCase().replace(/ +/g, '_'), value.trim())
  }
  const nameKeys = ['full_name', 'name', 'traveler', 'traveler_name']
  return typedDocument(
    'KV',
    pickFields(nameKeys, key => values.get(key)),
  )
}

/** Reads a traveller out of JSON, a link's query or pairs of names and values. */
export function parseStructuredPaste(text: string): ScannedDocument | null {
  const json = parseJson(text)
  // Text that parses as JSON is never tried as anything else. "Name: Jane Doe" is a valid address
  // with the scheme "name", so it can reach fromPairs only if fromUrl yields null for want of a
  // name.
  return json === null ? (fromUrl(text) ?? fromPairs(text)) : fromJson(json)
}

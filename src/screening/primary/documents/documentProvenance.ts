import type { TravelDocumentType } from '@/records/kinds/codes'
import type { ScreeningProvenance } from '@/records/kinds/primaryScreening'
import { calendarDate, upperCode } from '@/records/values'
import type { ScannedDocument } from './scannedDocument'

/** Where the values that the officer did not type came from. */
export interface AutofillSources {
  identity: 'SCAN' | 'PASTE' | null
  origin: 'BOARDING_PASS' | 'CARRY' | null
  conveyance: 'BOARDING_PASS' | 'CARRY' | null
  contact: 'RETURNING' | null
}

/** All that a record may tell, in its order there; the form itself makes fewer. */
const AUTOFILL_VALUES: readonly [keyof AutofillSources, readonly string[]][] = [
  ['identity', ['SCAN', 'PASTE', 'RETURNING']],
  ['origin', ['BOARDING_PASS', 'CARRY']],
  ['conveyance', ['BOARDING_PASS', 'CARRY', 'POE']],
  ['contact', ['RETURNING']],
]

const DOCUMENT_TYPES: readonly TravelDocumentType[] = [
  'PASSPORT',
  'NATIONAL_ID',
  'LAISSEZ_PASSER',
  'OTHER',
]

/** The type that the form stores. A pasted text tells only the size of the document. */
export function documentTypeOf(
  { document_type, format }: ScannedDocument,
  mode: 'SCAN' | 'PASTE' = 'SCAN',
): TravelDocumentType {
  if (mode === 'PASTE') return format === 'TD1' ? 'NATIONAL_ID' : 'PASSPORT'
  return DOCUMENT_TYPES.find(type => type === upperCode(document_type)) ?? 'OTHER'
}

/** A draft of the form may hold one that an earlier version of the application read. */
type StoredDocument = Partial<ScannedDocument>

/** How far the document proves itself. A camera misreads: only a pasted zone can have failed. */
export function documentCheckOf(
  doc: StoredDocument | null | undefined,
): ScreeningProvenance['document_check'] {
  if (!doc) return null
  const { checksums, source, field_status } = doc
  if (checksums?.valid) return 'VERIFIED'
  if (source?.startsWith('FOLIOSCAN')) {
    const number = field_status?.document_number
    return number === 'verified' || number === 'read' ? 'READ' : 'UNCHECKED'
  }
  if (!checksums) return 'UNCHECKED'
  const { documentNo, dob, expiry, composite } = checksums
  return documentNo && dob && expiry && composite ? 'UNCHECKED' : 'FAILED'
}

const MAX_CAPTURE_SECONDS = 3600

/** Whole seconds; null for what was left open too long to tell anything. */
export function captureSeconds(milliseconds: number | null | undefined): number | null {
  if (typeof milliseconds !== 'number' || !(milliseconds >= 0)) return null
  const seconds = Math.round(milliseconds / 1000)
  return seconds <= MAX_CAPTURE_SECONDS ? seconds : null
}

function autofillJson(sources: Partial<AutofillSources>): string | null {
  const accepted = AUTOFILL_VALUES.flatMap(([key, values]) => {
    const value = upperCode(sources[key])
    return values.includes(value) ? [[key, value]] : []
  })
  return accepted.length > 0 ? JSON.stringify(Object.fromEntries(accepted)) : null
}

const matching = (text: string, pattern: RegExp) => (pattern.test(text) ? text : null)

interface ProvenanceInput {
  doc?: StoredDocument | null
  departureAirport?: string | null
  sources?: Partial<AutofillSources>
  /** Since the officer's first input on this traveller. */
  sinceInputMs?: number | null
}

/** What a screening record tells of the document and of how the form was filled. */
export function documentProvenanceFields({
  doc,
  departureAirport,
  sources = {},
  sinceInputMs,
}: ProvenanceInput): Omit<ScreeningProvenance, 'capture_method'> {
  return {
    travel_document_expiry: matching(calendarDate(doc?.expiry_iso), /^(19[5-9]|20|2100)/),
    travel_document_issuer: matching(upperCode(doc?.issuing_country), /^[A-Z]{1,3}$/),
    document_check: documentCheckOf(doc),
    departure_airport: matching(upperCode(departureAirport), /^[A-Z]{3}$/),
    autofill_json: autofillJson(sources),
    capture_seconds: captureSeconds(sinceInputMs),
  }
}

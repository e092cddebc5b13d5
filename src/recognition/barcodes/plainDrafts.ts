import { type DocumentCategory, type IdentityDraft, UNKNOWN_CODE_NOTE } from '../identityDraft'
import { BRENNIA_NIN } from '../numbers/brenniaNin'
import { barcodeDraft, setIssuingState, sexOf } from './barcodeDraft'

/** A scanned code, made ready for the decoders. */
export interface Payload {
  format: string
  /** Without the white space around it. */
  text: string
  bytes: Uint8Array | null
  /** What is kept of it: its text, or else its bytes. */
  raw: string | null
}

/** Records that a code was seen, and says in its note why little or nothing was read. */
function plainDraft(
  { format, raw }: Payload,
  label: string,
  category: DocumentCategory,
  note: string,
): IdentityDraft {
  return { ...barcodeDraft(label, category, format, raw), notes: [note] }
}

export function encryptedZaLicenceDraft(payload: Payload): IdentityDraft {
  const draft = plainDraft(
    payload,
    'South Africa driving licence (PDF417)',
    'driving_licence',
    'Payload is RSA-encrypted (v1/v2 header). Decoding is not authentication; recorded as present.',
  )
  return setIssuingState(draft, 'ZAF')
}

export function binaryDraft(payload: Payload): IdentityDraft {
  const note = 'Binary payload with no text — recorded as present.'
  return plainDraft(payload, `${payload.format} barcode (binary)`, 'other', note)
}

export function linkDraft(payload: Payload, link: URL): IdentityDraft {
  const note = 'URL recorded; not opened. No identity fields in the link.'
  return plainDraft(payload, `Link QR (${link.hostname})`, 'other', note)
}

export function brenniaNinDraft(payload: Payload): IdentityDraft | null {
  const [number] = BRENNIA_NIN.exec(payload.text.toUpperCase()) ?? []
  if (!number) return null
  const note = 'NIN found inside the barcode payload; remaining fields are not decodable.'
  return {
    ...plainDraft(payload, 'Brennia National ID (barcode)', 'national_id', note),
    confidence: 'extracted',
    documentNumber: number,
    issuingState: 'QWB',
    issuingA2: 'QW',
    // A resident alien's begins with A.
    nationality: number.startsWith('C') ? 'QWB' : null,
    sex: sexOf(number.charAt(1)),
  }
}

/** In bits a character. */
function shannonEntropy(text: string): number {
  const counts = new Map<string, number>()
  for (const character of text) counts.set(character, (counts.get(character) ?? 0) + 1)
  const shares = Array.from(counts.values(), count => count / text.length)
  return shares.reduce((bits, share) => bits - share * Math.log2(share), 0)
}

/** More than words or plain numbers reach. */
const OPAQUE_ENTROPY_BITS = 4.6

export function opaqueDraft(payload: Payload): IdentityDraft | null {
  const { text } = payload
  if (!/^[\w+/=-]{40,}$/.test(text) || shannonEntropy(text) <= OPAQUE_ENTROPY_BITS) return null
  return plainDraft(
    payload,
    'Encrypted / opaque QR (e.g. DRC CENI voter card)',
    'voter_card',
    'Payload is encrypted or opaque by design — recorded as present; identity from the printed face of the card.',
  )
}

/** The last resort. A short text may still be a number or a name, for the officer to confirm. */
export function verbatimDraft(payload: Payload): IdentityDraft {
  const { format, text } = payload
  const number = text.length < 64 ? /\b[A-Z0-9][A-Z0-9/-]{5,24}\b/.exec(text) : null
  return {
    ...plainDraft(payload, `${format} text payload`, 'other', UNKNOWN_CODE_NOTE),
    documentNumber: number?.[0] ?? null,
    fullName: /^[A-Z][A-Z '-]{3,60}$/.test(text) ? text : null,
  }
}

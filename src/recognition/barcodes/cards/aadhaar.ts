/*
 * Reads the two barcodes of India's Aadhaar into identity drafts. One decoder picks attributes out
 * of an XML element by pattern; the other turns a long decimal number into bytes, unzips them and
 * splits the result into text fields that are known by position. Both return null for a text that
 * is not theirs, and both put a number that shows just its last digits under `extra` and leave the
 * document number null.
 */
import { hexToBytes } from '@noble/hashes/utils.js'
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import {
  barcodeDraft,
  isoOfPrinted,
  joinStated,
  normalizeNameText,
  setIssuingState,
  sexOf,
  yearOnlyDate,
} from '../barcodeDraft'
import { gunzipCapped } from '../inflate'
import { unlessMalformed } from '../payloadValues'

const ADDRESS_ATTRIBUTES = 'house street lm loc vtc po subdist dist state pc'.split(' ')

/** The older, unsigned code of India's Aadhaar: one XML element. */
export function decodeAadhaarXml(text: string): IdentityDraft | null {
  if (!/PrintLetterBarcodeData/i.test(text)) return null
  const pairs = text.matchAll(/\b(\w+)\s*=\s*"([^"]*)"/g)
  // Names are lower-cased, so `UID` and `uid` are one key; when a name occurs twice, the later
  // value counts.
  const attributes = new Map(
    Array.from(pairs, ([, name = '', value]) => [name.toLowerCase(), value]),
  )
  const number = attributes.get('uid') || null
  const isMasked = /^x{4}/i.test(number ?? '')
  const base = barcodeDraft('India Aadhaar (legacy QR)', 'national_id', 'AADHAAR_XML', text)
  return {
    ...setIssuingState(base, 'IND'),
    confidence: 'extracted',
    documentNumber: isMasked ? null : number,
    fullName: normalizeNameText(attributes.get('name')),
    sex: sexOf(attributes.get('gender'), /^(?:m$|male)/i, /^(?:f$|female)/i),
    dateOfBirth: isoOfPrinted(attributes.get('dob'), 'dob') ?? yearOnlyDate(attributes.get('yob')),
    extra: statedTexts({
      maskedNumber: isMasked ? number : null,
      address: joinStated(
        ADDRESS_ATTRIBUTES.map(name => attributes.get(name)),
        ', ',
      ),
      careOf: attributes.get('co'),
    }),
    notes: ['Legacy Aadhaar QR is unsigned — compare with the printed card.'],
  }
}

const FIELD_END = 0xff
/** The photo and the signature follow them. */
const MOST_FIELDS = 18

function decimalToBytes(digits: string): Uint8Array {
  const hex = BigInt(digits).toString(16)
  // `toString(16)` drops a leading zero, and `hexToBytes` throws on an odd count of digits: 4095
  // gives fff, which becomes 0fff.
  return hexToBytes(hex.length % 2 ? `0${hex}` : hex)
}

/** One character a byte (ISO 8859-1), not UTF-8. */
function fieldsOf(bytes: Uint8Array): string[] {
  const fields: string[] = []
  let start = 0
  // The limit matters because image bytes may hold 0xff too and would otherwise be split into
  // further fields.
  while (fields.length < MOST_FIELDS) {
    const end = bytes.indexOf(FIELD_END, start)
    if (end < 0) break
    fields.push(Array.from(bytes.subarray(start, end), byte => String.fromCharCode(byte)).join(''))
    start = end + 1
  }
  return fields
}

/** Aadhaar's signed code: one long decimal number whose bytes are gzip data. */
export function decodeAadhaarSecure(text: string): IdentityDraft | null {
  if (!/^\d{400,}$/.test(text)) return null
  const bytes = unlessMalformed(() => gunzipCapped(decimalToBytes(text)))
  if (!bytes) return null
  const fields = fieldsOf(bytes)
  // Taking the version off the front gives both forms the same positions. It has to happen before
  // the fields are named below, or every one of a V2 code would be read a place too early.
  const version = /^V\d$/.test(fields[0] ?? '') ? fields.shift() : 'V1'
  const [, reference = '', name, birth, gender, careOf, ...place] = fields
  const [district, landmark, house, location, pin, post, state, street, subDistrict, town] = place
  // The stored order starts with the district; this one runs from the house to the state, with the
  // pin last.
  const address = [house, street, landmark, location, town, post, subDistrict, district, state, pin]
  const [lastDigits] = /^\d{4}/.exec(reference) ?? []
  const label = `India Aadhaar Secure QR (${version})`
  // Of the payload, the draft keeps the first 64 digits and an ellipsis. The confidence stays
  // `unverified`, as `barcodeDraft` sets it.
  const base = barcodeDraft(label, 'national_id', 'AADHAAR_SECURE', `${text.slice(0, 64)}…`)
  return {
    ...setIssuingState(base, 'IND'),
    fullName: normalizeNameText(name),
    dateOfBirth: isoOfPrinted(birth, 'dob'),
    sex: sexOf(gender, /^M$/, /^F$/),
    extra: statedTexts({
      // As a document number, four digits would make one traveller of many.
      maskedNumber: lastDigits && `XXXX XXXX ${lastDigits}`,
      careOf,
      address: joinStated(address, ', '),
    }),
    notes: [
      'Aadhaar Secure QR — UIDAI RSA signature NOT verified offline; only the last 4 Aadhaar digits are encoded.',
    ],
  }
}

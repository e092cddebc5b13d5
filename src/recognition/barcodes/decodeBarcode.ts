/*
 * Passes a scanned code along a fixed chain of decoders and returns the first draft that fits. The
 * code is first brought into one form, with trimmed text and decoded bytes. Encrypted licences,
 * boarding passes and structured payloads come before free text, and a decoder declines by giving
 * null. The last step for text, and the one for bare bytes, accept whatever reaches them, so there
 * is always a draft.
 */
import { base64UrlToBytes } from '../encodings'
import type { IdentityDraft } from '../identityDraft'
import { draftFromMrz } from '../mrz/draftFromMrz'
import { readMrz } from '../mrz/readMrz'
import { boardingPassDraft } from './boardingPass/boardingPassDraft'
import { parseBcbpFull } from './boardingPass/parseBcbpFull'
import { decodeFayda } from './cards/fayda'
import { decodeZaSmartId, isEncryptedZaLicence } from './cards/southAfrica'
import { decodeJsonPayload, decodeKeyValues, decodeLinkQuery, decodeVCard } from './genericPayloads'
import { unlessMalformed } from './payloadValues'
import {
  binaryDraft,
  brenniaNinDraft,
  encryptedZaLicenceDraft,
  linkDraft,
  opaqueDraft,
  type Payload,
  verbatimDraft,
} from './plainDrafts'
import type { ScannedBarcode } from './scannedBarcode'
import { decodeClaim169, looksLikeBase45 } from './signed/claim169'
import { decodeHc1 } from './signed/hc1'
import { decodeStructuredPayload } from './structuredPayload'

function payloadOf({ format, rawValue, rawBytes }: ScannedBarcode): Payload {
  const text = rawValue?.trim() ?? ''
  // Bytes that are not valid base64 count as absent, and the text can still be read.
  const bytes = rawBytes ? unlessMalformed(() => base64UrlToBytes(rawBytes)) : null
  return { format, text, bytes, raw: text || (bytes && `base64:${rawBytes}`) }
}

function decodeMrzPayload({ format, text }: Payload): IdentityDraft | null {
  const mayBeZone = text.includes('<<') || /^[PIACV][A-Z<]{1,2}[A-Z]{3}/.test(text)
  const reading = mayBeZone && text.replace(/\s/g, '').length >= 72 ? readMrz(text) : null
  // A text may merely look like a zone, so fewer than three passed checks send it on to the later
  // decoders.
  if (!reading || reading.score < 3) return null
  const draft = draftFromMrz(reading)
  const notes = [...draft.notes, 'MRZ read from a barcode payload.']
  return { ...draft, source: 'barcode', rawFormat: format, rawPayload: text, notes }
}

function decodeLink(payload: Payload): IdentityDraft | null {
  const { text } = payload
  // A text that begins like a link but does not parse is left to the next decoders. One that
  // parses always gives a draft, if only of its host.
  const link = /^https?:\/\//i.test(text) ? unlessMalformed(() => new URL(text)) : null
  return link && (decodeLinkQuery(link, text) ?? linkDraft(payload, link))
}

/** From the most telling form to the loosest: the first that fits wins. */
function decodeText(payload: Payload): IdentityDraft {
  const { format, text } = payload
  if (/^HC1:/i.test(text)) return decodeHc1(text)
  return (
    decodeFayda(text) ??
    decodeMrzPayload(payload) ??
    (format === 'PDF417' ? decodeZaSmartId(text) : null) ??
    (looksLikeBase45(text) ? decodeClaim169(text) : null) ??
    decodeJsonPayload(text) ??
    decodeVCard(text) ??
    decodeLink(payload) ??
    decodeKeyValues(text) ??
    brenniaNinDraft(payload) ??
    opaqueDraft(payload) ??
    verbatimDraft(payload)
  )
}

/**
 * The identity that a code carries, or a draft that says what was seen and not read. It never
 * throws, verifies no signature and opens no link.
 */
export function decodeBarcode(barcode: ScannedBarcode): IdentityDraft {
  const payload = payloadOf(barcode)
  const { format, text, bytes } = payload
  // Tested before the text, so whatever text came with an encrypted licence is not read.
  if (format === 'PDF417' && bytes && isEncryptedZaLicence(bytes)) {
    return encryptedZaLicenceDraft(payload)
  }
  // The blanks in which many passes end count towards the length that they declare.
  const pass = parseBcbpFull(barcode.rawValue?.trimStart() ?? '')
  if (pass) return boardingPassDraft(pass)
  const structured = decodeStructuredPayload(format, text, bytes)
  return structured ?? (text ? decodeText(payload) : binaryDraft(payload))
}

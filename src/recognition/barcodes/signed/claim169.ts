/*
 * Turns Base45 text into a draft of the identity that a CBOR web token holds under claim 169. The
 * text becomes bytes, is inflated where it was compressed, and is parsed; unwrapCose then removes
 * the layers around the claims and tells whether they were signed or encrypted. Encrypted content
 * ends in a label and a note, while a readable identity goes through holderOf, which maps its
 * numbered members to the draft.
 */
import { base45Decode, bytesToBase64 } from '../../encodings'
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import { barcodeDraft, isoOfPrinted, joinStated, sexOfCode, upperOrNull } from '../barcodeDraft'
import { inflateCapped } from '../inflate'
import { unlessMalformed } from '../payloadValues'
import { CLAIM_ISSUER, coseField, coseText, decodeCbor, unwrapCose, ZLIB_MAGIC } from './cose'

const CLAIM_IDENTITY = 169
const KEY = {
  id: 1,
  fullName: 4,
  firstName: 5,
  middleName: 6,
  lastName: 7,
  dateOfBirth: 8,
  gender: 9,
  address: 10,
  phone: 12,
  nationality: 13,
  guardian: 15,
  face: 16,
  faceFormat: 17,
}
/** So few bytes are a placeholder, not a picture. */
const PLACEHOLDER_FACE_BYTES = 200

/**
 * Only a hint by shape: a run of twenty digits passes too. Whether the text is a credential shows
 * when it is decoded.
 */
export const looksLikeBase45 = (text: string) => /^[0-9A-Z $%*+./:-]{20,}$/.test(text)

function messageIn(text: string): unknown {
  const bytes = base45Decode(text.trim())
  // In plain CBOR this byte would open a text string, which is no token, so a failure to inflate
  // may end the reading.
  if (bytes[0] === ZLIB_MAGIC) return decodeCbor(inflateCapped(bytes))
  // Zlib data with a smaller window starts with another byte, such as 0x58, so inflating is tried
  // before the bytes are taken as plain CBOR.
  return decodeCbor(unlessMalformed(() => inflateCapped(bytes)) ?? bytes)
}

function holderOf(identity: unknown, issuer: string): Partial<IdentityDraft> {
  const text = (name: keyof typeof KEY) => coseText(identity, KEY[name])
  // Three characters are taken for a code and capitalised, "nga" to "NGA"; other lengths stay as
  // they are. The extra fields keep the text as issued.
  const nationality = text('nationality')
  const face = coseField(identity, KEY.face)
  // 200 bytes are dropped and 201 are kept. The format is then left out together with the face.
  const hasFace = face instanceof Uint8Array && face.length > PLACEHOLDER_FACE_BYTES
  return {
    issuingA2: /\b[A-Z]{2}\b/.exec(issuer)?.[0] ?? null,
    documentNumber: text('id') || null,
    fullName: upperOrNull(text('fullName')),
    givenNames: upperOrNull(joinStated([text('firstName'), text('middleName')], ' ')),
    surname: upperOrNull(text('lastName')),
    dateOfBirth: isoOfPrinted(text('dateOfBirth'), 'dob'),
    sex: sexOfCode(text('gender')),
    nationality: nationality.length === 3 ? nationality.toUpperCase() : nationality || null,
    faceBase64: hasFace ? bytesToBase64(face) : null,
    extra: {
      ...statedTexts({
        issuer,
        address: text('address'),
        phone: text('phone'),
        nationalityRaw: nationality,
        guardian: text('guardian'),
      }),
      ...(hasFace && { faceFormat: text('faceFormat') }),
    },
  }
}

function readClaim169(text: string): IdentityDraft | null {
  const { payload: claims, signed, encrypted } = unwrapCose(messageIn(text))
  const labelled = (label: string) => barcodeDraft(label, 'digital_credential', 'CLAIM169', text)
  if (encrypted) {
    return {
      ...labelled('Encrypted digital ID credential (COSE_Encrypt0)'),
      notes: ['Payload is encrypted for a specific verifier — identity cannot be read offline.'],
    }
  }
  const claim = coseField(claims, CLAIM_IDENTITY)
  // Some issuers encode the identity once more, as a byte string inside the token.
  const identity = claim instanceof Uint8Array ? decodeCbor(claim) : claim
  // Also the way out for a token without the claim, since coseField gives undefined for it.
  if (!(identity instanceof Map)) return null
  return {
    ...labelled('MOSIP digital ID credential (Claim 169)'),
    ...holderOf(identity, coseText(claims, CLAIM_ISSUER)),
    notes: [
      signed
        ? 'Signed credential — signature NOT verified offline (no issuer key).'
        : 'Unsigned credential structure.',
    ],
  }
}

/** A digital identity credential has no prefix: any text that does not decode to one gives null. */
export const decodeClaim169 = (text: string) => unlessMalformed(() => readClaim169(text))

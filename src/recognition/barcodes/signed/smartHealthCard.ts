/*
 * Reads a health card from the long row of digits in its QR code. The digits become the characters
 * of a signed token, whose middle part is inflated and parsed as JSON; holderOf then gathers the
 * patient and the immunizations from the bundle inside. A text of another form gives null, while a
 * card that is incomplete or cannot be decoded gives a draft that says why.
 */
import { isRecord } from '@/records/guards'
import { looseText } from '@/records/values'
import { base64UrlToBytes } from '../../encodings'
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import { barcodeDraft, isoOfPrinted, normalizeNameText, yearOnlyDate } from '../barcodeDraft'
import { inflateRawCapped } from '../inflate'
import { failureText, listOf, memberAt, textAt } from '../payloadValues'

/**
 * The chunk numbers are optional but come as a pair; without them the count defaults to 1.
 */
const CARD_TEXT = /^shc:\/(?:(\d+)\/(\d+)\/)?(\d+)$/i
/** Each two digits are a character, counted from the hyphen. */
const FIRST_CHARACTER_CODE = 45

function claimsIn(digits: string): Record<string, unknown> {
  // For example, 56 76 29 gives the codes 101, 121 and 74, which is "eyJ". An odd digit at the end
  // is ignored.
  const pairs = digits.match(/\d\d/g) ?? []
  const jws = pairs.map(pair => String.fromCharCode(Number(pair) + FIRST_CHARACTER_CODE)).join('')
  // Exactly three parts are required, and only the middle one is used.
  const [, payload] = /^[^.]*\.([^.]*)\.[^.]*$/.exec(jws) ?? []
  if (payload === undefined) throw new Error('not-a-jws')
  // The payload is raw deflate without a zlib header, hence not inflateCapped.
  const json = new TextDecoder().decode(inflateRawCapped(base64UrlToBytes(payload)))
  const claims: unknown = JSON.parse(json)
  // JSON may also be a bare number or text, which has no members to read.
  if (!isRecord(claims)) throw new Error('no-claims')
  return claims
}

function describeImmunization(resource: unknown): string {
  const code = textAt(resource, 'vaccineCode', 'coding', 0, 'code') || '?'
  return `${code}@${textAt(resource, 'occurrenceDateTime')}`
}

function holderOf(claims: Record<string, unknown>): Partial<IdentityDraft> {
  const entries = listOf(memberAt(claims, 'vc', 'credentialSubject', 'fhirBundle', 'entry'))
  const resourcesOf = (type: string) =>
    entries
      .map(entry => memberAt(entry, 'resource'))
      .filter(resource => textAt(resource, 'resourceType') === type)
  const [patient] = resourcesOf('Patient')
  // Wrapping and flattening gives a list whether the member is a list or a single text.
  const givenNames = [memberAt(patient, 'name', 0, 'given')].flat()
  const birthDate = textAt(patient, 'birthDate')
  return {
    surname: normalizeNameText(textAt(patient, 'name', 0, 'family')),
    givenNames: normalizeNameText(givenNames.map(looseText).join(' ')),
    dateOfBirth: isoOfPrinted(birthDate, 'dob') ?? yearOnlyDate(birthDate),
    extra: statedTexts({
      issuer: textAt(claims, 'iss'),
      vaccinations: resourcesOf('Immunization').map(describeImmunization).join('; '),
    }),
  }
}

/** A SMART Health Card: the digits of a signed token whose payload is a deflated FHIR bundle. */
export function decodeSmartHealthCard(text: string): IdentityDraft | null {
  const [, chunk, chunkCount = '1', digits] = CARD_TEXT.exec(text.trim()) ?? []
  if (!digits) return null
  const noting = (note: string) => ({
    ...barcodeDraft('SMART Health Card', 'health_certificate', 'SHC', text),
    notes: [note],
  })
  // One chunk of several holds only part of the token, so decoding is not tried.
  if (chunkCount !== '1') {
    return noting(
      `Chunk ${chunk} of ${chunkCount} — scan every chunk; only complete cards can be decoded.`,
    )
  }
  try {
    return {
      ...noting('SMART Health Card (ES256 JWS) — signature NOT verified offline.'),
      ...holderOf(claimsIn(digits)),
    }
  } catch (error) {
    return noting(`Could not decode the card payload: ${failureText(error)}`)
  }
}

/*
 * Reads the text of a health certificate, prefix included, into a draft. readHc1 unpacks it layer
 * by layer, from Base45 through inflating and CBOR to the signed claims, and then takes the
 * holder, the vaccinations and the tests from the certificate in them. Helpers throw when a layer
 * does not fit, and decodeHc1 turns that into a draft whose note gives the reason.
 */
import { alpha2 } from '@/records/values'
import { base45Decode } from '../../encodings'
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import { barcodeDraft, isoOfPrinted, upperOrNull, yearOnlyDate } from '../barcodeDraft'
import { inflateCapped } from '../inflate'
import { failureText, listOf } from '../payloadValues'
import { CLAIM_ISSUER, coseField, coseText, decodeCbor, unwrapCose, ZLIB_MAGIC } from './cose'

const CLAIM_HEALTH_CERTIFICATE = -260

function certificateIn(claims: unknown): Map<unknown, unknown> {
  const container = coseField(claims, CLAIM_HEALTH_CERTIFICATE)
  // The first of these keys that is present wins, even if its value is no map; that then throws. A
  // missing claim leaves undefined all the way and ends in the same error.
  const certificate = coseField(container, 1) ?? coseField(container, 2) ?? coseField(container, 3)
  if (certificate instanceof Map) return certificate
  throw new Error('no-certificate')
}

function describeVaccination(entry: unknown): string {
  const text = (key: string) => coseText(entry, key)
  // Missing numbers show as "?/?", so that they are not mistaken for a count.
  const dose = `${text('dn') || '?'}/${text('sd') || '?'}`
  return `${text('tg')}:${text('mp') || text('vp')}@${text('dt')} (${dose}) ${text('co')}`
}

const describeTest = (entry: unknown) =>
  `${coseText(entry, 'tt')}@${coseText(entry, 'sc')}: ${coseText(entry, 'tr')}`

/**
 * Vaccinations win where both are present. An entry without members still gives a text, ":@ (?/?)
 * ", so the label depends on there being entries, not on what they hold.
 */
function labelOf(vaccinations: string, tests: string): string {
  if (vaccinations) return 'Digital vaccination certificate (HCERT)'
  return tests ? 'Digital test certificate (HCERT)' : 'Digital health certificate (HCERT)'
}

function readHc1(text: string): IdentityDraft {
  // Cut by length, so the prefix may be in either case. It is not checked here: the caller must
  // have matched it.
  const bytes = base45Decode(text.slice('HC1:'.length).trim())
  const message = decodeCbor(bytes[0] === ZLIB_MAGIC ? inflateCapped(bytes) : bytes)
  const { payload: claims, signed } = unwrapCose(message)
  const certificate = certificateIn(claims)
  const issuer = coseText(claims, CLAIM_ISSUER)
  const name = (key: string) => coseText(coseField(certificate, 'nam'), key)
  // A date that is not whole falls back to its first four characters: "1964-08" gives 1964-00-00,
  // and "unknown" gives null.
  const dob = coseText(certificate, 'dob')
  const vaccinations = listOf(coseField(certificate, 'v')).map(describeVaccination).join('; ')
  const tests = listOf(coseField(certificate, 't')).map(describeTest).join('; ')
  return {
    ...barcodeDraft(labelOf(vaccinations, tests), 'health_certificate', 'HC1', text),
    // Some states name their ministry as the issuer.
    issuingA2: alpha2(issuer) || null,
    surname: upperOrNull(name('fn') || name('fnt')),
    givenNames: upperOrNull((name('gn') || name('gnt')).replaceAll('<', ' ')),
    dateOfBirth: isoOfPrinted(dob, 'dob') ?? yearOnlyDate(dob.slice(0, 4)),
    extra: statedTexts({ issuer, vaccinations, tests }),
    notes: [
      signed
        ? 'Signed certificate — signature NOT verified offline (no trust list).'
        : 'Certificate structure unsigned/unknown.',
    ],
  }
}

/** An EU-style digital health certificate: Base45 of a compressed, signed CBOR web token. */
export function decodeHc1(text: string): IdentityDraft {
  try {
    return readHc1(text)
  } catch (error) {
    return {
      ...barcodeDraft('HC1 certificate (could not decode)', 'health_certificate', 'HC1', text),
      notes: [`Decode failed: ${failureText(error)}`],
    }
  }
}

// @vitest-environment node
import { describe, expect, it } from 'vitest'
import { decodeBarcode } from '../decodeBarcode'
import { c40, sealBytes } from '../testPayloads'
import { decodeC40 } from './sealBytes'

/**
 * Gives the bytes alone, without any text, as base64.
 */
const decode = (bytes: Uint8Array) =>
  decodeBarcode({ format: 'DATA_MATRIX', rawBytes: Buffer.from(bytes).toString('base64') })

/** A visa's seal holds only the first 28 characters of the second line. */
const visaZone = (width: number) =>
  c40(`${'VCD<<DENT<<ARTHUR<PHILIP'.padEnd(width, '<')}1234567XY7GBR5203116M2005250`)

describe('a visible digital seal', () => {
  it('reads C40 as the standard works it out', () => {
    // Worked through: 0xeb04 less 1 is 60163, which is 37 × 1600 + 24 × 40 + 3, so X, K and a
    // space. The second pair ends in the value 0, which adds no character.
    expect(decodeC40(Uint8Array.of(0xeb, 0x04, 0x66, 0xa9))).toBe('XK CD')
    // 0xfe announces a single character, stored as its code plus one: 0x45 gives D.
    expect(decodeC40(Uint8Array.of(0xeb, 0x11, 0xfe, 0x45))).toBe('XKCD')
  })

  // The zones are 72 and 64 characters long. The first is long enough for both two-line cuts, so
  // the checks must choose; the second is too short for lines of 44.
  it.each([
    [1, 44],
    [2, 36],
  ])('of a visa gives the holder from feature %i, and the terms', (tag, width) => {
    // The byte 0x0a shows that the visa type keeps its leading zero.
    const features = {
      [tag]: visaZone(width),
      3: [2],
      4: [90, 0, 0],
      5: c40('ABC424242'),
      6: [0x0a, 0xbc],
    }
    const draft = decode(sealBytes({ issuer: 'D<<', features }))
    expect(draft).toMatchObject({
      source: 'barcode',
      docLabel: 'Visa (ICAO VDS)',
      category: 'visa',
      confidence: 'unverified',
      issuingState: 'DEU',
      surname: 'DENT',
      givenNames: 'ARTHUR PHILIP',
      documentNumber: '1234567XY',
      nationality: 'GBR',
      dateOfBirth: '1952-03-11',
      dateOfExpiry: '2020-05-25',
      notes: [expect.stringContaining('NOT verified')],
    })
    expect(draft.extra).toEqual({
      vdsIssuer: 'D',
      vdsSigner: 'UTTS',
      vdsCertRef: '5B',
      vdsTypeCategory: '1',
      dateOfIssue: '1957-03-25',
      sealSigned: '2020-01-01',
      passportNumber: 'ABC424242',
      numberOfEntries: '2',
      durationOfStay: '90d 0m 0y',
      visaType: '0abc',
    })
  })

  // The first zone has 72 characters, as many as a visa's with lines of 44, but its lines are 36
  // wide. The second has 90, enough for all three cuts, and only lines of 30 are right.
  it.each([
    [
      `${'I<UTODOE<<JANE'.padEnd(36, '<')}T220001020UTO8503127F3001019<<<<<<<0`,
      'JANE',
      'T22000102',
    ],
    [
      'I<UTOD231458907<<<<<<<<<<<<<<<7408122F1204159UTO<<<<<<<<<<<6ERIKSSON<<ANNA<MARIA<<<<<<<<<<',
      'ANNA MARIA',
      'D23145890',
    ],
  ])(
    'cuts %s where its checks hold best, and shows no visa terms on a permit',
    (zone, givenNames, documentNumber) => {
      // The zeros decode to an empty text, so the search must go on to feature 2. Their length of
      // 200 also needs the long form of a DER length.
      const features = { 1: new Array(200).fill(0), 2: c40(zone), 3: c40('UFO001979') }
      const draft = decode(sealBytes({ reference: 251, features }))
      expect(draft).toMatchObject({ category: 'residence_permit', givenNames, documentNumber })
      expect(draft.extra).not.toHaveProperty('numberOfEntries')
    },
  )

  // 252 has no label of its own and is named by its number in hexadecimal.
  it.each([
    [94, 'Emergency travel document (ICAO VDS)'],
    [249, 'Address sticker (VDS)'],
    [250, 'Supplementary sheet (VDS)'],
    [252, 'ICAO visible digital seal (feature 0xfc)'],
    [253, 'Arrival attestation (VDS)'],
  ])('with the reference %i is "%s"', (reference, docLabel) => {
    expect(decode(sealBytes({ reference }))).toMatchObject({
      docLabel,
      category: 'travel_document',
    })
  })

  it('is read in its older version, also when the scanner gives its bytes as text', () => {
    // Latin-1 turns each byte into the character of the same code, so no byte is lost in the text.
    const rawValue = Buffer.from(sealBytes({ version: 2, signer: 'DETS00027' })).toString('latin1')
    expect(decodeBarcode({ format: 'DATA_MATRIX', rawValue }).extra).toMatchObject({
      vdsSigner: 'DETS',
      vdsCertRef: '00027',
      dateOfIssue: '1957-03-25',
    })
  })

  it('keeps the features before one whose length runs past the end', () => {
    const sound = sealBytes({ features: { 3: [2] } }).subarray(0, -66)
    // The length is 0xfffffffa. As a signed 32-bit number it would be -6, which leads from the
    // value's start back to this same tag, and the loop would not end.
    const { extra } = decode(Uint8Array.of(...sound, 4, 0x84, 0xff, 0xff, 0xff, 0xfa, 1, 2, 3))
    expect(extra.numberOfEntries).toBe('2')
    expect(extra).not.toHaveProperty('durationOfStay')
  })

  // The signer FF announces 255 characters, which puts the end of the header at byte 178, past the
  // data. The last row is one byte short of the minimum.
  it.each([
    ['an unknown version', sealBytes({ version: 4 })],
    ['a length that is not hexadecimal', sealBytes({ signer: 'UTTSZZ5B' })],
    ['a header that runs past its end', sealBytes({ signer: 'UTTSFF5B' })],
    ['too few bytes', sealBytes().subarray(0, 19)],
  ])('with %s is no seal', (_, bytes) => {
    expect(decode(bytes).docLabel).toBe('DATA_MATRIX barcode (binary)')
  })
})

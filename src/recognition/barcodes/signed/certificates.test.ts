// @vitest-environment node
import { encode, Tagged } from 'cborg'
import { describe, expect, it } from 'vitest'
import { decodeBarcode } from '../decodeBarcode'
import {
  base45,
  compressedBase45,
  coseSign1,
  hc1Text,
  hcertClaims,
  numbered,
  shcDigits,
  smartHealthCardText,
  VACCINATED,
} from '../testPayloads'

/**
 * Every case goes in through decodeBarcode, so it also covers how a decoder is chosen for the
 * text.
 */
const decode = (rawValue: string) => decodeBarcode({ format: 'QR_CODE', rawValue })
/**
 * The array must match in length too, so a draft with a second note fails here.
 */
const NOT_VERIFIED = { confidence: 'unverified', notes: [expect.stringContaining('NOT verified')] }

describe('an HC1 certificate', () => {
  const signed = coseSign1(hcertClaims())
  // Puts a certificate of the case's own, and its issuer if given, through the same signing and
  // packing as the default one.
  const certified = (certificate: object, issuer?: string) =>
    decode(hc1Text(coseSign1(hcertClaims(certificate, issuer))))

  // Each row takes another path through unwrapCose or readHc1. Without its tag, a signature is
  // known by its list of four parts; tag 61 is peeled off first; uncompressed bytes do not start
  // with 0x78 and so skip inflating. That last row also has its prefix in small letters.
  it.each([
    ['signed and compressed', hc1Text()],
    ['without the tag of its signature', hc1Text(signed.value)],
    ['tagged as a web token', hc1Text(new Tagged(61, signed))],
    ['uncompressed', `hc1:${base45(encode(signed))}`],
  ])('is read %s, and never as verified', (_, text) => {
    expect(decode(text)).toMatchObject({
      ...NOT_VERIFIED,
      docLabel: 'Digital vaccination certificate (HCERT)',
      category: 'health_certificate',
      surname: 'MÜLLER-OKORO',
      givenNames: 'ADA GRACE',
      dateOfBirth: '1988-02-26',
      issuingA2: 'AT',
      issuingState: null,
      extra: { issuer: 'AT', vaccinations: '840539006:EU/1/20/1528@2021-06-18 (2/2) AT' },
    })
  })

  it('is named after what it certifies', () => {
    // The time stands in a CBOR tag, and coseField has to take it out for the text to show.
    const test = { tt: 'LP6464-4', sc: new Tagged(0, '2021-05-30T10:12:22Z'), tr: '260373001' }
    // An empty list of vaccinations gives an empty text, so the label falls through to the tests.
    const tested = certified({ ...VACCINATED, v: [], t: [test] })
    expect(tested.docLabel).toBe('Digital test certificate (HCERT)')
    // Compared as a whole, to show that the empty vaccinations leave no entry behind.
    expect(tested.extra).toEqual({
      issuer: 'AT',
      tests: 'LP6464-4@2021-05-30T10:12:22Z: 260373001',
    })
    // Entries under r are not read, so the label stays the general one.
    expect(certified({ ...VACCINATED, v: null, r: [{}] }).docLabel).toBe(
      'Digital health certificate (HCERT)',
    )
  })

  it('makes do with what a sparse one gives, and takes no free text for a code or a date', () => {
    // The date is not whole, so only its year is kept: 1964-08 becomes 1964-00-00. The vaccination
    // has no mp, so vp takes its place, and each missing dose number becomes a question mark.
    expect(
      certified({
        nam: { fnt: 'DE<LA<CRUZ', gnt: 'ANA<MARIA' },
        dob: '1964-08',
        v: [{ vp: 'J07BX03' }],
      }),
    ).toMatchObject({
      surname: 'DE<LA<CRUZ',
      givenNames: 'ANA MARIA',
      dateOfBirth: '1964-00-00',
      extra: { vaccinations: ':J07BX03@ (?/?) ' },
    })
    // A name that is no map gives empty texts, which become null. The first four letters of the
    // date are no year, and the issuer is no country code.
    expect(certified({ nam: 7, dob: 'unknown' }, 'Ministry of Health')).toMatchObject({
      surname: null,
      dateOfBirth: null,
      issuingA2: null,
    })
    // Here the claims are packed without a signature around them, so unwrapCose stops at once with
    // signed still false.
    expect(decode(hc1Text(hcertClaims())).notes).toEqual([
      'Certificate structure unsigned/unknown.',
    ])
  })

  // The three rows fail at different steps: # is not in the Base45 alphabet, the claims hold an
  // issuer but no certificate, and the zeros pack small but inflate past the cap.
  it.each([
    ['base45-invalid', 'HC1:NCF#'],
    ['no-certificate', hc1Text(coseSign1(numbered({ 1: 'AT' })))],
    ['payload-too-large', hc1Text(new Uint8Array(3_000_000))],
  ])('says %s when it was not read', (reason, text) => {
    expect(decode(text)).toMatchObject({
      docLabel: 'HC1 certificate (could not decode)',
      notes: [`Decode failed: ${reason}`],
    })
  })
})

describe('a SMART Health Card', () => {
  const patient = {
    resourceType: 'Patient',
    name: [{ family: 'Añez', given: ['John', 'B.'] }],
    birthDate: '1951-01-20',
  }
  const dose = {
    resourceType: 'Immunization',
    vaccineCode: { coding: [{ code: '207' }] },
    occurrenceDateTime: '2021-01-01',
  }
  // The last immunization has neither code nor date and comes out as "?@", so a gap does not hide
  // that a dose was recorded.
  const card = smartHealthCardText([patient, dose, { resourceType: 'Immunization' }])

  // A card marked as chunk 1 of 1 is complete and must read like one without chunk numbers. The
  // prefix in capitals must match as well.
  it.each([
    ['whole', card],
    ['as its only chunk', card.replace('shc:/', 'SHC:/1/1/')],
  ])('is read %s', (_, text) => {
    expect(decode(text)).toMatchObject({
      ...NOT_VERIFIED,
      surname: 'AÑEZ',
      givenNames: 'JOHN B.',
      dateOfBirth: '1951-01-20',
      extra: { issuer: 'https://health.example', vaccinations: '207@2021-01-01; ?@' },
    })
  })

  // The year fallback gets the whole text here, not its first four characters as in an HC1
  // certificate. So 1951 gives a date and 1951-01 gives null.
  it.each([
    ['1951', '1951-00-00'],
    ['1951-01', null],
    ['none', null],
  ])('gives the birth date %s as %s', (birthDate, iso) => {
    expect(decode(smartHealthCardText([{ ...patient, birthDate }])).dateOfBirth).toBe(iso)
  })

  // In order: a part of a larger card, a token with two parts instead of three, a payload that
  // inflates past the cap, and a text that is not in digits and so is left to the general
  // fallback.
  it.each([
    [
      card.replace('shc:/', 'shc:/1/3/'),
      'Chunk 1 of 3 — scan every chunk; only complete cards can be decoded.',
    ],
    [`shc:/${shcDigits('a.b')}`, 'Could not decode the card payload: not-a-jws'],
    [
      smartHealthCardText([{ text: ' '.repeat(300_000) }]),
      'Could not decode the card payload: payload-too-large',
    ],
    ['shc:/letters', 'Unrecognised text payload recorded verbatim.'],
  ])('says why it was not read (%#)', (text, note) => {
    expect(decode(text)).toMatchObject({ surname: null, notes: [note] })
  })
})

describe('a seal in JSON', () => {
  const sealed = (t: string, msg: object) =>
    decode(JSON.stringify({ data: { hdr: { t, v: 1, is: 'AUS' }, msg }, sig: { alg: 'ES256' } }))

  it('proves a vaccination', () => {
    // The two spaces in the name must shrink to one, and the number 12 must come out as text.
    const pid = { n: 'Citizen  Jane Sue', dob: '1961-05-15', sex: 'F', i: 'PA0941262', ai: 12 }
    const ve = [
      {
        des: 'XM68M6',
        nam: 'Comirnaty',
        vd: [
          { dvc: '2021-03-03', seq: 1 },
          { dvc: '2021-03-24', seq: 2 },
        ],
      },
    ]
    expect(sealed('icao.vacc', { pid, ve })).toMatchObject({
      ...NOT_VERIFIED,
      docLabel: 'ICAO VDS-NC proof of vaccination',
      issuingState: 'AUS',
      issuingA2: 'AU',
      fullName: 'CITIZEN JANE SUE',
      dateOfBirth: '1961-05-15',
      sex: 'F',
      documentNumber: 'PA0941262',
      extra: {
        additionalIdentifier: '12',
        vaccinations: 'XM68M6 Comirnaty 2021-03-03#1,2021-03-24#2',
      },
    })
  })

  it('proves a test, or names a type that it does not know', () => {
    // The type is matched in capitals too. The details are kept as JSON cut to 300 characters: the
    // 15 that the pattern spells out and 285 more.
    const tested = sealed('ICAO.TEST', { tr: { r: 'negative', m: 'x'.repeat(400) } })
    expect(tested.docLabel).toBe('ICAO VDS-NC proof of testing')
    expect(tested.extra.tests).toMatch(/^\{"r":"negative".{285}$/)
    expect(sealed('icao.rcvy', {}).docLabel).toBe('ICAO VDS-NC (icao.rcvy)')
  })
})

describe('a Claim 169 credential', () => {
  // One byte more than the largest placeholder, so this is the smallest face that is kept.
  const face = new Uint8Array(201).fill(7)
  // The identifier is above 2^53, so it must stay a bigint on its way to text, or its last digits
  // would change.
  const holder = {
    1: 9876543210987654321n,
    4: 'Amina N Bello',
    5: 'Amina',
    6: 'N',
    7: 'Bello',
    8: '19880102',
    9: 2,
    10: '1 Main Road',
    13: 'nga',
    16: face,
    17: 4,
  }
  // The country is found as the two capitals that stand alone at the end of the issuer's name.
  const credential = (identity: unknown) =>
    coseSign1(numbered({ 1: 'Identity Authority, NG', 169: identity }))

  it.each([
    ['a map', numbered(holder)],
    ['a byte string', encode(numbered(holder))],
  ])('is read with its identity as %s', (_, identity) => {
    const text = compressedBase45(new Tagged(61, credential(identity)))
    // A space is a Base45 digit. This makes sure that the sample has one, so that a reading which
    // drops or refuses spaces fails.
    expect(text).toContain(' ')
    expect(decode(text)).toMatchObject({
      ...NOT_VERIFIED,
      category: 'digital_credential',
      issuingA2: 'NG',
      documentNumber: '9876543210987654321',
      fullName: 'AMINA N BELLO',
      givenNames: 'AMINA N',
      surname: 'BELLO',
      dateOfBirth: '1988-01-02',
      sex: 'F',
      nationality: 'NGA',
      faceBase64: Buffer.from(face).toString('base64'),
      extra: { address: '1 Main Road', nationalityRaw: 'nga', faceFormat: '4' },
    })
  })

  it('is read uncompressed too, and keeps no face that is too small to be one', () => {
    // Leaving out the first byte makes the face 200 bytes long, which is exactly the limit and no
    // longer counts as a picture.
    const draft = decode(base45(encode(credential(numbered({ 1: 'A1', 16: face.subarray(1) })))))
    expect(draft).toMatchObject({ documentNumber: 'A1', faceBase64: null, sex: null })
  })

  it('is recorded as present when encrypted, and is none without its claim', () => {
    // The tag alone decides: unwrapCose returns at 16 without looking at the three parts.
    const encrypted = new Tagged(16, [new Uint8Array(), new Map(), face])
    expect(decode(compressedBase45(encrypted)).docLabel).toBe(
      'Encrypted digital ID credential (COSE_Encrypt0)',
    )
    // A sound signed token with other claims must give null in the Claim 169 decoder, and so end
    // as an ordinary barcode.
    expect(decode(compressedBase45(coseSign1(hcertClaims()))).category).toBe('other')
  })
})

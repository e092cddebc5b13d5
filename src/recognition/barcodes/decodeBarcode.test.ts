// @vitest-environment node
import { encode } from 'cborg'
import { describe, expect, it } from 'vitest'
import { randomFrom } from '@/records/testingRandom'
import { passportLines } from '../mrz/testDocuments'
import { decodeBarcode } from './decodeBarcode'
import type { ScannedBarcode } from './scannedBarcode'
import {
  aadhaarSecureText,
  aamvaText,
  base45,
  bcbpLeg,
  boardingPassText,
  c40,
  coseSign1,
  hc1Text,
  hcertClaims,
  numbered,
  sealBytes,
  sized,
  smartHealthCardText,
} from './testPayloads'

/**
 * Scans as a QR code, which keeps these texts away from the branches that ask for PDF417 and puts
 * "QR_CODE" in the label that UNREAD expects.
 */
const decode = (rawValue: string) => decodeBarcode({ format: 'QR_CODE', rawValue })
const UNREAD = {
  docLabel: 'QR_CODE text payload',
  category: 'other',
  surname: null,
  fullName: null,
}

// Rows with UNREAD fall through every decoder to the verbatim draft. Two rows mark the bound for
// opaque text: 44 different characters carry log2(44), about 5.5 bits each, which is above 4.6,
// while 44 times "a" carries 0. In the link, the surname is given twice and the later one wins.
describe('a payload of no known standard', () => {
  it.each([
    [
      '{"person":{"surname":"Doe","given_names":"Jane"},"id":"x1","name":"J D","tel":["1","2"]}',
      {
        docLabel: 'JSON identity payload',
        category: 'digital_credential',
        surname: 'DOE',
        givenNames: 'JANE',
        fullName: null,
        documentNumber: 'x1',
        extra: { phone: '1,2' },
      },
    ],
    [
      '{"Full Name":"Jane Doe","no":7,"passport":"P1","sex":"other","expiry":"01/02/31","dob":null}',
      {
        fullName: 'JANE DOE',
        documentNumber: '7',
        sex: 'X',
        dateOfExpiry: '2031-02-01',
        dateOfBirth: null,
      },
    ],
    ['{"__proto__":{"family":{"name":"Doe"}}}', { surname: 'DOE' }],
    ['{"name":{"first":"Jo"}}', UNREAD],
    ['{"name":[[{"first":"Jo"}]]}', UNREAD],
    ['[{"name":"Jo"}]', UNREAD],
    [
      'begin:vcard\r\nN;CHARSET=UTF-8:Doe;Jane;;;\r\nFN:Jane Doe\r\nBDAY:19900112\r\nTEL;TYPE=CELL:+254700\r\nEND:VCARD',
      {
        rawFormat: 'VCARD',
        surname: 'DOE',
        givenNames: 'JANE',
        dateOfBirth: '1990-01-12',
        extra: { phone: '+254700' },
      },
    ],
    [
      'HTTPS://id.example/v?surname=Roe&dob=1990-01-12&surname=Doe',
      {
        docLabel: 'Link payload (id.example)',
        surname: 'DOE',
        notes: [expect.any(String), 'Never opened — links are recorded, not followed.'],
      },
    ],
    ['https://id.example/about', { docLabel: 'Link QR (id.example)', category: 'other' }],
    [
      'Last Name : Doe ; nationality=som\nstatus: Refugee',
      { rawFormat: 'KV', category: 'refugee_document', surname: 'DOE', nationality: 'SOM' },
    ],
    ['abc=1;def=2', UNREAD],
    ['name: Jane', UNREAD],
    [
      'abcdefghijklmnopqrstuvABCDEFGHIJKLMNOPQRSTUV',
      { category: 'voter_card', documentNumber: null },
    ],
    ['a'.repeat(44), UNREAD],
    ['JANE DOE', { fullName: 'JANE DOE', documentNumber: null }],
    ['card 123456/78/1', { ...UNREAD, documentNumber: '123456/78/1' }],
  ])('%j', (text, expected) => {
    // Only the members named here are compared. The row is spread last, so it can replace a shared
    // value, and the text must have no white space around it, since the payload keeps it trimmed.
    expect(decode(text)).toMatchObject({
      source: 'barcode',
      confidence: 'unverified',
      rawPayload: text,
      ...expected,
    })
  })

  it('is a passport zone only when three of its checks hold', () => {
    const zone = passportLines().join('\n')
    expect(decode(zone)).toMatchObject({
      source: 'barcode',
      rawFormat: 'QR_CODE',
      confidence: 'validated',
      surname: 'WANJIRU',
      notes: ['MRZ read from a barcode payload.'],
    })
    // One changed digit upsets enough check digits to bring the score under 3. No later decoder
    // claims the two lines either, so they end in the verbatim draft.
    expect(decode(zone.replace('900214', '900215'))).toMatchObject(UNREAD)
  })

  // The first letter decides: C tells the nationality, while A leaves it null although the issuing
  // state is still known.
  it.each([
    ['CF85012345ABCD', 'QWB'],
    ['AF85012345ABCD', null],
  ])('with the Brennian number %s tells the nationality %s', (number, nationality) => {
    const known = { documentNumber: number, issuingState: 'QWB', sex: 'F', nationality }
    // The "x" in front shows that the number is found inside a longer text. Its second letter, F,
    // gives the sex.
    expect(decode(`x ${number}`)).toMatchObject(known)
  })

  // The blank rawValue trims to nothing, so only the bytes can speak. Text that is not base64
  // gives no bytes, and then there is no raw payload to keep, but still a draft.
  it.each([
    ['AQID', 'base64:AQID'],
    ['not base64!', null],
  ])('of the bytes %s is recorded as present', (rawBytes, rawPayload) => {
    expect(decodeBarcode({ format: 'AZTEC', rawValue: ' ', rawBytes })).toMatchObject({
      docLabel: 'AZTEC barcode (binary)',
      rawPayload,
    })
  })
})

describe('a damaged or hostile payload', () => {
  // The fixed seed makes each run damage the samples in the same way, so a failure can be
  // repeated.
  const random = randomFrom(2026)
  const randomBelow = (bound: number) => Math.floor(random() * bound)

  // Works on a copy, because the same sample is damaged anew in every round. Kind 0 cuts the data
  // off, perhaps to nothing; kind 1 replaces everything from the chosen place on; kinds 2 and 3
  // both flip a single bit, so about half of the results are almost sound.
  function damaged(sound: Uint8Array): Buffer {
    const bytes = Buffer.from(sound)
    const place = randomBelow(bytes.length)
    const kind = randomBelow(4)
    if (kind === 0) return bytes.subarray(0, place)
    if (kind === 1)
      return Buffer.from(bytes.map((byte, index) => (index < place ? byte : randomBelow(256))))
    bytes.writeUInt8(bytes.readUInt8(place) ^ (1 << randomBelow(8)), place)
    return bytes
  }

  function expectPlainAnswer(barcode: ScannedBarcode) {
    // The raw payload is set apart because it repeats the input, where damage could spell "NaN" by
    // chance; it only helps to explain a failure.
    const { rawPayload, ...draft } = decodeBarcode(barcode)
    const shown = JSON.stringify(draft)
    // The pattern catches values that were turned into text by mistake, such as a missing member
    // or a whole object.
    const isSound =
      draft.notes.length > 0 &&
      Object.values(draft.extra).every(value => typeof value === 'string') &&
      !/undefined|\[object|NaN/.test(shown)
    expect(isSound, `${rawPayload} gave ${shown}`).toBe(true)
  }

  // Each of the 500 rounds tries seven texts and three binary samples, 5000 payloads in all, hence
  // the longer timeout.
  it('always gives a draft with a note, and nothing but texts', { timeout: 30_000 }, () => {
    // In latin1 one character is one byte, so any damaged byte still turns back into a character.
    const texts = [
      hc1Text(),
      smartHealthCardText([{ resourceType: 'Patient', name: [{ family: 'Doe' }] }]),
      boardingPassText([bcbpLeg({ conditional: `>6${sized('2WW5354BKQ ')}` }), bcbpLeg()]),
      aamvaText(),
      aadhaarSecureText(['V2', '3', '23462019', 'Asha Rao']),
      '{"data":{"hdr":{"t":"icao.vacc"},"msg":{"pid":{"n":"Doe"},"ve":[{"vd":[{"seq":1}]}]}}}',
      'https://id.example/?name=Jo%20Doe&id=1',
    ].map(text => Buffer.from(text, 'latin1'))
    const seal = sealBytes({ features: { 1: c40(passportLines().join('')), 4: [1, 2, 3] } })
    // The certificate and the credential stay as bytes here and are put into base45 only after the
    // damage. The text is then well formed, and the fault reaches the decoders behind it.
    const certificate = encode(coseSign1(hcertClaims()))
    const credential = encode(coseSign1(numbered({ 169: numbered({ 4: 'Jo Doe', 9: 1 }) })))
    for (let round = 0; round < 500; round += 1) {
      // Alternates the format, since some decoders run only for PDF417.
      const format = round % 2 ? 'PDF417' : 'QR_CODE'
      for (const text of texts)
        expectPlainAnswer({ format, rawValue: damaged(text).toString('latin1') })
      expectPlainAnswer({ format, rawBytes: damaged(seal).toString('base64') })
      expectPlainAnswer({ format, rawValue: `HC1:${base45(damaged(certificate))}` })
      expectPlainAnswer({ format, rawValue: base45(damaged(credential)) })
    }
  })

  it('may nest without end, or hold members of any type', () => {
    // So many levels can exhaust the stack of a recursive reader. That error must end in a draft
    // like any other.
    const deep = `${'['.repeat(50_000)}${']'.repeat(50_000)}`
    // The last text is CBOR in which each byte 0x81 opens a list of one element, so 50,000 lists
    // open and the innermost has no content.
    const texts = [
      'null',
      `{"name":${deep}}`,
      `${'{"a":'.repeat(50_000)}1${'}'.repeat(50_000)}`,
      `{"data":{"hdr":{"t":"icao.test"},"msg":{"tr":${deep}}}}`,
      '{"data":{"hdr":{"t":"icao.vacc","is":{}},"msg":{"pid":{"n":{},"i":[]},"ve":[null,{"vd":[1]}]}}}',
      '{"Issuer":"PSA","subject":{"PCN":"1","lName":{"toString":1},"DOB":[]}}',
      `HC1:${base45(new Uint8Array(50_000).fill(0x81))}`,
    ]
    for (const rawValue of texts) expectPlainAnswer({ format: 'QR_CODE', rawValue })
  })
})

// @vitest-environment node
import { describe, expect, test } from 'vitest'
import type { FieldDecision } from '@/recognition/fieldEvidence'
import { newCaptureSession } from '@/recognition/fusion/capturePass'
import { draftFromTypedMrz } from '@/recognition/fusion/captureSession'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import { emptyIdentityDraft, type IdentityDraft } from '@/recognition/identityDraft'
import { ingestFrame } from '@/recognition/ingest/ingestFrame'
import { readMrz } from '@/recognition/mrz/readMrz'
import { passportLines } from '@/recognition/mrz/testDocuments'
import { passTokenFromText } from '@/recognition/passToken'
import { boxesOf } from '@/recognition/printed/testBoxes'
import { fieldStatusOf } from './fieldStatus'
import { toScreeningIntake } from './screeningIntake'

/**
 * The part after the dot has 16 characters. The last table in this file takes one off, or adds
 * three letters, and gets no token.
 */
const TOKEN = 'AB-1_x.0123456789abcdef'
const BOARDING_PASS = 'M1DOE/JANE MRS        EABC123 ADDJNBET 0308 123Y012A0045 100'

/**
 * The state is `verified` unless a test names another, so a row that passes no state is about a
 * value backed by a proven decision.
 */
const decision = (value: string, state: FieldDecision['state'] = 'verified'): FieldDecision => {
  return { value, state, rule: 1, alternatives: [] }
}

/**
 * The values are untidy: ' Doe' comes out as "Doe", 'ab 123<' as "AB123" and 'fra' as "FRA". Tests
 * lay their own fields over this card.
 */
const card: Partial<IdentityDraft> = {
  ...emptyIdentityDraft(),
  source: 'viz',
  category: 'national_id',
  surname: ' Doe',
  givenNames: 'Jane  Ann',
  documentNumber: 'ab 123<',
  sex: 'F',
  dateOfBirth: '1990-02-14',
  nationality: 'fra',
}

/**
 * Lays the given fields over `card` and returns the resulting document. Any other outcome throws
 * with the intake as its message, so a failing test shows the refusal reason, and the check also
 * narrows the union to the variant that has `doc`.
 */
function documentOf(draft: Partial<IdentityDraft>) {
  const intake = toScreeningIntake({ ...card, ...draft })
  if (!intake.ok || intake.kind !== 'passport') throw new Error(JSON.stringify(intake))
  return intake.doc
}

test.each([
  [passportLines().join('\n'), 'WANJIRU GRACE NJERI'],
  ['', 'SIGNATURE'],
])('a printed scrap is the name only where no zone gives one', (zone, name) => {
  // Both rows feed the same two printed boxes, so the zone alone makes the difference. With the
  // passport lines their name wins; otherwise the word after "Holder" ends up as the name.
  const session = newCaptureSession(null)
  const lines = boxesOf([['PASSPORT NO: AK0512345'], ['Holder Signature']])
  ingestFrame(session, { lines, mrz: readMrz(zone) }, 'main')
  expect(toScreeningIntake(fuseSession(session))).toMatchObject({ doc: { name } })
})

test.each([
  ['JOHN DOE', 'WANJIRU GRACE NJERI'],
  ['Grace Wanjiru', 'GRACE WANJIRU'],
])('a code beside a passport names its holder only with the same surname: %s', (name, shown) => {
  // The zone gives WANJIRU as surname. JOHN DOE does not share it, so the zone's name stays; Grace
  // Wanjiru does, so the code's name is taken, in its own order and in capitals.
  const session = newCaptureSession(null)
  const rawValue = JSON.stringify({ name })
  const barcodes = [{ format: 'QR_CODE', rawValue }]
  ingestFrame(session, { mrz: readMrz(passportLines().join('\n')), barcodes }, 'main')
  expect(toScreeningIntake(fuseSession(session))).toMatchObject({ doc: { name: shown } })
})

test('a passport comes onto the form with what its check digits prove', () => {
  const lines = passportLines()
  // The lines enter as typed text, without a frame or session. In the result the name is just
  // `read` while number and birth date are `verified`, because a passport zone has no check digit
  // for the name.
  const intake = toScreeningIntake(draftFromTypedMrz(lines.join('\n')))
  expect(intake).toMatchObject({
    ok: true,
    kind: 'passport',
    doc: {
      format: 'TD3',
      name: 'WANJIRU GRACE NJERI',
      sex: 'FEMALE',
      dob_iso: '1990-02-14',
      nationality_iso3: 'KEN',
      passport_no: 'AK0512345',
      document_type: 'PASSPORT',
      issuing_country: 'KEN',
      expiry_iso: '2031-06-30',
      source: 'FOLIOSCAN_MRZ',
      checksums: { documentNo: true, dob: true, expiry: true, composite: true, valid: true },
      field_status: { name: 'read', document_number: 'verified', dob: 'verified' },
      needs_manual_check: false,
    },
  })
})

test('a card without a machine-readable zone comes as it was read', () => {
  expect(documentOf({})).toMatchObject({
    format: 'FOLIOSCAN_VIZ',
    source: 'FOLIOSCAN_VIZ',
    name: 'Doe Jane Ann',
    surname: 'Doe',
    passport_no: 'AB123',
    nationality_iso3: 'FRA',
    document_type: 'NATIONAL_ID',
    checksums: null,
    expiry_iso: '',
    needs_manual_check: false,
  })
  // 30 February has the right form but is no calendar day. The date is dropped, its status becomes
  // `missing` and the document is flagged for a manual check, which the unchanged card above is
  // not.
  expect(documentOf({ dateOfBirth: '2023-02-30' })).toMatchObject({
    dob_iso: '',
    field_status: { dob: 'missing' },
    needs_manual_check: true,
  })
  // `as const` keeps the category a literal, which the draft type demands. The issuing state is in
  // lower case with a trailing space and still turns the general travel document into a
  // laissez-passer.
  const laissezPasser = { category: 'travel_document', issuingState: 'uno ' } as const
  expect(documentOf(laissezPasser).document_type).toBe('LAISSEZ_PASSER')
})

test('a draft with gaps comes with what it has', () => {
  // `JSON.parse` returns `any`, so nulls and absent fields get past the type check. One short zone
  // line still yields a checksums object, with its checks false, and null notes become an empty
  // warnings list.
  const draft = JSON.parse('{"surname":"Doe","mrzLines":["P<"],"checks":null,"notes":null}')
  expect(toScreeningIntake(draft)).toMatchObject({
    kind: 'passport',
    doc: { name: 'Doe', checksums: { documentNo: false, valid: false }, warnings: [] },
  })
})

describe('a boarding pass', () => {
  test('brings the journey of its first leg', () => {
    // Category and payload are enough here. The surname-first "DOE/JANE MRS" becomes "JANE DOE"
    // without the title, and the flight number 0308 loses its leading zero.
    const draft = { category: 'boarding_pass', rawPayload: BOARDING_PASS } as const
    expect(toScreeningIntake(draft)).toMatchObject({
      ok: true,
      kind: 'bcbp',
      payload: {
        kind: 'bcbp',
        name: 'JANE DOE',
        origin_country: 'ET',
        first_leg: { carrier: 'ET', flight_number: '308', from_iata: 'ADD' },
        scan: { source: 'FOLIOSCAN', format: null },
      },
    })
  })

  test('that cannot be read gives its name, or is refused without one', () => {
    // "M1" is too short for a boarding pass. The expectations below go down the sources of a name:
    // the two name parts, then the full name, then none, which is refused.
    const unreadable = { category: 'boarding_pass', rawPayload: 'M1' } as const
    const pass = { ...emptyIdentityDraft(), ...unreadable }
    expect(toScreeningIntake({ ...pass, surname: 'DOE', givenNames: 'JANE MRS' })).toMatchObject({
      kind: 'bcbp',
      payload: { name: 'JANE DOE', origin_country: null, legs: [], first_leg: null },
    })
    expect(toScreeningIntake({ ...pass, fullName: 'DOE/JANE MRS' })).toMatchObject({
      payload: { name: 'JANE DOE' },
    })
    expect(toScreeningIntake(pass)).toEqual({ ok: false, reason: 'boarding-pass-unreadable' })
    // Here only the raw format speaks of a boarding pass. An unreadable code is then no refusal:
    // the draft goes on and comes out as the identity document that `card` describes.
    expect(documentOf({ ...unreadable, rawFormat: 'IATA-BCBP', category: 'other' }).name).toBe(
      'Doe Jane Ann',
    )
  })
})

// The first row holds a complete card as well as the link, and the link wins. The last has a
// category but neither name nor number, so it gets past the check for an empty capture and fails
// on identity.
test.each([
  [
    'a pass link, whatever else was read',
    { ...card, rawPayload: `https://x.org/self-screen/verify/${TOKEN}?a=1` },
    { kind: 'health_pass', token: TOKEN },
  ],
  ['nothing', null, { reason: 'empty-result' }],
  ['no document', emptyIdentityDraft(), { reason: 'no-document' }],
  [
    'a document without name and number',
    { category: 'passport' } as const,
    { reason: 'no-identity' },
  ],
])('%s is told apart', (_, draft, intake) => {
  expect(toScreeningIntake(draft)).toMatchObject(intake)
})

test('a value is as proven as the decision it still agrees with', () => {
  // Case, spaces and the filler `<` do not count in the comparison, nor does the accent in the
  // next line. One different digit does, and lowers the value to `read`.
  expect(fieldStatusOf('ab123', decision('AB 123<'))).toBe('verified')
  expect(fieldStatusOf('José', decision('JOSE', 'typed'))).toBe('typed')
  expect(fieldStatusOf('ab124', decision('AB123'))).toBe('read')
  expect(fieldStatusOf('ab123', null)).toBe('read')
  expect(fieldStatusOf(' ', decision('AB123'))).toBe('missing')
  // The name joins two parts and needs a decision for both. With the surname alone proven it stays
  // `read`.
  const halfProven = { surname: decision('DOE') }
  expect(documentOf({ decisions: halfProven }).field_status).toMatchObject({ name: 'read' })

  const decisions = {
    surname: decision('DOE'),
    givenNames: decision('JANE ANN'),
    sex: decision('F'),
  }
  expect(documentOf({ decisions }).field_status).toMatchObject({
    name: 'verified',
    sex: 'verified',
  })
  // The decision was for F, so it proves nothing about M.
  expect(documentOf({ decisions, sex: 'M' }).field_status.sex).toBe('read')
  // A truncated name cannot count as verified even with both parts decided. A typed one, as below,
  // keeps its status.
  expect(documentOf({ decisions, nameTruncated: true }).field_status.name).toBe('read')
  const typed = { ...decisions, surname: decision('Doe', 'typed') }
  expect(documentOf({ decisions: typed, nameTruncated: true }).field_status.name).toBe('typed')
})

// Spaces around a bare token and a fragment after a link are tolerated; extra letters joined to
// the token or a path without its `pass` segment are not. The row with 2048 characters of query
// fails by its length, since a short query is accepted in the table of intakes above.
test.each([
  [` ${TOKEN} `, TOKEN],
  [`/self-screen/pass/${TOKEN}`, TOKEN],
  [`/self-screen/pass/${TOKEN}#top`, TOKEN],
  [`/self-screen/pass/${TOKEN}xyz`, ''],
  [`/self-screen/${TOKEN}`, ''],
  ['AB.0123456789abcde', ''],
  [`/self-screen/pass/${TOKEN}?${'x'.repeat(2048)}`, ''],
  [null, ''],
])('the pass token in %s', (text, token) => {
  expect(passTokenFromText(text)).toBe(token)
})

// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type CaptureSession, newCaptureSession } from '../fusion/capturePass'
import { fuseSession } from '../fusion/fuseSession'
import type { MrzReading } from '../mrz/mrzReading'
import { readMrz } from '../mrz/readMrz'
import { passportLines } from '../mrz/testDocuments'
import { boxesOf } from '../printed/testBoxes'
import { ingestLiveText } from './familyPass'
import { ingestBarcode } from './ingestBarcode'
import { ingestExtendedOcr } from './ingestExtendedOcr'
import { ingestFrame } from './ingestFrame'
import { transliterateToLatin } from './transliterate'

/**
 * A new capture replaces this before each test, so passes, evidence and read codes of one test
 * cannot reach the next.
 */
let session: CaptureSession

beforeEach(() => {
  // The clock stands still, so whatever depends on today's date gives the same result on any day
  // of the run.
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
  session = newCaptureSession('s1')
})
afterEach(() => vi.useRealTimers())

/**
 * One text makes one row, so a label shares a text with its value or stands in the row above it.
 */
const linesOf = (...texts: string[]) => boxesOf(texts.map(text => [text]))

/**
 * The changes go over a finished reading, so a test can set `valid` or `score` without spoiling
 * the lines themselves.
 */
function zone(changes: Partial<MrzReading> = {}): MrzReading {
  const reading = readMrz(passportLines().join('\n'))
  if (!reading) throw new Error('The test passport cannot be read')
  return { ...reading, ...changes }
}

const HOME_CARD = linesOf(
  'REPUBLIC OF KAVELIA',
  'NATIONAL REGISTRATION CARD',
  'NRC No. 123456/78/1',
  'Surname',
  'BANDA',
  'Date of birth: 14.02.1990',
)
const CODE = {
  format: 'QR_CODE',
  rawValue: '{"surname":"Banda","givenNames":"Ruth","documentNumber":"AB123456"}',
}
const CERTIFICATE = [
  'INTERNATIONAL CERTIFICATE OF VACCINATION OR PROPHYLAXIS',
  'Yellow fever',
  'STAMARIL',
]

describe('ingestFrame', () => {
  it('makes one identity of two photos of a card, its number as printed and without a rival', () => {
    ingestFrame(session, { lines: HOME_CARD, session: 's1' }, 'main')
    // One photo gives two passes but a single frame, which is not enough to settle the number.
    expect(fuseSession(session).fields?.documentNumber?.status).toBe('uncertain')
    // The second photo names no session and is still taken; its own label makes it a new frame.
    const { viz } = ingestFrame(session, { lines: HOME_CARD }, 'pass1', 0.8)
    expect(viz?.documentNumber).toBe('123456/78/1')

    const draft = fuseSession(session)
    // Each photo adds its pairs before its printed identity, and the number at the end of an id
    // runs on through the capture, hence 1 to 4.
    expect(draft).toMatchObject({
      category: 'national_id',
      docLabel: 'Kavelia NRC',
      documentNumber: '123456/78/1',
      surname: 'BANDA',
      dateOfBirth: '1990-02-14',
      notes: [],
      passIds: ['kv-main-1', 'viz-main-2', 'kv-pass1-3', 'viz-pass1-4'],
    })
    expect(draft.fields?.documentNumber).toMatchObject({
      value: '123456/78/1',
      status: 'ok',
      agreement: { agree: 2 },
      alternatives: [],
    })
    // The lengths must match too: the second photo shows BANDA again, yet the draft lists only the
    // line and the pair of the first.
    expect(draft.evidence.filter(({ text }) => text === 'BANDA')).toMatchObject([
      { kind: 'line', script: 'Latin', engine: null, pass: 'ocr-main' },
      { kind: 'kv', label: 'Surname', key: 'surname', pass: 'kv-main-1' },
    ])
  })

  it.each<[Partial<MrzReading>, number[]]>([
    [{}, [0.5]],
    [{ valid: false, score: 2 }, [0.3]],
    [{ valid: false, score: 1 }, []],
    [{ dateOfExpiry: '31<<30' }, []],
  ])('gives a zone with %o the weight %j', (changes, weights) => {
    // At weight 0.5 a valid zone keeps 0.5 and a failed one with score 2 gets 0.5 × 0.6 = 0.3.
    // Score 1 is not usable, and an expiry date with fillers is not six digits, so neither adds a
    // pass.
    ingestFrame(session, { mrz: zone(changes) }, 'raw', 0.5)
    expect(session.passes.map(({ weight }) => weight)).toEqual(weights)
  })

  it('counts the zone and the print of one photo as one frame, and lets the zone lead', () => {
    // The print comes first and alone, so the zone has to take the lead from a reading that is
    // already there. The two photos can give two and three passes, five in total, but only two
    // frames that agree.
    ingestFrame(session, { lines: linesOf('PASSPORT NO: AK0512345') }, 'main')
    ingestFrame(session, { lines: linesOf('PASSPORT NO: AK0512345'), mrz: zone() }, 'raw')
    expect(fuseSession(session)).toMatchObject({
      source: 'mrz',
      confidence: 'validated',
      fields: { documentNumber: { agreement: { agree: 2, total: 5 } } },
    })
  })

  it('does not take a staff number for a document number', () => {
    const lines = boxesOf([['Copper Mines Ltd'], ['Staff ID No: CM20417'], ['Shift:', 'Night']])
    // The printed number equals the one paired as `employeeNumber`, so it is cleared, and a
    // reading left without a number is dropped.
    expect(ingestFrame(session, { lines }, 'main').viz).toBeNull()
    // The employer comes from the heading, which has no label, and `Shift`, an unknown label, is
    // kept under its own wording.
    expect(fuseSession(session)).toMatchObject({
      docLabel: 'Staff / service ID card',
      documentNumber: null,
      extra: { employeeNumber: 'CM20417', organization: 'COPPER MINES LTD', Shift: 'NIGHT' },
    })
  })
})

it('ignores what belongs to another capture', () => {
  ingestFrame(session, { lines: HOME_CARD, mrz: zone(), session: 'other' }, 'main')
  ingestExtendedOcr(session, HOME_CARD, 'main', 'other')
  ingestBarcode(session, { ...CODE, session: 'other' })
  // Equality with a new capture also proves that the code was not marked as seen; the session is
  // checked before anything is written.
  expect(session).toEqual(newCaptureSession('s1'))
})

it('reads a code once in each capture, however many frames show it', () => {
  ingestFrame(session, { barcodes: [CODE] }, 'main')
  expect(ingestBarcode(session, CODE)).toBeNull()
  const draft = fuseSession(session)
  expect(draft).toMatchObject({
    source: 'barcode',
    surname: 'BANDA',
    passIds: ['barcode-qr_code-1'],
  })
  // The payload is pushed after the fields of the code, so it is the last item.
  expect(draft.evidence.at(-1)).toMatchObject({ key: 'payload', text: CODE.rawValue })
  // Seen codes are held by the capture, so a new one reads the same code again.
  expect(ingestBarcode(newCaptureSession('s2'), CODE)).not.toBeNull()
})

describe('a document family', () => {
  it('names a document that nothing else has named', () => {
    expect(ingestLiveText(session, CERTIFICATE, '1')?.family).toBe('icvp')
    // The id joins the label and the running number, while the method joins the label and the
    // family.
    expect(session.passes).toMatchObject([{ id: 'live-1-1', method: 'live-1-icvp', weight: 0.6 }])
    expect(session.evidence[0]).toMatchObject({ kind: 'line', engine: 'live', pass: 'live-1' })
    expect(fuseSession(session)).toMatchObject({ source: 'viz', category: 'health_certificate' })
  })

  it.each([
    ['a zone', { mrz: zone() }, 'mrz'],
    ['a code', { barcodes: [CODE] }, 'barcode'],
  ])('is only noted beside %s', (_, frame, source) => {
    // The family pass is added last and must not displace the source that the zone or the code has
    // set.
    ingestFrame(session, { ...frame, lines: linesOf(...CERTIFICATE) }, 'main')
    expect(fuseSession(session)).toMatchObject({ source, extra: { family: 'icvp' } })
  })
})

it('keeps a name in another script beside the Latin one', () => {
  // The space after the name checks that line texts are trimmed before they are compared. The
  // empty rows below keep the Latin pair off the row of the native one.
  const native = boxesOf([['ФАМИЛИЯ', 'Щербаков ']], { script: 'Cyrillic' })
  ingestExtendedOcr(
    session,
    [...native, ...boxesOf([[], [], ['GIVEN NAMES', 'IGOR']])],
    'main',
    's1',
  )
  expect(fuseSession(session)).toMatchObject({
    surname: null,
    givenNames: 'IGOR',
    extra: { nativeName: 'ЩЕРБАКОВ', nativeNameLatin: 'SHCHERBAKOV' },
  })
})

it.each([
  ['Игорь  Жёлтый', 'IGOR ZHELTYI'],
  ['Θεόδωρος Ψάλτης', 'THEODOROS PSALTIS'],
  ['Müller', null],
  ['محمد', null],
])('writes %s as %s', (text, latin) => {
  // Double spaces shrink to one and accents go. Text that is already Latin gives null like Arabic,
  // so no Latin twin is added for it.
  expect(transliterateToLatin(text)).toBe(latin)
})

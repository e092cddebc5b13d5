// @vitest-environment node
import { expect, test } from 'vitest'
import { draftFromTypedMrz } from '@/recognition/fusion/captureSession'
import { passportLines } from '@/recognition/mrz/testDocuments'
import {
  captureSeconds,
  documentCheckOf,
  documentProvenanceFields,
  documentTypeOf,
} from './documentProvenance'
import { parsePastedDocument } from './pasted/pastedDocument'
import type { ScannedDocument } from './scannedDocument'
import { toScreeningIntake } from './screeningIntake'

const sound = passportLines().join('\n')
const [line = '', rest = ''] = passportLines()
/**
 * Replaces the check digit after the birth date, at index 19 of the second line, by the next
 * digit. The remainder turns a 9 into 0, so the line keeps its length.
 */
const wrongBirthCheck = `${line}\n${rest.slice(0, 19)}${(Number(rest[19]) + 1) % 10}${rest.slice(20)}`

/**
 * Goes through the intake of the scanner, so the source begins with `FOLIOSCAN`, on which
 * `documentCheckOf` depends.
 */
function scanned(text: string): ScannedDocument {
  const intake = toScreeningIntake(draftFromTypedMrz(text))
  if (!intake.ok || intake.kind !== 'passport') throw new Error('no document')
  return intake.doc
}

function pasted(text: string): ScannedDocument {
  const doc = parsePastedDocument(text)
  if (!doc) throw new Error('no document')
  return doc
}

test('the check of a document depends on its check digits and on who read them', () => {
  expect(documentCheckOf(scanned(sound))).toBe('VERIFIED')
  expect(documentCheckOf(pasted(sound))).toBe('VERIFIED')
  expect(documentCheckOf(scanned(wrongBirthCheck))).toBe('READ')
  expect(documentCheckOf(pasted(wrongBirthCheck))).toBe('FAILED')
  expect(documentCheckOf(pasted('Jane Doe'))).toBe('UNCHECKED')
  expect(documentCheckOf({ source: 'FOLIOSCAN_VIZ' })).toBe('UNCHECKED')
  expect(documentCheckOf(null)).toBeNull()
})

test('a pasted text is a passport unless it has the form of a card', () => {
  expect(documentTypeOf(pasted('Jane Doe'), 'PASTE')).toBe('PASSPORT')
  // The zone is still that of a passport: the format alone makes it a card.
  expect(documentTypeOf({ ...pasted(sound), format: 'TD1' }, 'PASTE')).toBe('NATIONAL_ID')
  expect(documentTypeOf(scanned(sound))).toBe('PASSPORT')
  // Without a mode it counts as a scan, which goes by the document's own type and not by its
  // format.
  expect(documentTypeOf(pasted('Jane Doe'))).toBe('OTHER')
})

test('the record tells where its values came from', () => {
  // The airport is trimmed and put in capitals, the origin without a source is left out of the
  // JSON, and 41,600 ms are 41.6 s, rounded to 42.
  expect(
    documentProvenanceFields({
      doc: scanned(sound),
      departureAirport: ' add',
      sources: { identity: 'SCAN', origin: null, contact: 'RETURNING' },
      sinceInputMs: 41_600,
    }),
  ).toEqual({
    travel_document_expiry: '2031-06-30',
    travel_document_issuer: 'KEN',
    document_check: 'VERIFIED',
    departure_airport: 'ADD',
    autofill_json: '{"identity":"SCAN","contact":"RETURNING"}',
    capture_seconds: 42,
  })
  // Each value just misses its pattern: the year lies before 1950, the issuer still has filler,
  // and the airport has five letters. The check stays, as it rests on the check digits alone.
  const doubtful = { ...scanned(sound), expiry_iso: '1949-12-31', issuing_country: 'D<<' }
  expect(documentProvenanceFields({ doc: doubtful, departureAirport: 'ADDIS' })).toEqual({
    travel_document_expiry: null,
    travel_document_issuer: null,
    document_check: 'VERIFIED',
    departure_airport: null,
    autofill_json: null,
    capture_seconds: null,
  })
})

test('a capture of more than an hour tells nothing', () => {
  // 3,600,499 ms round to 3600 s, the most that is accepted, while 3,600,500 ms round to 3601.
  // `NaN` fails the comparison with zero as a negative number does.
  expect([3_600_499, 3_600_500, -1, Number.NaN, null].map(captureSeconds)).toEqual([
    3600,
    null,
    null,
    null,
    null,
  ])
})

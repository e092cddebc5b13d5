// @vitest-environment node
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { editFusedField } from '../fieldEvidence'
import { draftDisplayName, emptyIdentityDraft, identityKey } from '../identityDraft'
import { replaceAt } from '../mrz/characters'
import type { ChipRead } from '../mrz/chipRead'
import { draftFromMrz } from '../mrz/draftFromMrz'
import type { MrzReading } from '../mrz/mrzReading'
import { readMrz } from '../mrz/readMrz'
import { passportLines } from '../mrz/testDocuments'
import { newCaptureSession } from './capturePass'
import { draftFromTypedMrz, ingestChip, ingestLiveMrz, ingestOfficerValue } from './captureSession'
import { fuseSession } from './fuseSession'

beforeEach(() => {
  // Zones write years with two digits and edits are stamped with the current time, so a fixed
  // clock keeps the results the same on every run.
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00') })
})

/**
 * Builds a passport from the default traveller, with the given fields replaced, and reads it back.
 * Throwing on null makes a broken fixture fail here and spares the callers a null check.
 */
function readPassport(...fields: Parameters<typeof passportLines>): MrzReading {
  const reading = readMrz(passportLines(...fields).join('\n'))
  if (!reading) throw new Error('The test passport cannot be read')
  return reading
}

describe('draftFromTypedMrz', () => {
  // The zone's one-letter code D comes out as DEU and DE, for the issuer and the nationality
  // alike. The lines themselves are kept as pasted.
  it('reads a pasted passport', () => {
    const lines = passportLines({ issuer: 'D', number: 'C01X00T47' })
    expect(draftFromTypedMrz(lines.join('\n'))).toMatchObject({
      source: 'manual',
      category: 'passport',
      docLabel: 'Passport',
      confidence: 'validated',
      issuingState: 'DEU',
      issuingA2: 'DE',
      nationality: 'DEU',
      surname: 'WANJIRU',
      givenNames: 'GRACE NJERI',
      documentNumber: 'C01X00T47',
      dateOfBirth: '1990-02-14',
      dateOfExpiry: '2031-06-30',
      sex: 'F',
      mrzLines: lines,
      notes: ['MRZ typed/pasted by officer.'],
      decisions: { documentNumber: { state: 'verified' }, dateOfBirth: { state: 'verified' } },
    })
  })

  // Replaces the leading 5 by S while the check digit stays that of the 5. S counts 28, and 28 × 7
  // = 196 ends in 6 where 5 × 7 = 35 ends in 5, so the check fails. The typed number must stay,
  // with 501234567 among the alternatives.
  it('keeps a mistyped number as it stands and offers the repair', () => {
    const [name, data] = passportLines({ issuer: 'GBR', number: '501234567' })
    const draft = draftFromTypedMrz(`${name}\n${replaceAt(data, 0, 'S')}`)
    expect(draft).toMatchObject({
      documentNumber: 'S01234567',
      confidence: 'extracted',
      checks: { documentNumber: false, dateOfBirth: true },
    })
    const offered = draft?.fields?.documentNumber?.alternatives.map(({ value }) => value)
    expect(offered).toContain('501234567')
  })

  // The number is too long for its nine places: a filler stands where its check digit would be,
  // and the optional data 7349 carry on with 734 and the check digit 9. Joined, they give
  // D23145890734.
  it('takes the long number of a two-line card as it stands', () => {
    const name = 'I<UTOSTEVENSON<<PETER<JOHN'.padEnd(36, '<')
    expect(draftFromTypedMrz(`${name}\nD23145890<UTO3407127M95071227349<<<8`)).toMatchObject({
      documentNumber: 'D23145890734',
      confidence: 'validated',
    })
  })

  // The last text has the two 44-character lines of a passport, but its data line is nothing but
  // X: the right shape alone must not yield a draft.
  it.each(['', 'GRACE WANJIRU', `${'P<KENX'.padEnd(44, '<')}\n${'X'.repeat(44)}`])(
    'finds no traveller in %o',
    text => {
      expect(draftFromTypedMrz(text)).toBeNull()
    },
  )
})

describe('fuseSession', () => {
  // Packs a passport reading as chip data, its lines joined by "|" in raw. The signer stays
  // accepted in both cases, so the tests vary integrity alone.
  const chip = (integrity: boolean): ChipRead => {
    const { lines, ...zone } = readPassport()
    const passiveAuth = { integrity, signerOk: true }
    return { dg1: { ...zone, raw: lines.join('|') }, passiveAuth, protocol: 'BAC' }
  }

  // Ranks three sources: the chip's surname beats the camera's, and the officer's given name beats
  // the chip's.
  it('lets the chip prove what the camera read, and the officer correct both', () => {
    const session = newCaptureSession('s1')
    ingestLiveMrz(session, { ...readPassport({ surname: 'WANJIRO' }), session: 's1' })
    // Belongs to another session, so it leaves no pass and uses up no number: the chip that
    // follows gets 2.
    ingestLiveMrz(session, { ...readPassport({ surname: 'OTIENO' }), session: 'other' })
    ingestChip(session, chip(true), { fullDateOfBirth: '19900214', placeOfBirth: 'NYERI' })
    ingestOfficerValue(session, 'givenNames', 'GRACE')

    const draft = fuseSession(session)
    expect(draft).toMatchObject({
      surname: 'WANJIRU',
      givenNames: 'GRACE',
      extra: { placeOfBirth: 'NYERI', passes: '3' },
      passIds: ['mrz-live-1', 'chip-bac-2', 'officer-3'],
      decisions: { surname: { state: 'verified' }, givenNames: { state: 'typed' } },
    })
    // The camera's misreading is outvoted but stays on offer.
    expect(draft.fields?.surname?.alternatives[0]?.value).toBe('WANJIRO')
    // The given names are listed although the officer typed them, because GRACE still differs from
    // the GRACE NJERI of the zone and the chip.
    expect(draft.notes).toEqual([
      'Fusion: sources disagree on surname, givenNames — pick the correct value before saving.',
    ])
  })

  // Failed integrity does not discard the chip. Its pass enters with a weight of 0.3, and its
  // number is shown as read and uncertain, not as verified.
  it('trusts no chip whose data were changed', () => {
    const session = newCaptureSession(null)
    ingestChip(session, chip(false), null)
    const { fields, decisions } = fuseSession(session)
    expect(session.passes[0]?.weight).toBe(0.3)
    expect(fields?.documentNumber?.status).toBe('uncertain')
    expect(decisions?.documentNumber?.state).toBe('read')
  })

  // The same optional data count as a personal number in the two-line, 44-character layout of a
  // passport, but not in the card layouts.
  it.each([
    [[44, 44], '22334455'],
    [[36, 36], null],
    [[30, 30, 30], null],
  ])('takes the optional data of a chip with lines of %j for %s', (lengths, personalNumber) => {
    const session = newCaptureSession(null)
    const read = chip(true)
    // The lines hold nothing but fillers, so the rows differ in the number and length of lines
    // alone.
    const raw = lengths.map(length => '<'.repeat(length)).join('|')
    ingestChip(session, { ...read, dg1: { ...read.dg1, raw, optionalData: '22334455' } }, null)
    expect(fuseSession(session).personalNumber).toBe(personalNumber)
  })

  // One zone stands against three printed readings of AK0512349. The zone's number wins in both
  // rows; its check digit decides whether the status is ok or uncertain.
  it.each([
    ['AK0512346', false, 'uncertain'],
    ['AK0512345', true, 'ok'],
  ])(
    'trusts the number %s of a zone beside other print as far as its check',
    (number, ok, status) => {
      const session = newCaptureSession(null)
      const checks = [{ name: 'mrz-check-digit', ok }]
      const printed = { key: 'documentNumber', value: 'AK0512349', confidence: 0.9 }
      // Passes are set directly instead of ingested, which lets a row pair a number with a passed
      // or failed check at will.
      session.passes = [
        {
          id: 'mrz-1',
          source: 'mrz',
          method: 'mrz-live',
          session: null,
          values: [{ key: 'documentNumber', value: number, checks }],
        },
        ...[2, 3, 4].map(seq => {
          const method = 'viz-main'
          return {
            id: `viz-${seq}`,
            source: 'viz' as const,
            method,
            session: null,
            values: [printed],
          }
        }),
      ]
      expect(fuseSession(session).fields?.documentNumber).toMatchObject({ value: number, status })
    },
  )

  // The same digits arrive once as personal number and once as document number. They are then not
  // accepted as the document number, but remain as an alternative for the officer to choose.
  it('leaves the number empty when the page shows only the personal number', () => {
    const session = newCaptureSession(null)
    const printed = { source: 'viz' as const, method: 'viz-main', session: null }
    session.passes = [
      { ...printed, id: 'viz-1', values: [{ key: 'personalNumber', value: '22334455' }] },
      { ...printed, id: 'viz-2', values: [{ key: 'documentNumber', value: '22334455' }] },
    ]
    const { documentNumber, fields } = fuseSession(session)
    expect(documentNumber).toBeNull()
    expect(fields?.documentNumber).toMatchObject({
      value: null,
      status: 'unknown',
      alternatives: [{ value: '22334455' }],
    })
  })

  // Clearing differs from typing a value: the status becomes unknown instead of edited and the
  // confidence 0 instead of 1. The old surname moves to the front of the alternatives with its
  // source, and the edit records who removed it.
  it('keeps the replaced value of an officer who clears a field', () => {
    const session = newCaptureSession(null)
    ingestLiveMrz(session, readPassport())
    const surname = fuseSession(session).fields?.surname
    if (!surname) throw new Error('No surname')
    expect(editFusedField(surname, null, '7')).toMatchObject({
      value: null,
      status: 'unknown',
      confidence: 0,
      alternatives: [{ value: 'WANJIRU', source: 'mrz' }],
      edits: [{ by: '7', from: 'WANJIRU', to: null }],
    })
  })
})

// Each row overrides a few fields of an ordinary passport reading. The second letter of the code
// can matter, as in PO, or not, as in PM. The nationality XXB and the issuer UNO outweigh the
// passport code.
it.each<[Partial<MrzReading>, string, string]>([
  [{ documentCode: 'PO' }, 'passport', 'Service/official passport'],
  [{ documentCode: 'PM' }, 'passport', 'Passport'],
  [{ documentCode: 'V', layout: 'TD2' }, 'visa', 'Visa'],
  [{ documentCode: 'AC', layout: 'TD1' }, 'travel_document', 'Travel document / permit'],
  [{ documentCode: 'X' }, 'other', 'MRZ document (X)'],
  [{ nationality: 'XXB' }, 'refugee_document', 'Refugee travel document (1951 Convention)'],
  [{ issuingState: 'UNO', nationality: 'XXA' }, 'travel_document', 'UN laissez-passer'],
])('names the document of %o', (fields, category, docLabel) => {
  expect(draftFromMrz({ ...readPassport(), ...fields })).toMatchObject({ category, docLabel })
})

// With nothing known the name is a dash, and a surname alone is enough for a name. In the key the
// document number loses its blank and hyphen and is upper-cased, so "ab 12-34" and "AB1234" would
// count as the same number.
it('names a traveller and a document by what is known of them', () => {
  const draft = emptyIdentityDraft()
  expect(draftDisplayName(draft)).toBe('—')
  const known = { documentNumber: 'ab 12-34', dateOfBirth: '1980-02-01', surname: 'OTIENO' }
  const passport = { ...draft, ...known, category: 'passport' as const }
  expect(draftDisplayName(passport)).toBe('OTIENO')
  expect(identityKey(passport)).toBe('passport||AB1234|1980-02-01')
})

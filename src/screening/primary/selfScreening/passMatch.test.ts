/*
 * Checks whom a scanned document lets the app look for, and what it makes of the server's answer.
 * Generated zone lines go through the same intake as a typed zone, and the resulting form and
 * lines go to passMatchPayload together. The later tests send that identity to a practice server
 * seeded with passes, then break the exchange in several ways, each of which must end in null.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { draftFromTypedMrz } from '@/recognition/fusion/captureSession'
import { mrzCheckDigit } from '@/recognition/mrz/characters'
import { passportLines } from '@/recognition/mrz/testDocuments'
import type { AppServer } from '../../../../app-server/appServer'
import { seedPasses } from '../../../../app-server/practice/passes'
import { connectAppServer } from '../../../../app-server/testing'
import type { ScannedDocument } from '../documents/scannedDocument'
import { toScreeningIntake } from '../documents/screeningIntake'
import { matchSelfScreening, passMatchPayload } from './passMatch'

/**
 * Birth is YYMMDD, as in the zone: 871103 comes out as 1987-11-03.
 */
const WITH_PASS = { issuer: 'FRA', number: 'QP4410027', birth: '871103' }
const WITH_TWO_PASSES = { issuer: 'DEU', number: 'QP5520038', birth: '790421' }

function scan(lines: string[]): ScannedDocument {
  const intake = toScreeningIntake(draftFromTypedMrz(lines.join('\n')))
  // Stops at a fixture that is not read as a passport, and narrows the type for the return.
  if (!intake.ok || intake.kind !== 'passport') throw new Error('no document')
  return intake.doc
}

/**
 * Form and zone come from the same lines here, so they agree; cases of disagreement pass the two
 * separately.
 */
const identityOf = (lines: string[]) => passMatchPayload(scan(lines), lines)

test('a scanned passport or card is looked for by what it proves', () => {
  expect(identityOf(passportLines(WITH_PASS))).toEqual({
    document_number: 'QP4410027',
    nationality: 'FRA',
    date_of_birth: '1987-11-03',
  })
  // Puts the check digit right behind its field, where provenField looks: on a card's 30-character
  // lines, at index 14 for the number and 6 for the birth date.
  const withCheck = (text: string) => text + mrzCheckDigit(text)
  const card = [
    `I<FRA${withCheck('AB1234567')}`.padEnd(30, '<'),
    `${withCheck('900214')}F${withCheck('310630')}FRA`.padEnd(30, '<'),
    'DOE<<JANE'.padEnd(30, '<'),
  ]
  // The birth date stays that of the default passport, which the card repeats. With no nationality
  // on the form, FRA has to come from the zone.
  const doc = { ...scan(passportLines()), passport_no: 'AB1234567', nationality_iso3: '' }
  expect(passMatchPayload(doc, card)).toEqual({
    document_number: 'AB1234567',
    nationality: 'FRA',
    date_of_birth: '1990-02-14',
  })
})

test('a document that does not prove its holder is not looked for', () => {
  const lines = passportLines()
  const [first, second] = lines
  const doc = scan(lines)
  // Adding one modulo 10 gives a different digit whatever the right one is, 9 becoming 0.
  const wrongDigit = second.slice(0, 9) + ((Number(second[9]) + 1) % 10) + second.slice(10)
  // Blanks the nationality at 10 to 12 and leaves number, birth date and their check digits valid.
  const noCountry = `${second.slice(0, 10)}<<<${second.slice(13)}`
  const attempts: [ScannedDocument | null, string[] | null][] = [
    [null, lines],
    [doc, null],
    [doc, [first]],
    [doc, [first, wrongDigit]],
    [doc, [`V${first.slice(1)}`, second]],
    [{ ...doc, source: 'MRZ' }, lines],
    [{ ...doc, dob_iso: '1990-02-15' }, lines],
    [{ ...doc, passport_no: 'AK0512346' }, lines],
    [{ ...doc, nationality_iso3: '' }, [first, noCountry]],
  ]
  // Keeps the attempts that did yield an identity, so a failure shows which ones.
  expect(attempts.filter(attempt => passMatchPayload(...attempt) !== null)).toEqual([])
})

let server: AppServer
beforeEach(() => {
  server = connectAppServer()
  seedPasses(server.state)
})

function match(passport: Parameters<typeof passportLines>[0]) {
  return matchSelfScreening(identityOf(passportLines(passport)), 1)
}

test('the server tells whether the traveller has one pass', async () => {
  expect(await match(WITH_PASS)).toEqual({ match: 'one', public_ref: 'QVH7K2M9PXT4RC' })
  expect(await match(WITH_TWO_PASSES)).toEqual({ match: 'many' })
  // A traveller without a pass is a real answer, unlike the null of a failed request.
  expect(await match({})).toEqual({ match: 'none' })
  expect(server.requests[0]).toMatchObject({ method: 'POST', path: '/self-screenings/match' })
})

test.each([
  ['a refusal', { status: 500 }],
  ['a broken connection', { drop: true }],
  [
    'a reference that is too short',
    { status: 200, body: { success: true, data: { match: 'one', public_ref: 'abc' } } },
  ],
  [
    'a reference with a full stop',
    { status: 200, body: { success: true, data: { match: 'one', public_ref: 'ab.cd' } } },
  ],
  ['an answer that does not say it succeeded', { status: 200, body: { data: { match: 'none' } } }],
  ['an answer of another form', { status: 200, body: [] }],
])('%s counts as no pass', async (_, fault) => {
  server.fail('/self-screenings/match', fault)
  // This passport matches one pass when nothing is broken, so the null comes from the fault.
  expect(await match(WITH_PASS)).toBeNull()
})

test('a slow server is not waited for', async () => {
  vi.useFakeTimers()
  server.fail('/self-screenings/match', { delayMs: 10_000 })
  // Not awaited yet: the fake clock stands still until it is advanced, to the 3000 ms limit and
  // well short of the 10 seconds.
  const answer = match(WITH_PASS)
  await vi.advanceTimersByTimeAsync(3000)
  expect(await answer).toBeNull()
})

test('nothing is sent without a user or a server', async () => {
  const identity = identityOf(passportLines(WITH_PASS))
  // The server address is still set for these two calls, so the missing user or identity is what
  // stops them.
  expect(await matchSelfScreening(identity, null)).toBeNull()
  expect(await matchSelfScreening(null, 1)).toBeNull()
  vi.stubGlobal('SERVER_URL', '')
  expect(await matchSelfScreening(identity, 1)).toBeNull()
  // A failed request would give null too; the empty list shows that none was made.
  expect(server.requests).toEqual([])
})

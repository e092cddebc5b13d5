/*
 * Drives the detail of one self-screening through the screen, by presses and by the text shown,
 * against a test server that `startWithPasses` sets up anew for each test. Faults set with
 * `server.fail` make an answer late, lost or refused; the tests then check the notices, the cached
 * summaries and the server's own rows. A fault has to be set before the press that sends the
 * request, and it is used up, so that a later try succeeds. The last two tests call the text
 * functions directly.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import {
  appears,
  holdClock,
  openScreen,
  press,
  pressBackKey,
  setOnline,
  shown,
  textOf,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { findPass } from '../../../app-server/rows/passes'
import { updateRow } from '../../../app-server/state'
import { type PassName, refOf, startWithPasses } from '../testing'
import { flagReasonPhrases } from './flagReasons'
import { healthRows } from './recordRows'
import { readRecord } from './selfScreeningRecord'

let server: AppServer

const cached = (name: PassName) => dbGet(STORES.SELF_SCREENINGS_CACHE, refOf(name))
const sheetsAreClosed = () => vi.waitFor(() => expect(shown('.sheet-frame')).toEqual([]))

beforeEach(() => {
  server = startWithPasses()
})

async function open(name: PassName) {
  await openScreen('/self-screening')
  // The summary must be in the cache before the row is pressed, or the detail would have nothing
  // to show while the server is late or silent.
  await vi.waitFor(async () => expect(await cached(name)).toBeTruthy())
  await press(new RegExp(refOf(name)))
}

test('an alert is acknowledged, and closed only with a note', async () => {
  await open('feverish')
  await appears(/High fever · 39\.2 °C .* Symptoms Fever Headache/)
  await press('Acknowledge alert', 'Acknowledge')
  await appears('Alert status Acknowledged')
  await vi.waitFor(() => expect(shown('fieldset:disabled')).toEqual([]))

  // The second press submits an empty note, which is turned down before any request is made.
  await press('Close alert (note required)', 'Close alert')
  await appears('A note is required to close the alert.')
  await type('Resolution note', ' Malaria, treated ')
  // The body has no message, so the text falls back to the status. The typed note must outlast the
  // refusal, since the next press sends it without typing again.
  server.fail('/self-screenings/', { status: 500, body: {} })
  await press('Close alert')
  await appears('Action failed (500).')
  await press('Close alert')
  await appears('Close note Malaria, treated')
  // The cache is written after the reread record is shown, hence the wait. A closed alert counts
  // as none.
  await vi.waitFor(async () => expect(await cached('feverish')).toMatchObject({ has_alert: 0 }))
})

test('a record that comes late takes the place of "reconnect", unless an action has come first', async () => {
  // Fake time also runs on with real time, so the figures are lower bounds: at 7000 ms there is no
  // notice, at 8500 ms there is, and the answer held for 20,000 ms has come by 20,500 ms.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  const reconnect = 'Showing cached summary — reconnect for full record.'
  // Two answers are held, one for each opening of the detail.
  server.fail('/self-screenings/', { answerMs: 20_000 }, 2)
  await open('feverish')
  await vi.advanceTimersByTimeAsync(7000)
  expect(textOf()).not.toContain(reconnect)
  await vi.advanceTimersByTimeAsync(1500)
  await appears(reconnect)
  await vi.advanceTimersByTimeAsync(12_000)
  await appears('For supervisors')
  expect(textOf()).not.toContain(reconnect)

  await press('Close')
  await sheetsAreClosed()
  await press(new RegExp(refOf('feverish')))
  await vi.advanceTimersByTimeAsync(8500)
  await appears(reconnect)
  // The second held answer is still on its way here. The last 20 seconds take the clock past its
  // due time, and the older record in it must not undo the acknowledgement.
  await press('Acknowledge alert', 'Acknowledge')
  await appears('Alert status Acknowledged')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(textOf()).toContain('Alert status Acknowledged')
})

// No answer, a refusal, and an accepted answer whose data is not a record, which is how a status
// of 200 gets into a failure text.
test.each([
  [{ drop: true }, 'Showing cached summary — reconnect for full record.'],
  [{ status: 404 }, 'full record record not found.'],
  [{ status: 200, body: { success: true, data: 'ok' } }, 'full record could not load (200).'],
])('after %j the saved summary stands until the record comes', async (fault, notice) => {
  server.fail('/self-screenings/', fault)
  await open('feverish')
  await appears(notice)
  expect(textOf()).toMatch(/Full health declaration unavailable offline .* Acknowledge alert/)
  expect(textOf()).not.toContain('For supervisors')
  await press('Retry')
  await appears('For supervisors')
})

test('an open record follows colleagues, and is read whole once the network is back', async () => {
  holdClock(Date.now())
  server.fail('/self-screenings/', { drop: true })
  await open('flagged')
  await appears('Showing cached summary — reconnect for full record.')
  // Coming back online must bring the full record without a press on Retry.
  setOnline(false)
  await flushPromises()
  setOnline(true)
  await appears('For supervisors')
  expect(textOf()).not.toContain('Showing cached summary')
  expect(shown('.sheet-frame').join()).toContain('Pass not used yet')
  const pass = findPass(server.state, refOf('flagged'))
  if (pass) updateRow(pass, { pass_status: 'REVOKED' })
  // The pass changed on the server alone, so only a reread by the clock can show it.
  await vi.advanceTimersByTimeAsync(30_000)
  await vi.waitFor(() => expect(shown('.sheet-frame').join()).toContain('Pass revoked'))
})

test('the answer to an action stays with the record that it began with', async () => {
  await open('well')
  await appears('For supervisors')
  server.fail(`/self-screenings/${refOf('well')}/pass`, { delayMs: 600 })
  await press('Revoke pass', 'Revoke')
  // The request must have left before the detail closes: `act` takes its reference at the start
  // and does nothing without one.
  await vi.waitFor(() => expect(server.requests.at(-1)?.path).toContain('/pass'))
  await pressBackKey()
  await sheetsAreClosed()
  await press(new RegExp(refOf('expired')))
  await vi.waitFor(async () =>
    expect(await cached('well')).toMatchObject({ pass_status: 'REVOKED' }),
  )
  expect(shown('.sheet-frame').join()).toMatch(/Tomas Ferreira .* Nothing to do for this record/)
  expect(findPass(server.state, refOf('expired'))?.pass_status).toBe('EXPIRED')
})

// The first case has a space before a code, an empty item and a repeat, and still gives two
// phrases. The second has a code without a phrase of its own, and a value with a colon in it.
test.each([
  [
    'FEVER_HIGH:39.2, ENDEMIC_VISITED:Guinea,,FEVER_HIGH:39.2',
    ['High fever · 39.2 °C', 'Visited an endemic / outbreak area (Guinea)'],
  ],
  [
    '["DENGUE_RISK:from_south:far", "DENGUE_RISK"]',
    ['Dengue risk · From south:far', 'Dengue risk'],
  ],
  [['RED_FLAG_SYMPTOM:BLOODY_STOOL'], ['Red-flag symptom · Bloody stool']],
  [7, []],
])('the flag reasons %j', (reasons, phrases) => {
  expect(flagReasonPhrases(reasons)).toEqual(phrases)
})

test('a fever is marked in either unit', () => {
  // The row on feeling unwell comes first even without an answer, so the temperature is at index
  // 1. The limit itself counts as fever: 38.0 °C, which is 100.4 °F.
  const isMarked = (temperature: string) =>
    healthRows(readRecord({ temperature }))[1]?.tone === 'danger'
  expect(['37.9 °C', '38.0 °C', '98.6 °F', '100.4 °F'].filter(isMarked)).toEqual([
    '38.0 °C',
    '100.4 °F',
  ])
})

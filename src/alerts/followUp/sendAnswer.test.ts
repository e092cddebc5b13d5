/*
 * Saves a symptom answer over slow, lossy and silent lines and checks that one answer raises one
 * alert, however often it is sent. Each test starts with Ada's symptoms already entered, then
 * saves, breaks or mends the line, and compares the message on screen with the alerts at the
 * server.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { restartPhone, startPhone } from '@/records/sync/testing'
import { closeScreens, find, openScreen, press, textOf, told, type } from '@/shell/testing'
import { layLine } from '@/testingLine'
import type { AppServer } from '../../../app-server/appServer'
import { type FollowUpRow, fillCheckin } from '../../../app-server/rows/followUps'
import { rowsOf } from '../../../app-server/state'
import { act, follow } from './testing'

const NO_ANSWER = 'The server did not answer'
const SAVED = 'Answer saved'
const SAVED_WITH_ALERT = 'Saved. An alert was raised for the district team.'

let server: AppServer
let ada: FollowUpRow
const alerts = () => rowsOf(server.state, 'alerts').length

beforeEach(async () => {
  // The clock starts in the hour after noon, so the seconds that a test advances do not run past
  // local midnight; a note of an unanswered save holds for its own day only.
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout'],
    now: new Date().setHours(12),
    shouldAdvanceTime: true,
  })
  server = startPhone()
  ada = follow(server, 'Ada')
  await openScreen('/FollowUpQueue', 'screener')
  await enterSymptoms()
  // Vitest runs the returned function after each test, which gives the real clock back.
  return () => void vi.useRealTimers()
})

async function enterSymptoms() {
  await act('Ada', 'Record: Has symptoms…')
  await press('Bleeding', 'Fever')
  await type('Temperature, °C', '38,5')
}

/**
 * Presses once, then moves the clock on a second at a time until the save has ended, well or
 * badly.
 */
async function save() {
  await press('Save answer')
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(1000)
    expect(find('Saving…')).toBeUndefined()
  })
}

/** Leaves the screen and comes back, with the group that Ada is in by then. */
async function comeBack(group: RegExp) {
  closeScreens()
  server.recover()
  await openScreen('/FollowUpQueue', 'screener')
  await press(group)
  await enterSymptoms()
}

// The lossy cases end with the plain text: the repeated save finds its answer in the server's
// record, and that path gives a bucket but no alert_id.
test.each([
  ['slow', 1, SAVED_WITH_ALERT],
  ['lossy', 1, SAVED],
  ['lossy', 3, SAVED],
] as const)(
  'on a %s line (%i) symptoms are saved in the end, with one alert',
  async (line, seed, text) => {
    layLine(server, line, seed)
    while (find('Save answer')) await save()
    await told(text)
    expect(alerts()).toBe(1)
  },
)

test('while the server is silent nothing is sent twice, and then it turns out to be saved', async () => {
  layLine(server, 'silent')
  for (let n = 0; n < 3; n += 1) await save()
  await told(NO_ANSWER)
  // The alert exists because the request got through; only the reply was missing.
  expect(alerts()).toBe(1)
  server.recover()
  await save()
  await told(SAVED)
  expect(alerts()).toBe(1)
})

test('an answer that never arrived is sent again', async () => {
  server.fail('/follow-up', { drop: true })
  await save()
  // Here the request itself was lost. The next save looks at the record first, finds no answer for
  // the day and sends again.
  expect(alerts()).toBe(0)
  await save()
  await told(SAVED_WITH_ALERT)
})

test('what was sent in vain is known after a restart', async () => {
  layLine(server, 'silent')
  await save()
  restartPhone()
  await comeBack(/^Next 7 days/)
  await save()
  await told(SAVED)
  expect(alerts()).toBe(1)
})

test('the same symptoms on the next day are another answer', async () => {
  layLine(server, 'silent')
  await save()
  // A day is 86,400,000 ms. The note is now of yesterday and is ignored, so the answer goes out
  // without a look first and raises a second alert.
  vi.setSystemTime(Date.now() + 86_400_000)
  await comeBack(/^Today/)
  await save()
  await told(SAVED_WITH_ALERT)
  expect(alerts()).toBe(2)
})

test('a colleague’s later answer is replaced only by somebody who knows of it', async () => {
  layLine(server, 'silent')
  await save()
  server.recover()
  // The recorded answer differs, so the next save is turned down and drops the note; the save
  // after it goes straight to the server.
  fillCheckin(server.state, ada, { day_no: 5, status: 'OK', answered_via: 'OFFICER' })
  await save()
  await told('Another answer was recorded today: Said they are well. Save again to replace it.')
  expect(textOf()).toContain('Said they are well · Officer')
  expect([alerts(), ada.checkins.at(-1)?.status]).toEqual([1, 'OK'])
  await save()
  await told(SAVED_WITH_ALERT)
})

/*
 * Tests the sync centre against a local store and a server whose answers each test can spoil.
 * Records are laid down in a chosen state, the screen is opened, and its figures, advice and links
 * are compared with what the store holds and the server received. Some tests run the engine
 * directly with `flushAll`, to show that the screen follows work it did not start itself.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { readAlertOutbox } from '@/records/alertOutbox'
import { dbPut, dbPutBatch } from '@/records/database/operations'
import { flushAll, queueSelfScreenRoute } from '@/records/sync'
import { engineState } from '@/records/sync/engineState'
import { keepRecord, sentRequests, startPhone, storedRecord } from '@/records/sync/testing'
import { sqlTimestamp } from '@/records/time/timestamps'
import { countWaitingWork } from '@/records/waitingWork'
import { refOf, startWithPasses, tokenOf } from '@/selfscreen/testing'
import {
  appears,
  find,
  goTo,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  told,
} from '@/shell/testing'
import { holdTime, layLine, pass } from '@/testingLine'
import { formatAgo, formatWaitAge } from './ages'
import { readFlushHistory } from './engine/flushSummary'

const MINUTE = 60_000
const PRIMARY = 'primary_screenings'
const REFERRAL = '0a1b2c3d-1111-4222-8333-444455556666'
/**
 * Needs the server id as well as the status: the checks further down report a SYNCED record
 * without one.
 */
const SENT = { sync_status: 'SYNCED', id: 9, last_synced_record_version: 1 }
/**
 * The engine has given up on such a record, and it waits for a person.
 */
const PARKED = { needs_attention: true, attention_code: 'SYNC_REJECTED_TERMINAL' }

/**
 * Not constant, since the test of settled passes puts another server in its place.
 */
let server: ReturnType<typeof startPhone>
beforeEach(() => {
  server = startPhone()
})

const figures = () => shown('.figure-tile')

test('counts and sends the records of the post and those without one, and says how it went', async () => {
  await keepRecord(PRIMARY, 'a', { created_at: sqlTimestamp(Date.now() - 3 * 3600_000) })
  await keepRecord(PRIMARY, 'b', { gender: 'MALE' })
  await keepRecord('alert_followups', 'c', { poe_code: null, sync_status: 'FAILED' })
  await keepRecord(PRIMARY, 'sent', SENT)
  // Belongs to another post. It counts in the 4 that wait on the phone (a, b, c and this one), but
  // not in the tiles, which show 2 pending and 1 failed.
  await keepRecord(PRIMARY, 'elsewhere', { poe_code: 'Another Post' })
  await openScreen('/sync')
  await appears('4 waiting to upload Oldest has waited 3 h. They upload by themselves; Sync Now')
  expect(figures()).toEqual(['1 Uploaded', '2 Pending', '1 Failed', '0 Quarantine'])
  expect(textOf().match(/Pending — saved on this device/g)).toHaveLength(1)

  server.fail('/primary-screenings', { status: 422, body: { message: 'No such post.' } })
  await press('Sync Now')
  // 1 + 2 makes the three records of the post. The one from elsewhere was not tried, so its
  // attempts are still 0 below.
  await appears(/1 uploaded · 2 not sent yet First reason: .*No such post\./)
  await appears('1 needs attention')
  await appears('Last sync just now')
  expect((await storedRecord(PRIMARY, 'elsewhere')).sync_attempt_count).toBe(0)
})

test('the figures follow what the engine sends by itself', async () => {
  await keepRecord(PRIMARY, 'a', { gender: 'MALE' })
  await openScreen('/sync')
  await appears('1 waiting to upload')
  await flushAll()
  // Counts at once, so that the test need not wait for the screen's next poll.
  await countWaitingWork()
  await appears('All 1 records on server')
  await vi.waitFor(() => expect(figures().slice(0, 2)).toEqual(['1 Uploaded', '0 Pending']))
})

test('on a slow line the officer waits 8 s, and the late answer takes the place of the failure', async () => {
  holdTime()
  await keepRecord(PRIMARY, 'a', { gender: 'MALE' })
  await openScreen('/sync')
  await pass(MINUTE, () => textOf().includes('1 waiting to upload'))
  // The engine goes on listening for 30 s while the screen stops waiting after 8, so the late
  // answer can still be taken in.
  engineState.listenMs = 30_000
  layLine(server, 'slow')
  await press('Sync Now')
  // The 8 s of waiting plus some room. The generous minute is only the limit for the test itself.
  expect(await pass(MINUTE, () => textOf().includes('Sync failed timeout'))).toBeLessThan(9000)
  await pass(5000)
  await countWaitingWork()
  await pass(1000)
  expect(textOf()).toContain('All 1 records on server')
  expect(textOf()).not.toContain('Sync failed')
  // A single request proves that the success came from the late answer and not from a second
  // sending.
  expect(sentRequests(server)).toHaveLength(1)
})

test('the verdict follows what the server refuses meanwhile', async () => {
  await keepRecord(PRIMARY, 'a', { gender: 'MALE' })
  await openScreen('/sync')
  await appears('1 waiting to upload')
  server.fail('/primary-screenings', { status: 422, body: { message: 'No such post.' } }, 99)
  // Only the date is faked. Real timers go on running, and the screen and the waiting helpers can
  // do their work.
  vi.useFakeTimers({ toFake: ['Date'] })
  for (let time = 0; time < 3; time += 1) {
    await flushAll()
    // Puts ten minutes between the flushes, so the three fall at 0, 10 and 20 minutes without any
    // real waiting.
    vi.setSystemTime(Date.now() + 600_000)
  }
  vi.useRealTimers()
  await appears('1 needs attention')
})

// The sent record names a post, so a user without one sees 0 uploaded. The two passes wait in
// either case and must keep the screen from reporting that all is done.
test.each([
  ['scanned passes', {}, '1 Uploaded'],
  ['a user without a post', { poe_code: null }, '0 Uploaded'],
])('never says that all is uploaded while something waits: %s', async (_, user, uploaded) => {
  await keepRecord(PRIMARY, 'sent', SENT)
  await keepRecord('self_screen_routes', 'pass-1')
  await keepRecord('self_screen_routes', 'pass-2')
  await openScreen('/sync', user)
  await appears('2 waiting to upload They upload by themselves as soon as the device is online.')
  expect(figures()[0]).toBe(uploaded)
  // Scanned passes are not among the stores that a person can send from here, which leaves the
  // button nothing to do.
  expect(find('Sync Now')).toHaveProperty('disabled', true)
})

test('tells where changes of accounts are sent, and that the rest goes by itself', async () => {
  // This store is not in the table of the sync centre, yet its change counts as waiting work.
  await dbPut('users_local', { client_uuid: 'srv-1', sync_status: 'UNSYNCED' })
  await openScreen('/sync')
  await appears('1 waiting to upload Account changes are sent from the Users screen.')
  await keepRecord('notifications', 'a')
  await press('Refresh')
  await appears('2 waiting to upload Oldest has waited under a minute. They upload by themselves;')
  // Neither record can be sent from here: notifications are listed as not syncable, and account
  // changes belong to another screen. The answer therefore explains where they go instead of
  // reporting a success.
  await press('Sync Now')
  await appears(
    'Nothing to sync They upload by themselves as soon as the device is online. Account changes are sent from the Users screen.',
  )
})

test('leads to the alert of which the server refuses a change', async () => {
  const write = { id: 'a', method: 'POST', path: '/alerts/7/escalate', attempts: 1, alert_id: 7 }
  localStorage.setItem('ALERT_OUTBOX_V1', JSON.stringify([{ ...write, refused: true }]))
  // The outbox is also held in memory, so it has to be read again after storage was written
  // directly.
  readAlertOutbox()
  const router = await openScreen('/sync', 'district')
  await appears('1 waiting to upload')
  await press('Open the alert')
  expect(router.currentRoute.value.path).toBe('/alerts/7/war-room')
  // Emptying storage alone would leave the refused change in memory for the tests that follow.
  localStorage.clear()
  readAlertOutbox()
})

// The record on the phone belongs to a post, so this user's own figures are zero; the text must
// still speak of saved records.
test('does not tell a user without a post that the device is empty', async () => {
  await keepRecord(PRIMARY, 'sent', SENT)
  await openScreen('/sync', { poe_code: null })
  await appears('Nothing waiting Everything saved on this device has been uploaded.')
})

// A screening is searched by the first eight characters of its `client_uuid`. A case opens
// directly when its `notification_id` is a UUID, while the number 12 leads to the list of primary
// records.
test.each([
  [PRIMARY, {}, 'Open the screening', '/secondary-screening/records?q=abcdefgh'],
  [
    'secondary_screenings',
    { notification_id: REFERRAL },
    'Open case view to resolve',
    `/secondary-screening/${REFERRAL}`,
  ],
  [
    'secondary_screenings',
    { notification_id: 12 },
    'Open case view to resolve',
    '/primary-screening/records',
  ],
  ['alert_followups', { alert_id: 4 }, 'Open the alert', '/alerts/4/war-room'],
  ['alert_followups', {}, 'Open alerts', '/alerts'],
  ['self_screen_routes', {}, 'Record by hand', '/PrimaryScreening?byHand=QVABC'],
] as const)(
  'leads from a parked record of %s %o to its screen',
  async (store, fields, link, path) => {
    await keepRecord(store, 'abcdefgh-1234', { ...PARKED, ...fields })
    const router = await openScreen('/sync')
    await press(link)
    await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(path))
  },
)

test('a refused pass is called by what stands on it, with the reason of the server', async () => {
  // Months count from 0, so 2 is March. The time is built as local time and stored in UTC, which
  // lets the screen show 14:05 in whatever time zone the test runs.
  const created_at = new Date(2026, 2, 7, 14, 5).toISOString()
  await keepRecord('self_screen_routes', 'e94dc78b-1', { created_at })
  server.fail('/self-screenings', { status: 409, body: { message: 'This pass has expired.' } })
  await flushAll()
  await openScreen('/sync')
  await appears(
    /Scanned pass QVABC · 07 Mar 2026, 14:05 · 1 attempt \w+ This pass has expired\. Record by hand Settled Retry/,
  )
})

test('a refused pass ends when a person has settled it', async () => {
  server = startWithPasses()
  // The screening can never be sent here, so it remains the "1 other" that waits beside the
  // refused pass.
  server.fail('/primary-screenings', { status: 503 }, Number.POSITIVE_INFINITY)
  await queueSelfScreenRoute({ public_ref: refOf('expired'), token: tokenOf('expired') })
  await flushAll()
  await keepRecord(PRIMARY, 'a', { gender: 'MALE' })
  await openScreen('/sync')
  await appears(/^.*1 needs attention .* 1 other waits to upload\./)
  await press('Settled')
  await appears('Has this been settled?')
  // A question that is still opening hears no answer.
  await vi.waitFor(() => {
    // `waitFor` repeats the whole callback, so the button is pressed again until the record is
    // gone. The `?.` covers the rounds in which no dialog is there.
    document.querySelector<HTMLElement>('ion-alert .alert-button-role-confirm')?.click()
    expect(shown('.record').join()).not.toMatch('Scanned pass')
  })
  await appears('1 waiting to upload')
})

/**
 * A closed case that belongs to screening "a".
 */
const FILED = { case_status: 'CLOSED', primary_screening_id: 'a' }

// The advice depends on the store, the status and the state of the record: the same refusal of a
// case says to correct it while it is open, but only to try again once it is closed.
test.each([
  [PRIMARY, 422, 'The gender field is required.', /^Screen the traveller again, then void/],
  ['secondary_screenings', 422, 'The sex is invalid.', /^Open the record, correct it/],
  ['secondary_screenings', 422, 'The sex is invalid.', /^Try again/, FILED],
  ['aggregated_submissions', 422, 'The total is invalid.', /^Open the report under "Past reports"/],
  [PRIMARY, 403, 'Your account is not active.', /^Sign out, sign in again/],
  ['poe_notification_contacts', 422, 'The email is invalid.', /^Open the record, correct it/],
  ['alerts', 422, 'The alert code is invalid.', /^Try again/],
] as const)('says what can be done about a refused record of %s: %i %s', async (...row) => {
  const [store, status, last_sync_error, step, fields = {}] = row
  await keepRecord(store, 'a', {
    ...PARKED,
    last_sync_error,
    attention_code: `${status}`,
    ...fields,
  })
  await openScreen('/sync')
  // A card may hold several paragraphs; the advice is the last.
  await vi.waitFor(() => expect(shown('.record > p').at(-1)).toMatch(step))
})

test('sends only a traveller whom nobody has examined to secondary screening', async () => {
  const referred = { referral_created: 1, last_sync_error: 'The gender field is required.' }
  await keepRecord(PRIMARY, 'a', { ...PARKED, ...referred })
  await openScreen('/sync')
  await appears('Take the traveller to secondary screening: other phones')
  // This case names screening "a" as its origin, so the traveller has been examined and the advice
  // must change.
  await keepRecord('secondary_screenings', 'case', FILED)
  await press('Refresh')
  await vi.waitFor(() => expect(shown('.record > p').at(-1)).toMatch(/^Try again/))
})

test.each(['voided', 'settled'])(
  'what belongs to a refused screening that was %s waits for a person, not for the network',
  async ending => {
    await keepRecord(PRIMARY, 'a', {
      ...PARKED,
      ...(ending === 'voided' ? { record_status: 'VOIDED' } : { settled_version: 1 }),
    })
    // The three records form a chain: the alert names the case, and the case names screening "a".
    // The screening is dealt with and no longer counts, which leaves 2 that need attention.
    await keepRecord('secondary_screenings', 'case', FILED)
    await keepRecord('alerts', 'alert', { secondary_screening_id: 'case' })
    await flushAll()
    await openScreen('/sync')
    await appears('2 need attention')
    await appears('Its screening never reached the server, so this case cannot either.')
    await appears('so this alert cannot either. Tell your supervisor now, then try again.')
    expect(textOf()).not.toContain('upload by themselves')
  },
)

test('a retry frees a parked record, and the screen follows the flush that sends it', async () => {
  await keepRecord(PRIMARY, 'a', { ...PARKED, gender: 'MALE' })
  await openScreen('/sync')
  await press('Retry')
  // The retry only puts the record back among those that wait; the flush below sends it.
  await appears('1 waiting to upload')
  await flushAll()
  await appears('All 1 records on server')
})

test('failed records come a hundred at a time, and "Retry All" takes them all', async () => {
  const failed = { last_sync_error: 'HTTP 500', sync_attempt_count: 5 }
  const model = await keepRecord('notifications', 'n0', failed)
  await dbPutBatch(
    'notifications',
    Array.from({ length: 101 }, (_, n) => ({ ...model, client_uuid: `n${n}` })),
  )
  await openScreen('/sync')
  await appears('Failed Records 101')
  const cards = () => document.querySelectorAll('.record')
  await vi.waitFor(() => expect(cards()).toHaveLength(100))

  await press('Show last error', 'See its log', 'Try again')
  await appears('NO_CODE HTTP 500 5 attempts')
  await appears('No events for this record since the app opened.')
  // Notifications are not syncable one by one, so the button on the card can only say so.
  await told('This record type syncs via its own view.')
  await press('Retry All')
  await appears('Nothing to sync')
  // n99 shows that the retry took the records as a whole and set their count of attempts from 5
  // back to 0.
  expect((await storedRecord('notifications', 'n99')).sync_attempt_count).toBe(0)
}, 30_000)

test('keeps the last ten flushes, and only those that it saw', async () => {
  // Ten entries with `dur` 0 to 9 fill the history. The flush below is added at the end and pushes
  // out the first, so the oldest left has `dur` 1.
  const old = Array.from({ length: 10 }, (_, dur) => ({ at: '', dur, result: 'ok' }))
  localStorage.setItem('sync.flushHistory.v1', JSON.stringify(old))
  await keepRecord(PRIMARY, 'a', { gender: 'MALE' })
  server.fail('/primary-screenings', { status: 500 })
  await openScreen('/sync')
  await press('Force Flush')
  await appears('Last flush: 0 pushed · 0 deferred · 1 errored · 0 parked')
  await appears('flush-end primary: failed 1')
  expect(readFlushHistory().at(0)?.dur).toBe(1)
  expect(readFlushHistory().at(-1)).toMatchObject({ errored: 1, result: 'err' })

  await goTo('/home')
  // Runs while the sync screen is left, so nothing is added and the oldest entry stays the same.
  await flushAll()
  expect(readFlushHistory().at(0)?.dur).toBe(1)
  await goTo('/sync')
  await press('Reset Stale')
  await told('Reset 1 stale record — engine will retry now.')
  await appears('All 1 records on server')
})

test('the checks find orphans and records without an id; one that got its id meanwhile stays sent', async () => {
  // Names an alert that is not on the phone. The next record names none at all, which is no
  // orphan, so the check finds 1.
  await keepRecord('alert_followups', 'orphan', { alert_client_uuid: 'gone' })
  await keepRecord('alert_followups', 'of-the-server', { alert_client_uuid: null })
  await keepRecord(PRIMARY, 'stuck', { sync_status: 'SYNCED' })
  const late = await keepRecord(PRIMARY, 'late', { sync_status: 'SYNCED' })
  // A status of 200 alone must not pass: a sign-in page of the network answers like this too.
  server.fail('/home/summary', { status: 200, body: 'Sign in to this network' })
  await openScreen('/sync')
  await press('Run checks')
  await appears('2 record(s) are marked SYNCED but have no server id.')
  expect(textOf()).toContain('1 follow-up(s) belong to an alert')
  expect(textOf()).toContain('HTTP 200 · server responded but not OK')

  // The record gets its id after the checks have listed it. Re-queuing has to look at the store
  // again, or this one would be sent a second time.
  await dbPut(PRIMARY, { ...late, id: 3 })
  await press('Re-queue')
  await appears('Every SYNCED record carries a server id.')
  expect(shown('[aria-label=Passed]')).toHaveLength(7)
  expect((await storedRecord(PRIMARY, 'stuck')).sync_status).toBe('UNSYNCED')
  expect((await storedRecord(PRIMARY, 'late')).sync_status).toBe('SYNCED')
})

test('shows the diagnostics that it could not copy', async () => {
  await keepRecord(PRIMARY, 'a')
  setOnline(false)
  await openScreen('/sync')
  await appears('1 waiting to upload')
  await press('Copy diagnostics')
  await told('Could not copy — the text is shown below; select and copy it.')
  // The text is compared with its line breaks, as it is meant to be pasted elsewhere.
  expect(document.querySelector('pre')?.textContent).toContain(
    'online: no · engine idle · in flight 0\nlast_sync: never\nneeds_attention: 0\nqueue:\n' +
      '  primary_screenings: pending 1 · failed 0 · uploaded 0 · oldest waiting under a minute\n',
  )
})

// A time 30 s in the future counts as no time at all. The others round to the nearest whole: 90 s
// is 1.5 minutes and gives 2, and 130,000 s is about 1.505 days and gives 2.
test.each([
  [-30, 'under a minute', 'just now'],
  [90, '2 min', '2m ago'],
  [3590, '60 min', '60m ago'],
  [5400, '2 h', '2h ago'],
  [130_000, '2 d', '2d ago'],
])('rounds an age of %i s', (seconds, age, ago) => {
  const at = sqlTimestamp(Date.now() - seconds * 1000)
  expect([formatWaitAge(at), formatAgo(at)]).toEqual([age, ago])
})

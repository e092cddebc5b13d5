/*
 * Runs whole flushes over records in the phone's store and checks what reaches a test server. A
 * test typically stores records, sets how the server answers, calls `flushAll`, and then compares
 * the requests, the tallies, the events and the stored records. `whileSending` slips a change or a
 * failure into a request that is under way, which is how the races are tested. The server and the
 * list of events are shared variables, set anew before each test. A test of a breaking push calls
 * `runPushBatch` directly, with a push of its own.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { asServerCopy, dbPut } from '../../database/operations'
import { STORES } from '../../database/stores'
import { valueAt } from '../attempt/serverCalls'
import { engineState } from '../engineState'
import { syncRecordNow } from '../sendNow/sendNow'
import { onSyncEvent } from '../syncEvents'
import {
  acceptAll,
  keepRecord,
  sentRequests,
  startPhone,
  storedRecord,
  syncRequests,
  whileSending,
} from '../testing'
import { runPushBatch } from './batch'
import { flushAll } from './flush'

const { ALERTS, PRIMARY_SCREENINGS, SECONDARY_SCREENINGS } = STORES

let server: AppServer
let events: [name: string, payload: unknown][]
let stopListening: () => void

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
  events = []
  stopListening = onSyncEvent((name, payload) => events.push([name, payload]))
})
afterEach(() => {
  stopListening()
  // Some tests replace the clock or the timers and leave them so; the next test must start with
  // real ones.
  vi.useRealTimers()
})

/**
 * The query string is cut off, so the tests compare bare paths.
 */
const sentPaths = () => sentRequests(server).map(request => request.path.replace(/\?.*/, ''))
const sentFields = (field: string) => syncRequests(server).map(({ body }) => valueAt(body, field))

/** Minutes later, when every wait after a failure is over. */
function later() {
  // Five minutes exceed the longest wait that the engine computes by itself: 180 seconds after a
  // client error, at most 225 with chance added. A wait that the server asked for can be longer.
  // Only `Date` is replaced, so timers still run.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 })
}

describe('a flush', () => {
  it('sends a traveller’s records in one go, each after the record that it needs', async () => {
    acceptAll(server, '/')
    // The records are stored in roughly the reverse of the order in which they must be sent, so
    // the order of storing cannot produce the expected result.
    await keepRecord(STORES.POE_NOTIFICATION_CONTACTS, 'contact')
    await keepRecord(STORES.AGGREGATED_SUBMISSIONS, 'report')
    await keepRecord(STORES.SELF_SCREEN_ROUTES, 'pass')
    await keepRecord(STORES.ALERT_FOLLOWUPS, 'task', { alert_client_uuid: 'alert' })
    await keepRecord(ALERTS, 'alert', { secondary_screening_id: 'case' })
    await keepRecord(SECONDARY_SCREENINGS, 'case')
    await keepRecord(PRIMARY_SCREENINGS, 'screening')

    const tallies = await flushAll('test')

    // The 7 in these paths is the id that the server gave. The case and the alert must have stored
    // their answers before the next request is built, all within one flush. The case takes two
    // requests, one to open it and one to send it whole.
    expect(sentPaths()).toEqual([
      '/primary-screenings',
      '/secondary-screenings',
      '/secondary-screenings/7/sync',
      '/alerts',
      '/alerts/7/followups',
      '/self-screenings/QVABC/route',
      '/aggregated',
    ])
    expect(tallies).toMatchObject({ primary: { pushed: 1 }, secondaryP2: { pushed: 1 } })
    expect(await storedRecord(SECONDARY_SCREENINGS, 'case')).toMatchObject({
      sync_status: 'SYNCED',
      id: 7,
    })
    // Emptying the list leaves only what the second flush sends, which must be nothing.
    server.requests.length = 0
    await flushAll()
    expect(syncRequests(server)).toEqual([])
  })

  it('passes over records that a person has to look at, or that wait', async () => {
    acceptAll(server, '/')
    const next_sync_attempt_at = new Date(Date.now() + 60_000).toISOString()
    await keepRecord(PRIMARY_SCREENINGS, 'parked', { needs_attention: true })
    await keepRecord(PRIMARY_SCREENINGS, 'waiting', { next_sync_attempt_at })
    // The two parked records get there by different ways. The first is counted before any push
    // because it needs attention; this one enters its push, where the country check marks it and
    // returns a parked outcome. Neither causes a request.
    await keepRecord(PRIMARY_SCREENINGS, 'foreign', { country_code: 'QW' })
    const tallies = await flushAll()
    expect(tallies).toMatchObject({ primary: { pushed: 0, parked: 2, deferred: 1, errored: 0 } })
    expect(syncRequests(server)).toEqual([])
    expect(await storedRecord(PRIMARY_SCREENINGS, 'foreign')).toMatchObject({
      attention_code: 'ROUTE_REFUSED_SCOPE',
    })
  })

  it('does not send back what came from the server', async () => {
    const row = await keepRecord(SECONDARY_SCREENINGS, 'case', {
      id: 7,
      sync_status: 'SYNCED',
      record_version: 3,
      case_status: 'CLOSED',
    })
    // The case that is sent again further down has the same id, status and version, but notes
    // version 2 as its last synced one. A copy from the server must not be mistaken for such a
    // half-sent case.
    await dbPut(SECONDARY_SCREENINGS, asServerCopy(row))
    const before = await storedRecord(SECONDARY_SCREENINGS, 'case')
    await flushAll()
    expect(syncRequests(server)).toEqual([])
    // The whole record is compared, so a flush that only touched its bookkeeping fields would fail
    // here too.
    expect(await storedRecord(SECONDARY_SCREENINGS, 'case')).toEqual(before)
  })

  it('leaves a record alone that a person has sent meanwhile', async () => {
    acceptAll(server, '/alerts')
    await keepRecord(ALERTS, 'a')
    await keepRecord(ALERTS, 'b')
    // The batch may have read both records before this send of "b" starts. It must read "b" again
    // after sending "a", and respect the lock if "b" is still on its way; otherwise "b" would
    // appear twice in the list below.
    whileSending(() => syncRecordNow(ALERTS, 'b'))
    await flushAll()
    expect(sentFields('client_uuid').sort()).toEqual(['a', 'b'])
    expect(await storedRecord(ALERTS, 'b')).toMatchObject({ sync_status: 'SYNCED' })
  })

  // Either answer concerns version 1 only. It must neither mark version 2 as synced nor park it,
  // although a 422 parks a record that has not changed.
  it.each([
    ['accepts', 200, { success: true, data: { id: 7 } }],
    ['refuses', 422, { message: 'Bad temperature' }],
  ])(
    'sends a correction that was made while the server %s the old version',
    async (_, status, body) => {
      const record = await keepRecord(PRIMARY_SCREENINGS, 'a')
      server.fail('/primary-screenings', { status, body })
      // Version 2 is stored while version 1 is under way, so the answer meets a newer record than
      // the one that was sent.
      whileSending(() => dbPut(PRIMARY_SCREENINGS, { ...record, record_version: 2 }))
      expect(await flushAll()).toMatchObject({ primary: { parked: 0 } })
      const corrected = await storedRecord(PRIMARY_SCREENINGS, 'a')
      expect(corrected).toMatchObject({ sync_status: 'UNSYNCED', sync_retryable: true })
      expect(corrected.needs_attention).toBe(false)

      acceptAll(server, '/primary-screenings')
      await flushAll()
      // Each version went out once, and the correction needed no waiting time before the second
      // flush.
      expect(sentFields('record_version')).toEqual([1, 2])
      expect(await storedRecord(PRIMARY_SCREENINGS, 'a')).toMatchObject({
        sync_status: 'SYNCED',
        last_synced_record_version: 2,
      })
    },
  )

  it('parks a record that the server refuses for good', async () => {
    await keepRecord(PRIMARY_SCREENINGS, 'a')
    server.fail('/primary-screenings', { status: 422, body: { message: 'Bad temperature' } })
    await flushAll()
    // No next attempt is set, because time alone will not change this answer. The server's own
    // message is kept as the error for a person to read.
    expect(await storedRecord(PRIMARY_SCREENINGS, 'a')).toMatchObject({
      needs_attention: true,
      attention_code: 'SYNC_REJECTED_TERMINAL',
      last_sync_error: 'Bad temperature',
      next_sync_attempt_at: null,
    })
    expect(events).toContainEqual([
      'needs-attention',
      expect.objectContaining({ client_uuid: 'a', error: 'Bad temperature' }),
    ])
  })

  it('does not wait long for a silent server', async () => {
    await keepRecord(PRIMARY_SCREENINGS, 'a')
    server.fail('/primary-screenings', { delayMs: 60_000 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const flushed = flushAll()
    // The clock may move on only once the request is out; before that, the timer of its time-out
    // may not exist yet.
    await vi.waitFor(() => expect(syncRequests(server)).toHaveLength(1))
    // Eight seconds are far less than the server's delay of sixty, so it is the engine's own time
    // limit that ends the request.
    vi.advanceTimersByTime(8000)
    expect(await flushed).toMatchObject({ primary: { errored: 1 } })
    expect(await storedRecord(PRIMARY_SCREENINGS, 'a')).toMatchObject({
      last_sync_error: 'timeout',
      last_sync_error_code: 'SYNC_TIMEOUT',
    })
  })

  it('stops all sending for as long as the server asks, at most ten minutes', async () => {
    await keepRecord(PRIMARY_SCREENINGS, 'a')
    await keepRecord(PRIMARY_SCREENINGS, 'b')
    server.fail('/primary', { status: 429, headers: { 'Retry-After': '3600' } })
    // The pause begins as soon as the first answer is read, within the same batch: "a" counts as
    // errored and "b" is deferred without a request. The 3600 seconds asked for are cut to 600,000
    // ms.
    expect(await flushAll()).toMatchObject({ primary: { errored: 1, deferred: 1 } })
    expect(events).toContainEqual(['server-asked-to-wait', { status: 429, wait_ms: 600_000 }])
    // A 429 says nothing against the record, so it does not add to the row of client errors.
    expect(await storedRecord(PRIMARY_SCREENINGS, 'a')).toMatchObject({
      sync_wait_reason: 'retry-after',
      _4xx_streak: 0,
    })

    expect(await flushAll()).toEqual({ skipped: 'server-asked-to-wait' })
    expect(syncRequests(server)).toHaveLength(1)
  })

  it('heeds a new pause after the clock was set back, and never the old one', async () => {
    // An end one hour ahead lies beyond the 751 seconds that a real pause can reach, so it is
    // dropped and "a" is sent.
    engineState.serverPauseUntil = Date.now() + 3_600_000
    await keepRecord(PRIMARY_SCREENINGS, 'a')
    await keepRecord(PRIMARY_SCREENINGS, 'b')
    server.fail('/primary', { status: 503, headers: { 'Retry-After': '30' } })
    expect(await flushAll()).toMatchObject({ primary: { errored: 1, deferred: 1 } })
    // The new end is the later of the running pause and the new one. Had the old end still
    // counted, it would have won here and stopped sending for an hour.
    expect(engineState.serverPauseUntil).toBeLessThanOrEqual(Date.now() + 30_000)
  })

  it('does not call a broken connection a time-out', async () => {
    await keepRecord(PRIMARY_SCREENINGS, 'a')
    // The failure carries its own text, which must reach the record; "timeout" is kept for the
    // engine's own limit.
    whileSending(() => Promise.reject(new TypeError('Software caused connection abort')))
    await flushAll()
    expect(await storedRecord(PRIMARY_SCREENINGS, 'a')).toMatchObject({
      last_sync_error: 'Software caused connection abort',
      last_sync_error_code: 'SYNC_NETWORK',
    })
  })

  it('does not take the page of a public network for the server’s word', async () => {
    await keepRecord(PRIMARY_SCREENINGS, 'a')
    // The status alone looks like success. Without `success: true` in the body the record stays
    // unsent, and it is not parked either, since the server itself has not refused it.
    server.fail('/primary', { status: 200, body: '<html>Sign in to this network</html>' })
    await flushAll()
    expect(await storedRecord(PRIMARY_SCREENINGS, 'a')).toMatchObject({
      sync_status: 'UNSYNCED',
      needs_attention: false,
    })
  })

  it('gives a record of an older release that had failed one more chance', async () => {
    const failed = await keepRecord(PRIMARY_SCREENINGS, 'a', { sync_status: 'FAILED' })
    server.fail('/primary', { status: 500 })
    await flushAll()
    expect(syncRequests(server)).toHaveLength(1)
    const { rearmed_from_failed_at } = await storedRecord(PRIMARY_SCREENINGS, 'a')
    expect(rearmed_from_failed_at).toBeTruthy()

    // Puts the old failed state back but keeps the mark of the chance already given. That mark is
    // what makes the next flush park the record instead of sending it again, so the count of
    // requests stays at 1.
    await dbPut(PRIMARY_SCREENINGS, { ...failed, rearmed_from_failed_at })
    await flushAll()
    expect(syncRequests(server)).toHaveLength(1)
    expect(await storedRecord(PRIMARY_SCREENINGS, 'a')).toMatchObject({
      sync_status: 'UNSYNCED',
      needs_attention: true,
      last_sync_error: 'This record failed again after it was sent a second time.',
    })
  })

  it('sends a filed case again whose newest version is missing on the server, edits included', async () => {
    acceptAll(server, '/secondary-screenings')
    const half = await keepRecord(SECONDARY_SCREENINGS, 'case', {
      id: 7,
      sync_status: 'SYNCED',
      case_status: 'CLOSED',
      record_version: 3,
      last_synced_record_version: 2,
    })
    const edit = { ...half, sync_status: 'UNSYNCED', record_version: 4, officer_notes: 'Recovered' }
    // The edit is stored while the flush is at work on the older version. Nothing that the flush
    // writes back may overwrite the note, and the second flush sends whatever is still open.
    await Promise.all([flushAll(), dbPut(SECONDARY_SCREENINGS, edit)])
    await flushAll()
    expect(await storedRecord(SECONDARY_SCREENINGS, 'case')).toMatchObject({
      sync_status: 'SYNCED',
      officer_notes: 'Recovered',
    })
    expect(syncRequests(server).at(-1)?.body).toMatchObject({ officer_notes: 'Recovered' })
  })

  it('runs once at a time, and not offline', async () => {
    const first = flushAll()
    expect(await flushAll()).toEqual({ skipped: 'in-progress' })
    // The first flush must end before the offline check, or the answer could be "in-progress"
    // again.
    await first
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    expect(await flushAll('test')).toEqual({ skipped: 'offline' })
    expect(events.at(-1)).toEqual(['flush-skipped', { reason: 'test', why: 'offline' }])
  })
})

it('a push that breaks is noted on its record and does not stop the others', async () => {
  await keepRecord(ALERTS, 'a')
  await keepRecord(ALERTS, 'b')
  const push = vi
    .fn()
    .mockRejectedValueOnce(new Error('No such field'))
    .mockResolvedValue({ ok: true })
  // The error is caught around the single push and becomes an outcome that is neither parked nor
  // skipped, so it counts as errored and the loop goes on to the next record.
  expect(await runPushBatch(ALERTS, push)).toMatchObject({ errored: 1, pushed: 1 })
  expect(await storedRecord(ALERTS, 'a')).toMatchObject({
    last_sync_error: 'No such field',
    last_sync_error_code: 'SYNC_PUSH_EXCEPTION',
  })
})

it('keeps travellers’ data and pass tokens off the console', async () => {
  const lines = ['log', 'debug', 'info', 'warn', 'error'] as const
  const spies = lines.map(level => vi.spyOn(console, level).mockImplementation(() => {}))
  await keepRecord(PRIMARY_SCREENINGS, 'a', { traveler_full_name: 'Grace Phiri' })
  await keepRecord(STORES.SELF_SCREEN_ROUTES, 'pass')
  const refused = { message: 'No', error: { full_name: ['Grace Phiri'] } }
  // Each path answers first with 500 and then with 403, so both records are sent in both flushes,
  // which makes four requests. The 403 body repeats a traveller's name, as a refusal may.
  for (const path of ['/primary', '/self']) {
    server.fail(path, { status: 500 })
    server.fail(path, { status: 403, body: refused })
  }
  await flushAll()
  // The records have to wait after the 500; without this jump the second flush would defer them.
  later()
  await flushAll()
  expect(syncRequests(server)).toHaveLength(4)
  const written = JSON.stringify(spies.map(spy => spy.mock.calls))
  // Shows that the refusals were written at all; otherwise the next check would also pass on a
  // silent console.
  expect(written).toContain('HTTP 403')
  expect(written).not.toMatch(/Grace Phiri|0123456789abcdef/)
})

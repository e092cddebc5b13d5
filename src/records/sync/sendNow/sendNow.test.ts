/*
 * Sends records from a simulated phone through syncRecordNow, syncPrimaryNow and syncAllNow, and
 * checks both the result a person gets and the requests that reach the server. A test first lays
 * down how the server answers, with acceptAll or server.fail, then stores records with keepRecord,
 * and only then sends. The stored fields decide the path: a record may be sent, held back without
 * a request, or joined to a push already under way. Some tests also set engineState directly,
 * because the pause and the listening time are shared by all sends and not kept on a record.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { holdTime, pass } from '@/testingLine'
import type { AppServer } from '../../../../app-server/appServer'
import { STORES } from '../../database/stores'
import { engineState } from '../engineState'
import { flushAll } from '../flush/flush'
import { PUSH_REGISTRY } from '../pushes/registry'
import {
  acceptAll,
  keepRecord,
  sentRequests,
  startPhone,
  storedRecord,
  syncRequests,
  whileSending,
} from '../testing'
import { syncAllNow } from './sendAllNow'
import { type SyncNowOptions, syncPrimaryNow, syncRecordNow } from './sendNow'
import type { SyncNowResult } from './syncNowResult'

const { ALERTS, NOTIFICATIONS, PRIMARY_SCREENINGS, SECONDARY_SCREENINGS } = STORES

/**
 * Replaced before each test, so the request counts below cover a single test.
 */
let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
})

const inAMinute = () => new Date(Date.now() + 60_000).toISOString()

it('answers with what the server made of the record', async () => {
  acceptAll(server, '/primary', { id: 7, notification: { id: 77, priority: 'HIGH' } })
  await keepRecord(PRIMARY_SCREENINGS, 'a', { referral_created: 1 })
  // The serverId is read from the stored record after the push, while notificationId and status
  // come from the push's own outcome.
  expect(await syncPrimaryNow('a')).toMatchObject({
    ok: true,
    success: true,
    state: 'synced',
    label: 'Sent',
    status: 200,
    serverId: 7,
    notificationId: 77,
    data: { id: 7, notification: { id: 77, priority: 'HIGH' } },
    error: null,
  })
  // The record is now SYNCED, so sendNow returns before any push. With no outcome to report,
  // status keeps its default of null while ok is still true.
  expect(await syncPrimaryNow('a')).toMatchObject({ ok: true, status: null })
  expect(syncRequests(server)).toHaveLength(1)
})

describe('a record that cannot be sent', () => {
  it('is of a kind that is never sent, or not on the phone', async () => {
    await keepRecord(NOTIFICATIONS, 'a')
    // The registry is asked before the database, so this kind is refused although the record is
    // stored.
    expect(await syncRecordNow(NOTIFICATIONS, 'a')).toMatchObject({
      state: 'missing',
      error: 'This kind of record is not sent from the phone.',
    })
    expect(await syncRecordNow(ALERTS, 'a')).toMatchObject({ ok: false, label: 'Not found' })
  })

  it.each<[string, fields: () => object, SyncNowOptions, result: object]>([
    [
      'parked',
      () => ({ needs_attention: true, last_sync_error: 'No code' }),
      {},
      {
        state: 'parked',
        error: 'No code',
        detail: 'The server did not accept this record: No code',
      },
    ],
    [
      'held by the server',
      () => ({ next_sync_attempt_at: inAMinute(), sync_wait_reason: 'retry-after' }),
      {},
      { state: 'waiting', retryAt: expect.any(String) },
    ],
    [
      'waiting, and nobody forces it',
      () => ({ next_sync_attempt_at: inAMinute(), sync_wait_reason: 'backoff' }),
      { force: false },
      { state: 'waiting' },
    ],
  ])('is %s', async (_, fields, options, result) => {
    // The fields come from a function so that inAMinute counts from the running test, not from the
    // moment the table was built.
    await keepRecord(ALERTS, 'a', fields())
    expect(await syncRecordNow(ALERTS, 'a', options)).toMatchObject({ ok: false, ...result })
    expect(syncRequests(server)).toEqual([])
  })

  it('stays on the phone while that is offline or asked to wait', async () => {
    await keepRecord(ALERTS, 'a')
    // The record has no next attempt of its own, so the end of this pause becomes its retryAt.
    engineState.serverPauseUntil = Date.now() + 60_000
    expect(await syncRecordNow(ALERTS, 'a')).toMatchObject({
      error: 'The server asked this phone to wait before sending more records.',
      retryAt: new Date(engineState.serverPauseUntil).toISOString(),
    })
    // The pause still holds here. Being offline is tested first, so the state is queued and the
    // message speaks of the connection.
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    expect(await syncRecordNow(ALERTS, 'a')).toMatchObject({
      state: 'queued',
      error:
        'This phone is offline. The record is saved and will be sent when the connection returns.',
    })
    expect(syncRequests(server)).toEqual([])
  })
})

// The first row relies on force being true by default. The other two pass through freeRecord,
// which lifts the parking or turns FAILED back into UNSYNCED before the push.
it.each<[string, fields: () => object, SyncNowOptions]>([
  ['waits after a failure', () => ({ next_sync_attempt_at: inAMinute() }), {}],
  ['is parked and gets another chance', () => ({ needs_attention: true }), { retryParked: true }],
  ['failed under an older release', () => ({ sync_status: 'FAILED' }), {}],
])('sends a record that %s', async (_, fields, options) => {
  acceptAll(server, '/alerts')
  await keepRecord(ALERTS, 'a', fields())
  expect(await syncRecordNow(ALERTS, 'a', options)).toMatchObject({ ok: true })
})

it('joins a push that is under way instead of sending twice', async () => {
  acceptAll(server, '/alerts')
  await keepRecord(ALERTS, 'a')
  const joined: unknown[] = []
  whileSending(async () => {
    // Not awaited, since a joined call ends only after the push it has joined.
    void syncRecordNow(ALERTS, 'a').then(result => joined.push(result))
  })
  await Promise.all([flushAll(), syncRecordNow(ALERTS, 'a'), syncRecordNow(ALERTS, 'a')])
  // Promise.all does not cover the call made during sending, so its result is waited for
  // separately. It reports status 200 because a joined call passes on the outcome of the push it
  // joined.
  await vi.waitFor(() => expect(joined).toMatchObject([{ ok: true, status: 200 }]))
  expect(syncRequests(server)).toHaveLength(1)
})

it('sends a record again that was edited during the push under way', async () => {
  acceptAll(server, '/alerts')
  await keepRecord(ALERTS, 'a')
  let joined: unknown
  whileSending(async () => {
    // The push under way carries version 1. Once it ends, the record is still UNSYNCED, which
    // makes the joined call start a second push with the corrected text.
    await keepRecord(ALERTS, 'a', { record_version: 2, alert_details: 'Corrected' })
    joined = syncRecordNow(ALERTS, 'a')
  })
  await flushAll()
  expect(await joined).toMatchObject({ ok: true })
  expect(sentRequests(server).at(-1)?.body).toMatchObject({ alert_details: 'Corrected' })
})

describe('a line on which every answer takes its time', () => {
  // An hour is far beyond the 60 seconds that secondsFor lets pass, so such an answer always ends
  // in a time-out.
  const SILENCE = { delayMs: 3_600_000 }
  beforeEach(() => holdTime())

  /** For how many seconds the engine waits for the answer about each of these alerts. */
  async function secondsFor(uuids: string[]) {
    const seconds: number[] = []
    for (const uuid of uuids) {
      await keepRecord(ALERTS, uuid)
      let hasEnded = false
      // Sent without isAwaited, so what is measured is the engine's own time-out and not the
      // shorter wait of a person.
      void syncRecordNow(ALERTS, uuid).then(() => (hasEnded = true))
      seconds.push(Math.floor((await pass(60_000, () => hasEnded)) / 1000))
    }
    return seconds
  }

  it('is listened to longer after each time-out, until an answer comes quickly', async () => {
    server.fail('/alerts', SILENCE, 4)
    // The wait doubles from 8 to 16 seconds, but then stops at 30 instead of reaching 32.
    expect(await secondsFor(['a', 'b', 'c', 'd'])).toEqual([8, 16, 30, 30])
    server.fail('/alerts', { delayMs: 3000, status: 500 })
    server.fail('/alerts', SILENCE)
    // An answer after 3 seconds is not quick enough to shorten the wait, so the next silence still
    // lasts 30.
    expect(await secondsFor(['e', 'f'])).toEqual([3, 30])
    server.fail('/alerts', { status: 500 })
    server.fail('/alerts', SILENCE)
    // Even a status 500 counts as a quick answer when it comes at once, and brings the wait back
    // to 8 seconds.
    expect(await secondsFor(['g', 'h'])).toEqual([0, 8])
  })

  it('ends a person’s wait as before, and the late answer still counts', async () => {
    // The engine itself listens for 30 seconds, so the answer after 12 still finds it listening,
    // although the person's wait has ended before 9.
    engineState.listenMs = 30_000
    const body = { success: true, data: { id: 7 } }
    server.fail('/alerts', { delayMs: 12_000, status: 200, body })
    await keepRecord(ALERTS, 'a')
    let result: SyncNowResult | null = null
    void syncRecordNow(ALERTS, 'a', { isAwaited: true }).then(given => (result = given))
    expect(await pass(60_000, () => result !== null)).toBeLessThan(9000)
    const timeout = { state: 'waiting', error: 'timeout', code: 'SYNC_TIMEOUT', status: 0 }
    expect(result).toMatchObject(timeout)

    // The edit comes while version 1 is still on its way.
    await keepRecord(ALERTS, 'a', { record_version: 2 })
    await pass(5000)
    // The late answer settles version 1 only: the id and the synced version are noted, but version
    // 2 keeps the record UNSYNCED.
    expect(await storedRecord(ALERTS, 'a')).toMatchObject({
      id: 7,
      sync_status: 'UNSYNCED',
      last_synced_record_version: 1,
      last_sync_error: null,
    })
    expect(syncRequests(server)).toHaveLength(1)
  })
})

it('a record that breaks the app waits before the next try', async () => {
  await keepRecord(ALERTS, 'a')
  const push = () => Promise.reject(new Error('No such field'))
  vi.spyOn(PUSH_REGISTRY, 'get').mockReturnValue({ push })
  // The code and retryAt show that the rejection was handled as a failed attempt. The catch in
  // syncRecordNow would add only a message.
  expect(await syncRecordNow(ALERTS, 'a')).toMatchObject({
    state: 'waiting',
    error: 'No such field',
    code: 'SYNC_PUSH_EXCEPTION',
    retryAt: expect.any(String),
  })
})

describe('a case', () => {
  const paths = () => sentRequests(server).map(request => request.path)

  it('is opened and sent whole in one go', async () => {
    acceptAll(server, '/secondary-screenings')
    await keepRecord(SECONDARY_SCREENINGS, 'case')
    expect(await syncRecordNow(SECONDARY_SCREENINGS, 'case')).toMatchObject({ ok: true })
    // The second path contains the id that the server gave on opening, so the order is fixed.
    expect(paths()).toEqual(['/secondary-screenings', '/secondary-screenings/7/sync'])
  })

  it('rests when the server asks for it after opening', async () => {
    server.fail('/secondary-screenings/7', { status: 503, headers: { 'Retry-After': '60' } })
    acceptAll(server, '/secondary-screenings')
    await keepRecord(SECONDARY_SCREENINGS, 'case')
    await keepRecord(STORES.SECONDARY_SYMPTOMS, 'row', { secondary_screening_id: 'case' })
    const result = await syncRecordNow(SECONDARY_SCREENINGS, 'case')
    // Opening succeeded, so the record already has its server id although the case as a whole is
    // still waiting.
    expect(result).toMatchObject({ ok: false, state: 'waiting', serverId: 7 })
    expect(paths()).toHaveLength(2)
  })
})

it('sends everything unsent, kind after kind, and tells the progress', async () => {
  acceptAll(server, '/')
  await keepRecord(ALERTS, 'alert')
  await keepRecord(PRIMARY_SCREENINGS, 'a', { sync_status: 'FAILED' })
  await keepRecord(PRIMARY_SCREENINGS, 'b')
  await keepRecord(PRIMARY_SCREENINGS, 'c', { needs_attention: true })
  const progress: number[] = []
  const result = await syncAllNow({
    stores: [],
    // The same result object is handed over each time and goes on growing, so its length is noted
    // at the moment of the call.
    onProgress: ({ results }) => progress.push(results.length),
  })
  // The parked record counts in the total, as 3 synced and 1 parked make 4, but without
  // retryParked it is not sent.
  expect(result).toMatchObject({ total: 4, synced: 3, parked: 1, waiting: 0 })
  // Screenings go before alerts whatever the order of storing. Within a kind, UNSYNCED records are
  // read before FAILED ones, which puts a behind b and c.
  expect(result.results.map(({ record }) => record?.client_uuid)).toEqual(['b', 'c', 'a', 'alert'])
  expect(progress).toEqual([1, 2, 3, 4])
  expect(await storedRecord(PRIMARY_SCREENINGS, 'c')).toMatchObject({ sync_status: 'UNSYNCED' })
})

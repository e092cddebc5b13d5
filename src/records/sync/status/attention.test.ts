/*
 * Stores records with chosen sync marks on a fresh emulated phone, runs the attention and count
 * functions on them, and checks both the answers and what is left in the database. The first tests
 * set the marks by hand; the later ones let a server refusal park a record and then settle, edit,
 * void or retry it. Refusals show after flushAll, and the shared waitingWork value is current
 * after countWaitingWork, so those calls have to come before the figures are compared.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { dbPut } from '../../database/operations'
import { STORES } from '../../database/stores'
import { countWaitingWork, waitingWork } from '../../waitingWork'
import { flushAll } from '../flush/flush'
import { syncAllNow } from '../sendNow/sendAllNow'
import { syncPrimaryNow } from '../sendNow/sendNow'
import type { SyncStore } from '../syncFields'
import { acceptAll, keepRecord, sentRequests, startPhone, storedRecord } from '../testing'
import {
  clearNeedsAttention,
  listNeedsAttention,
  resetStaleRecords,
  settleRecord,
} from './attention'
import { getPendingCounts } from './pendingCounts'

const { ALERT_FOLLOWUPS, ALERTS, NOTIFICATIONS, PRIMARY_SCREENINGS, SECONDARY_SCREENINGS } = STORES

let server: AppServer
// debugLine prints through console.debug, so that level is silenced too. startPhone clears
// localStorage and puts a new IndexedDB in place, so no test sees the records of the one before.
beforeEach(() => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  server = startPhone()
})

/**
 * These marks let a test tell clearing from resetting: both lift needs_attention, but clearing
 * keeps last_sync_error and resetting empties it.
 */
const parkedAt = (attention_at: string | null) => ({
  needs_attention: true,
  attention_code: 'SYNC_REJECTED_TERMINAL',
  attention_at,
  last_sync_error: 'Bad temperature',
  _4xx_streak: 2,
})

it('lists parked records, the latest first, and lets a person clear one', async () => {
  await keepRecord(PRIMARY_SCREENINGS, 'old', parkedAt(null))
  await keepRecord(PRIMARY_SCREENINGS, 'first', parkedAt('2026-03-01T08:00:00.000Z'))
  await keepRecord(STORES.SELF_SCREEN_ROUTES, 'second', parkedAt('2026-03-02T08:00:00.000Z'))
  await keepRecord(ALERTS, 'fine')
  const parked = await listNeedsAttention()
  // The ISO texts are compared downwards and a null time is read as an empty text, so 2 March
  // comes before 1 March and 'old' comes last.
  expect(parked.map(({ client_uuid, _storeKey }) => [client_uuid, _storeKey])).toEqual([
    ['second', 'self_screen_routes'],
    ['first', 'primary_screenings'],
    ['old', 'primary_screenings'],
  ])

  expect(await clearNeedsAttention(PRIMARY_SCREENINGS, 'first')).toBe(true)
  expect(await storedRecord(PRIMARY_SCREENINGS, 'first')).toMatchObject({
    needs_attention: false,
    _4xx_streak: 0,
    last_sync_error: 'Bad temperature',
  })
  expect(await clearNeedsAttention(PRIMARY_SCREENINGS, 'gone')).toBe(false)
})

it('resets every record in trouble but scanned passes', async () => {
  // SYNCED and yet in trouble: a next attempt time alone makes a record stale, whatever its
  // status.
  const waiting = { sync_status: 'SYNCED', next_sync_attempt_at: '2026-03-01T08:00:00.000Z' }
  await keepRecord(PRIMARY_SCREENINGS, 'parked', parkedAt('2026-03-01T08:00:00.000Z'))
  await keepRecord(ALERTS, 'waiting', waiting)
  await keepRecord(ALERTS, 'fine')
  await keepRecord(STORES.SELF_SCREEN_ROUTES, 'pass', parkedAt(null))
  // Two of four: 'parked' for its marks and 'waiting' for its attempt time. 'fine' has no mark,
  // and the pass lies in a store that the reset leaves out.
  expect(await resetStaleRecords()).toBe(2)
  expect(await storedRecord(PRIMARY_SCREENINGS, 'parked')).toMatchObject({
    needs_attention: false,
    last_sync_error: null,
  })
  expect(await storedRecord(STORES.SELF_SCREEN_ROUTES, 'pass')).toMatchObject(parkedAt(null))
})

it('counts what is sent, unsent and in trouble', async () => {
  const synced = { sync_status: 'SYNCED', record_version: 2 }
  await keepRecord(PRIMARY_SCREENINGS, 'a', {
    ...parkedAt(null),
    created_at: '2026-03-01 08:00:00',
  })
  // An hour older than 'a', although stored after it: the oldest time is found by comparing the
  // texts.
  await keepRecord(PRIMARY_SCREENINGS, 'b', { created_at: '2026-03-01 07:00:00' })
  await keepRecord(PRIMARY_SCREENINGS, 'c', synced)
  // Version 2 on the phone, version 1 accepted by the server: despite its SYNCED status the record
  // counts as pending.
  await keepRecord(NOTIFICATIONS, 'behind', { ...synced, last_synced_record_version: 1 })
  // An id other than the client_uuid means that the server has opened the case. No version was
  // accepted yet, so it counts as pending and for the second phase.
  await keepRecord(SECONDARY_SCREENINGS, 'opened', { id: 7 })
  const [screenings, referrals, cases, ...others] = await getPendingCounts()
  // 'a' and 'b' are pending and 'c' is synced. 'a' alone raises withError, stuck4xx and
  // needsAttention, since one record may count in several figures.
  expect(screenings).toEqual({
    key: 'primary_screenings',
    label: 'Primary screenings',
    pending: 2,
    synced: 1,
    withError: 1,
    phase2Pending: 0,
    stuck4xx: 1,
    needsAttention: 1,
    oldestPendingAt: '2026-03-01 07:00:00',
  })
  expect(referrals).toMatchObject({ pending: 1, synced: 0 })
  expect(cases).toMatchObject({ pending: 1, phase2Pending: 1 })
  expect(others.map(({ label }) => label)).toEqual(['Alerts', 'Alert follow-ups', 'Scanned passes'])
})

describe('a refused screening that was referred', () => {
  // Answers the total of waiting work, then pending and parked for screenings and for referrals,
  // which are the first two rows.
  const figures = async () => {
    await countWaitingWork()
    const counts = (await getPendingCounts()).map(({ pending, needsAttention }) => [
      pending,
      needsAttention,
    ])
    return [waitingWork.value?.total, ...counts.slice(0, 2)]
  }
  const NOTHING = [0, [0, 0], [0, 0]]

  async function refuse(fields: object = {}) {
    const referred = { symptoms_present: 1, referral_created: 1, gender: null, ...fields }
    const screening = await keepRecord(PRIMARY_SCREENINGS, 'screening', referred)
    await keepRecord(NOTIFICATIONS, 'referral', { primary_screening_id: 'screening' })
    await flushAll()
    return screening
  }

  it('ends with its referral when a person has settled it, and begins anew with an edit', async () => {
    const screening = await refuse()
    // Two records wait, but one needs a person: the screening is parked, and its referral is
    // merely held up behind it.
    expect(await figures()).toEqual([2, [1, 1], [1, 0]])
    const seen = await storedRecord(PRIMARY_SCREENINGS, 'screening')
    // The person saw version 7 and the phone holds another, so nothing is written: an edit made
    // meanwhile must not be ended unseen.
    expect(await settleRecord(PRIMARY_SCREENINGS, { ...seen, record_version: 7 })).toBe(false)
    expect(await settleRecord(PRIMARY_SCREENINGS, seen)).toBe(true)

    const requests = sentRequests(server).length
    await resetStaleRecords()
    await flushAll()
    await syncAllNow({ retryParked: true })
    // Neither a reset, a flush nor a retry of parked records may send what is settled, so the
    // number of changing requests stays the same.
    expect(sentRequests(server)).toHaveLength(requests)
    expect(await figures()).toEqual(NOTHING)
    expect(await listNeedsAttention()).toEqual([])

    const settled = await storedRecord(PRIMARY_SCREENINGS, 'screening')
    // settled_version still names the version before, so raising record_version is enough to end
    // the settlement. needs_attention is copied along, which is why the next flush leaves the
    // record parked until a retry is asked for.
    await dbPut(PRIMARY_SCREENINGS, { ...settled, gender: 'MALE', record_version: 2 })
    await flushAll()
    expect(await figures()).toEqual([2, [1, 1], [1, 0]])
    expect(await syncPrimaryNow(screening.client_uuid, { retryParked: true })).toMatchObject({
      ok: true,
    })
    expect(await figures()).toEqual(NOTHING)
  })

  it('ends with its void, before or after the refusal', async () => {
    await refuse({ record_status: 'VOIDED', void_reason: 'Test or training record' })
    await flushAll()
    expect(await figures()).toEqual(NOTHING)
    // The marks stay as they were: isSettled derives the ending from the void, the parking and the
    // lack of a server id, without a field written for it.
    expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
      needs_attention: true,
      sync_status: 'UNSYNCED',
    })
  })
})

describe('what belongs to a record that is settled before the server had it', () => {
  const INVALID = { status: 422, body: { message: 'The gender field is invalid.' } }
  const parked = async () => (await listNeedsAttention()).map(record => record._storeKey).sort()
  const settle = async (store: SyncStore, uuid: string) =>
    settleRecord(store, await storedRecord(store, uuid))

  async function refuse(path: string) {
    server.fail(path, INVALID, Number.POSITIVE_INFINITY)
    const referred = { symptoms_present: 1, referral_created: 1, gender: 'MALE' }
    await keepRecord(PRIMARY_SCREENINGS, 'screening', referred)
    await keepRecord(NOTIFICATIONS, 'referral', { primary_screening_id: 'screening' })
    await keepRecord(SECONDARY_SCREENINGS, 'case')
    await keepRecord(ALERTS, 'alert', { secondary_screening_id: 'case' })
    await keepRecord(ALERT_FOLLOWUPS, 'followup', { alert_client_uuid: 'alert' })
    await flushAll()
    // Just the refused record is parked so far; those that depend on it still wait.
    expect(await parked()).toHaveLength(1)
  }

  it.each([
    [PRIMARY_SCREENINGS, 'screening', '/primary-screenings', 3],
    [SECONDARY_SCREENINGS, 'case', '/secondary-screenings', 2],
  ] as const)('needs attention: of %s', async (store, uuid, path, count) => {
    await refuse(path)
    await settle(store, uuid)
    await flushAll()
    // The flush parks what the settled record leaves stranded: case, alert and follow-up below a
    // screening (3), alert and follow-up below a case (2). The store names are in alphabetical
    // order, so slice drops the case in the second row.
    expect(await parked()).toEqual([ALERT_FOLLOWUPS, ALERTS, SECONDARY_SCREENINGS].slice(0, count))
    await countWaitingWork()
    expect(waitingWork.value?.total).toBe(count)

    // A retry of the last sends all that must go before it, settled or not.
    await settle(ALERTS, 'alert')
    server.recover()
    acceptAll(server, '/alerts')
    // Clearing climbs from the follow-up to its alert, then to the case, and in the first row on
    // to the screening, so one call frees the whole chain.
    await clearNeedsAttention(ALERT_FOLLOWUPS, 'followup')
    await flushAll()
    expect(await parked()).toEqual([])
    await countWaitingWork()
    expect(waitingWork.value).toMatchObject({ total: 0, settled: 0 })
  })
})

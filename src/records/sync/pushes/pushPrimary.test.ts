/*
 * Checks how primary screenings and their referrals reach the server, with the refusals, lost
 * answers and voids on the way. Each test stores records on a fresh phone, may set a fault with
 * server.fail, and then runs a whole flush or sends one screening. It compares three things
 * afterwards: the server's rows, the log of requests and the record left on the phone. A fault is
 * used up by one request unless a number of times is given.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { rowsOf } from '../../../../app-server/state'
import { readSession } from '../../access/session'
import { dbPut } from '../../database/operations'
import { STORES } from '../../database/stores'
import { asListCopy } from '../../serverCase'
import { valueAt } from '../attempt/serverCalls'
import { flushAll } from '../flush/flush'
import { syncPrimaryNow } from '../sendNow/sendNow'
import { keepRecord, startPhone, storedRecord, syncRequests } from '../testing'

const { NOTIFICATIONS, PRIMARY_SCREENINGS } = STORES

let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
})

/**
 * The fixed ids tie the two helpers together: the referral points to 'screening' unless a test
 * says otherwise.
 */
const keepScreening = (fields: object = {}) =>
  keepRecord(PRIMARY_SCREENINGS, 'screening', { gender: 'FEMALE', ...fields })
const keepReferral = (fields: object = {}) =>
  keepRecord(NOTIFICATIONS, 'referral', { primary_screening_id: 'screening', ...fields })

it('gives a referral the id of the one that the server made of its screening', async () => {
  await keepScreening({ symptoms_present: 1, referral_created: 1 })
  await keepReferral()
  await flushAll()
  const [made] = rowsOf(server.state, 'notifications')
  expect(await storedRecord(NOTIFICATIONS, 'referral')).toMatchObject({
    sync_status: 'SYNCED',
    id: made?.id,
    server_id: made?.id,
  })
  // One request for two records: the server makes the referral from the screening, and the phone
  // only takes over its id.
  expect(syncRequests(server)).toHaveLength(1)
})

it('names another sender as the capturer only when the server has refused the author', async () => {
  await keepScreening({ created_by_user_id: 3 })
  // The author is 3 and the sender is 5. retryParked lets the third attempt go out after the
  // second has parked the screening.
  const another = { fallbackUserId: 5, actingUserId: 5, retryParked: true }
  // A server that is down has not refused the author, so the next attempt must still name 3. Only
  // the 403 after it lets the third name 5.
  server.fail('/primary-screenings', { status: 503 })
  await syncPrimaryNow('screening', another)
  server.fail('/primary-screenings', { status: 403, body: { message: 'Account is inactive.' } })
  expect(await syncPrimaryNow('screening', another)).toMatchObject({ state: 'parked' })
  expect(await syncPrimaryNow('screening', another)).toMatchObject({ ok: true })
  const named = syncRequests(server).map(({ body }) => valueAt(body, 'captured_by_user_id'))
  expect(named).toEqual([3, 3, 5])
})

describe('a voided screening', () => {
  const VOID = { record_status: 'VOIDED', void_reason: 'Test or training record' }
  const SEND = 'POST /primary-screenings'
  const requests = () => syncRequests(server).map(({ method, path }) => `${method} ${path}`)
  // A function, so that each call reads the server's row as it is at that moment.
  const onServer = () => rowsOf(server.state, 'primary_screenings')[0]

  it('is void on the server too, and so is its referral closed', async () => {
    await keepScreening({ ...VOID, symptoms_present: 1, referral_created: 1 })
    await keepReferral({ status: 'CLOSED' })
    await flushAll()
    // The void is put down to the user who is signed in.
    expect(onServer()).toMatchObject({ ...VOID, voided_by_user_id: readSession()?.id })
    expect(rowsOf(server.state, 'notifications')).toMatchObject([{ status: 'CLOSED' }])
    expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
      sync_status: 'SYNCED',
      id: onServer()?.id,
    })
  })

  // Three ways for the void to go unconfirmed. After a lost answer the server may have it already,
  // so sending it twice must do no harm; the sign-in page shows that status 200 alone is no proof.
  it.each([
    ['a lost answer', { loseAnswer: true }, { state: 'waiting' }],
    ['a refusal', { status: 422, body: { message: 'Not today' } }, { state: 'parked' }],
    ['a sign-in page', { status: 200, body: '<html>Sign in</html>' }, { state: 'waiting' }],
  ])(
    'counts as sent only with its void: after %s that alone is sent again',
    async (_, fault, told) => {
      await keepScreening(VOID)
      server.fail('/primary-records', fault)
      expect(await syncPrimaryNow('screening')).toMatchObject({ ok: false, ...told })
      // The screening itself has arrived, so its id is kept although the record stays unsent. That
      // id is what lets the next attempt send the void alone.
      const id = onServer()?.id
      expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
        sync_status: 'UNSYNCED',
        id,
      })
      expect(await syncPrimaryNow('screening', { retryParked: true })).toMatchObject({ ok: true })
      const voiding = `PATCH /primary-records/${id}/void`
      // One send of the screening and two of the void: a second SEND here would mean that the id
      // was not used.
      expect(requests()).toEqual([SEND, voiding, voiding])
      expect(onServer()).toMatchObject(VOID)
    },
  )

  it('of another phone is voided without sending back a list’s copy', async () => {
    await keepScreening()
    await flushAll()
    // The later spreads win: the list's copy lies over the server's row, and the void over both.
    // The gender checked at the end shows that nothing of that copy went back.
    const held = { ...onServer(), ...asListCopy({}), ...VOID }
    await keepScreening({ ...held, sync_status: 'UNSYNCED', record_version: 2 })
    await keepReferral({ id: 9, status: 'CLOSED' })
    // Empties the log, so that only the requests of the second flush are compared.
    server.requests.length = 0
    await flushAll()
    expect(requests()).toEqual([`PATCH /primary-records/${held.id}/void`])
    expect(onServer()).toMatchObject({ ...VOID, gender: 'FEMALE' })
    // The closed referral counts as sent without a request of its own, since the void was the only
    // one.
    expect(await storedRecord(NOTIFICATIONS, 'referral')).toMatchObject({
      sync_status: 'SYNCED',
      id: 9,
    })
  })
})

it('parks a screening without a time or a port of entry', async () => {
  await keepScreening({ poe_code: null })
  expect(await syncPrimaryNow('screening')).toMatchObject({
    state: 'parked',
    code: 'SYNC_PREFLIGHT',
    error:
      'This screening is missing its time or its port of entry, so the server cannot accept it.',
  })
  // The check comes before any request, so the server must have seen nothing.
  expect(syncRequests(server)).toEqual([])
})

describe('a screening that the server has already', () => {
  it('takes the id from the refusal', async () => {
    await keepScreening()
    // The server stores the screening but the phone never hears of it, so the second attempt meets
    // a refusal that carries the id.
    server.fail('/primary-screenings', { loseAnswer: true })
    await syncPrimaryNow('screening')
    const [received] = rowsOf(server.state, 'primary_screenings')
    expect(await syncPrimaryNow('screening')).toMatchObject({
      ok: true,
      duplicate: true,
      serverId: received?.id,
    })
  })

  it('counts as sent when three refusals bring no id, and its referral waits', async () => {
    const silent = { status: 409, body: {} }
    // Every send is refused, not just the first, and the empty body gives neither an id nor a
    // reason.
    server.fail('/primary-screenings', silent, Number.POSITIVE_INFINITY)
    await keepScreening({ referral_created: 1 })
    await keepReferral()
    await flushAll()
    // The first refusal is counted but sets no waiting time, so the very next flush may send
    // again.
    expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
      sync_status: 'UNSYNCED',
      _dup_409_count: 1,
      next_sync_attempt_at: null,
    })
    // Flushes 2 and 3 bring the second and third refusals. From then on the screening counts as
    // sent, so flushes 4 to 10 add no request and the total stays at 3.
    for (let flush = 2; flush <= 10; flush += 1) await flushAll()
    expect(syncRequests(server)).toHaveLength(3)
    expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
      sync_status: 'SYNCED',
      id: null,
      _dup_409_count: 0,
    })
    const waiting = await storedRecord(NOTIFICATIONS, 'referral')
    expect(waiting).toMatchObject({
      sync_status: 'UNSYNCED',
      last_sync_error: 'awaiting server reconciliation by client_uuid',
    })
    // One more flush must leave the waiting referral wholly untouched, which is why the entire
    // record is compared and not a few fields.
    await flushAll()
    expect(await storedRecord(NOTIFICATIONS, 'referral')).toEqual(waiting)
  })

  it('is parked when it was sent to the server of the other environment', async () => {
    // The same status as a duplicate, but the code in the body sets it apart: it parks at once
    // instead of being counted towards three.
    const body = { message: 'Wrong server', code: 'ENV_MISMATCH' }
    server.fail('/primary-screenings', { status: 409, body })
    await keepScreening()
    expect(await syncPrimaryNow('screening')).toMatchObject({ state: 'parked' })
  })
})

describe('the screening of an unsent referral', () => {
  // Marked as sent, yet its version 2 is ahead of the 1 that was last sent, and the server has no
  // such row.
  const leftBehind = { sync_status: 'SYNCED', record_version: 2, last_synced_record_version: 1 }

  it('is queued again when the server lacks it', async () => {
    await keepScreening(leftBehind)
    await keepReferral()
    // Two flushes leave room for queueing the screening and then sending it. The version expected
    // below is the stored 2 raised by one.
    await flushAll()
    await flushAll()
    expect(rowsOf(server.state, 'primary_screenings')).toMatchObject([{ record_version: 3 }])
  })

  it('keeps an edit that is saved at that moment', async () => {
    const screening = await keepScreening(leftBehind)
    await keepReferral()
    // The edit has version 3, the same that queueing again would give (2 + 1), so the name and not
    // the version shows which write has survived.
    const edited = { ...screening, record_version: 3, traveler_full_name: 'Grace Phiri' }
    // The flush is started first and the edit is saved while it runs, so the two compete for the
    // same record.
    await Promise.all([flushAll(), dbPut(PRIMARY_SCREENINGS, edited)])
    expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
      traveler_full_name: 'Grace Phiri',
    })
  })
})

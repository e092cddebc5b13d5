import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { rowsOf } from '../../../../app-server/state'
import { dbPut } from '../../database/operations'
import { STORES } from '../../database/stores'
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
  expect(syncRequests(server)).toHaveLength(1)
})

it('names the officer who sends a screening as its capturer', async () => {
  await keepScreening({ created_by_user_id: 3 })
  await syncPrimaryNow('screening', { fallbackUserId: 4, actingUserId: 5 })
  expect(rowsOf(server.state, 'primary_screenings')).toMatchObject([{ captured_by_user_id: 5 }])
})

it('parks a screening without a time or a port of entry', async () => {
  await keepScreening({ poe_code: null })
  expect(await syncPrimaryNow('screening')).toMatchObject({
    state: 'parked',
    code: 'SYNC_PREFLIGHT',
    error:
      'This screening is missing its time or its port of entry, so the server cannot accept it.',
  })
  expect(syncRequests(server)).toEqual([])
})

describe('a screening that the server has already', () => {
  it('takes the id from the refusal', async () => {
    await keepScreening()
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
    server.fail('/primary-screenings', silent, Number.POSITIVE_INFINITY)
    await keepScreening({ referral_created: 1 })
    await keepReferral()
    await flushAll()
    expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
      sync_status: 'UNSYNCED',
      _dup_409_count: 1,
      next_sync_attempt_at: null,
    })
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
    await flushAll()
    expect(await storedRecord(NOTIFICATIONS, 'referral')).toEqual(waiting)
  })

  it('is parked when it was sent to the server of the other environment', async () => {
    const body = { message: 'Wrong server', code: 'ENV_MISMATCH' }
    server.fail('/primary-screenings', { status: 409, body })
    await keepScreening()
    expect(await syncPrimaryNow('screening')).toMatchObject({ state: 'parked' })
  })
})

describe('the screening of an unsent referral', () => {
  const leftBehind = { sync_status: 'SYNCED', record_version: 2, last_synced_record_version: 1 }

  it('is queued again when the server lacks it', async () => {
    await keepScreening(leftBehind)
    await keepReferral()
    await flushAll()
    await flushAll()
    expect(rowsOf(server.state, 'primary_screenings')).toMatchObject([{ record_version: 3 }])
  })

  it('keeps an edit that is saved at that moment', async () => {
    const screening = await keepScreening(leftBehind)
    await keepReferral()
    const edited = { ...screening, record_version: 3, traveler_full_name: 'Grace Phiri' }
    await Promise.all([flushAll(), dbPut(PRIMARY_SCREENINGS, edited)])
    expect(await storedRecord(PRIMARY_SCREENINGS, 'screening')).toMatchObject({
      traveler_full_name: 'Grace Phiri',
    })
  })
})

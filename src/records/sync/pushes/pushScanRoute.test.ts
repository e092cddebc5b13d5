/*
 * Takes scanned passes through queueing, sending and the server's answer, and checks the record
 * that the phone is left with. beforeEach starts the phone and its server anew and silences the
 * console. The first two tests stay offline and look at the queue alone; the others send one
 * record by its client_uuid with syncRecordNow and then read it back from the store.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../../app-server/appServer'
import { issuePass } from '../../../../app-server/rows/passes'
import { rowsOf } from '../../../../app-server/state'
import { dbGetAll } from '../../database/operations'
import { STORES } from '../../database/stores'
import { syncRecordNow } from '../sendNow/sendNow'
import { startPhone, storedRecord } from '../testing'
import { queueSelfScreenRoute } from './queueScanRoute'

const { SELF_SCREEN_ROUTES } = STORES

let server: AppServer

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  server = startPhone()
})

describe('a scanned pass', () => {
  // The spaces are deliberate: newScanRoute trims both fields, and the tests expect the trimmed
  // values.
  const scan = { public_ref: ' QVABCDEFGHJKMN ', token: ' QVABCDEFGHJKMN.0123456789abcdef ' }

  it('is queued once, however often it is scanned, unless nothing proves it', async () => {
    // Offline, the first record stays unsynced, and isSameScan matches only such a record.
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    const first = await queueSelfScreenRoute(scan)
    expect(await queueSelfScreenRoute(scan)).toEqual(first)
    // The scan names no port of entry, so this one comes from the session.
    expect(first).toMatchObject({ public_ref: 'QVABCDEFGHJKMN', poe_code: 'Northgate Land Post' })
    await queueSelfScreenRoute({ ...scan, token: 'another' })
    await queueSelfScreenRoute({ public_ref: scan.public_ref })
    await queueSelfScreenRoute({ public_ref: scan.public_ref })
    // One record for the repeated scan, one for the other token, and two for the scans without a
    // token, which never match each other: 1 + 1 + 2 = 4.
    expect(await dbGetAll(SELF_SCREEN_ROUTES)).toHaveLength(4)
  })

  it('takes a temperature that was measured after the first scan', async () => {
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    const { client_uuid } = await queueSelfScreenRoute(scan)
    const reading = { observed_temperature_value: 102.6, observed_temperature_unit: 'F' } as const
    await queueSelfScreenRoute({ ...scan, ...reading })
    // A later scan without a reading must not wipe the 102.6 F already stored.
    await queueSelfScreenRoute(scan)
    expect(await dbGetAll(SELF_SCREEN_ROUTES)).toMatchObject([{ client_uuid, ...reading }])
  })

  it('keeps what the server made of it, and not its token', async () => {
    issuePass(server.state, { token: scan.token.trim(), poe_code: 'Northgate Land Post' })
    const { client_uuid } = await queueSelfScreenRoute(scan)
    await syncRecordNow(SELF_SCREEN_ROUTES, client_uuid)
    const [screening] = rowsOf(server.state, 'primary_screenings')
    expect(await storedRecord(SELF_SCREEN_ROUTES, client_uuid)).toMatchObject({
      sync_status: 'SYNCED',
      id: screening?.id,
      token: null,
      result: { next_action: 'CLEARED' },
    })
  })

  it.each([
    [404, 'SYNC_REJECTED_4XX'],
    [409, 'SYNC_CONFLICT_409'],
  ])('is parked when the server answers %i', async (status, attention_code) => {
    server.fail('/self-screenings', { status, body: { message: 'Used before' } })
    const { client_uuid } = await queueSelfScreenRoute(scan)
    await syncRecordNow(SELF_SCREEN_ROUTES, client_uuid)
    const parked = await storedRecord(SELF_SCREEN_ROUTES, client_uuid)
    expect(parked).toMatchObject({
      needs_attention: true,
      attention_code,
      last_sync_error: 'Used before',
    })
    // A refused pass keeps its token; only a successful send clears it.
    expect(parked).toHaveProperty('token', scan.token.trim())
  })
})

import { beforeEach, expect, it, vi } from 'vitest'
import { STORES } from '../../database/stores'
import { keepRecord, startPhone, storedRecord } from '../testing'
import { clearNeedsAttention, listNeedsAttention, resetStaleRecords } from './attention'
import { getPendingCounts } from './pendingCounts'

const { ALERTS, NOTIFICATIONS, PRIMARY_SCREENINGS, SECONDARY_SCREENINGS } = STORES

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  startPhone()
})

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
  const waiting = { sync_status: 'SYNCED', next_sync_attempt_at: '2026-03-01T08:00:00.000Z' }
  await keepRecord(PRIMARY_SCREENINGS, 'parked', parkedAt('2026-03-01T08:00:00.000Z'))
  await keepRecord(ALERTS, 'waiting', waiting)
  await keepRecord(ALERTS, 'fine')
  await keepRecord(STORES.SELF_SCREEN_ROUTES, 'pass', parkedAt(null))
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
  await keepRecord(PRIMARY_SCREENINGS, 'b', { created_at: '2026-03-01 07:00:00' })
  await keepRecord(PRIMARY_SCREENINGS, 'c', synced)
  await keepRecord(NOTIFICATIONS, 'behind', { ...synced, last_synced_record_version: 1 })
  await keepRecord(SECONDARY_SCREENINGS, 'opened', { id: 7 })
  const [screenings, referrals, cases, ...others] = await getPendingCounts()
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

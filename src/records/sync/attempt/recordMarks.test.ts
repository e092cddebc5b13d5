/*
 * Checks what the marks of a sending attempt leave on a stored record: when an attempt may begin,
 * how long a failure delays the next one, and what a success clears. Each mark goes through
 * `guardedPatch`, whose refusals are tested directly at the end. Results are read back from the
 * store, since the marks return little of what they wrote.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { dbPut } from '../../database/operations'
import { STORES } from '../../database/stores'
import { recentSyncEvents } from '../syncEvents'
import { keepRecord, startPhone, storedRecord } from '../testing'
import { guardedPatch } from './guardedPatch'
import { type FailureOptions, markAttempting, markFailed, markSynced } from './recordMarks'

const STORE = STORES.PRIMARY_SCREENINGS

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  startPhone()
})

it('does not begin an attempt with a copy that has been edited since', async () => {
  const record = await keepRecord(STORE, 'a')
  // The stored version 2 is now above that of the copy in hand, so the patch is refused before it
  // counts an attempt.
  await dbPut(STORE, { ...record, record_version: 2 })
  expect(await markAttempting(STORE, record)).toBe(null)
  expect(await storedRecord(STORE, 'a')).toMatchObject({ sync_attempt_count: 0 })
  expect(recentSyncEvents().at(-1)).toMatchObject({
    event: 'mark-attempting-aborted',
    payload: { store: STORE, client_uuid: 'a', reason: 'concurrent-edit' },
  })
})

// Without a wait from the server the delay is spread a quarter either way, around 1 s or 180 s. A
// requested wait replaces the long floor and is never cut short: 10 s may only grow.
it.each<[string, FailureOptions, min: number, max: number]>([
  ['an error of the server', {}, 0.75, 1.25],
  ['a client error', { is4xx: true }, 135, 225],
  ['a client error with a wait', { is4xx: true, retryAfterMs: 10_000 }, 10, 12.5],
])('after %s the record waits from %f to %f s', async (_, options, min, max) => {
  // Only the date stands still, so the wait can be measured exactly while real timers keep
  // running.
  vi.useFakeTimers({ toFake: ['Date'] })
  const sent = await markAttempting(STORE, await keepRecord(STORE, 'a'))
  if (sent) await markFailed(STORE, sent, 'No', { ...options, attempted: true })
  const { next_sync_attempt_at } = await storedRecord(STORE, 'a')
  const seconds = (Date.parse(String(next_sync_attempt_at)) - Date.now()) / 1000
  vi.useRealTimers()
  expect(seconds).toBeGreaterThanOrEqual(min)
  expect(seconds).toBeLessThanOrEqual(max)
})

it('forgets the failures of a record that the server took', async () => {
  const record = await keepRecord(STORE, 'a')
  await markFailed(STORE, record, 'x'.repeat(600), { is4xx: true, attempted: true })
  // The message of 600 characters is cut to 500 before it is stored.
  expect((await storedRecord(STORE, 'a')).last_sync_error).toHaveLength(500)
  await markSynced(STORE, record, { id: 7, server_id: 7 })
  const synced = await storedRecord(STORE, 'a')
  expect(synced).toMatchObject({
    id: 7,
    sync_status: 'SYNCED',
    last_sync_error: null,
    _4xx_streak: 0,
    next_sync_attempt_at: null,
  })
  expect(synced).not.toHaveProperty('sync_retryable')
})

// The expected version is null, so no case can end as a concurrent edit. For `gone` the patcher is
// not even called.
it.each([
  ['no-record', 'gone', () => ({ client_uuid: 'gone' })],
  ['patcher-key-changed', 'a', () => ({ client_uuid: 'b' })],
  [
    'patcher-throw',
    'a',
    () => {
      throw new Error('No such field')
    },
  ],
])('a patch that ends in "%s" changes nothing', async (aborted, key, patcher) => {
  await keepRecord(STORE, 'a')
  const before = await storedRecord(STORE, 'a')
  expect(await guardedPatch(STORE, key, null, patcher)).toMatchObject({ ok: false, aborted })
  expect(await storedRecord(STORE, 'a')).toEqual(before)
})

// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { SyncRecord } from '../syncFields'
import { type BackoffOptions, computeBackoffMs, isWaitingForRetry, parseRetryAfter } from './waits'

/**
 * Every date in the tables below is measured from this instant, so 08:00:30 GMT reads as 30
 * seconds ahead.
 */
const NOW = Date.parse('2026-03-01T08:00:00.000Z')
const fromNow = (seconds: number) => new Date(NOW + seconds * 1000).toISOString()

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
})
afterEach(() => {
  vi.useRealTimers()
})

describe('the wait after a failed attempt', () => {
  // Without a floor or a server's wish, the base doubles per attempt and chance scales it by 0.75
  // to 1.25. Three attempts give 4000 ms, and chance 0 makes that 3000. Seven give 64,000, cut to
  // 60,000 before chance makes it 45,000. A server's wait is only ever lengthened: 900,000 is cut
  // to 600,000, and chance 1 makes it 750,000.
  it.each<[attempts: number, r: number, BackoffOptions, ms: number]>([
    [0, 0.5, {}, 1000],
    [3, 0, {}, 3000],
    [7, 0, {}, 45_000],
    [8, 1, {}, 60_000],
    [100, 0.5, {}, 60_000],
    [1, 0, { floorMs: 180_000 }, 135_000],
    [1, 1, { floorMs: 180_000 }, 225_000],
    [1, 0, { retryAfterMs: 120_000 }, 120_000],
    [1, 1, { retryAfterMs: 900_000 }, 750_000],
    [1, 0.5, { retryAfterMs: 0 }, 1000],
    [1, Number.NaN, {}, 750],
  ])('after %i attempts with chance %f and %o is %i ms', (attempts, r, options, ms) => {
    expect(computeBackoffMs(attempts, { ...options, rand: () => r })).toBe(ms)
  })
})

// A date without a zone counts as GMT, and one in the past gives 0, not a negative wait. Text
// without a month name or a numeric date is refused, so the platform's parser gets no chance to
// find a date in "maybe 5".
it.each([
  ['120', 120_000],
  [1.5, 1500],
  [' ', null],
  [null, null],
  ['Sun, 01 Mar 2026 08:00:30 GMT', 30_000],
  ['Sun, 01 Mar 2026 07:00:00 GMT', 0],
  ['Sun Mar  1 08:00:30 2026', 30_000],
  ['Sunday, 01-Mar-26 08:00:30 GMT', 30_000],
  ['Sun, 01 Mar 2026 10:00:30 +0200', 30_000],
  ['1 Mar 2026 08:00:30 UTC', 30_000],
  ['2026-03-01T08:00:30Z', 30_000],
  ['maybe 5', null],
  ['soon', null],
  ['-5', null],
])('reads the Retry-After value %o as %o ms', (value, ms) => {
  expect(parseRetryAfter(value)).toBe(ms)
})

describe('a record that failed', () => {
  // The longest believable wait is 751 seconds, which is why 700 holds the record and 800 does
  // not. With two attempts the delay is 4 seconds, so 3 seconds after the last one the record
  // still waits.
  it.each<[string, Partial<SyncRecord>, waits: boolean, waitsWhenForced: boolean]>([
    ['waits for its time', { next_sync_attempt_at: fromNow(700) }, true, false],
    [
      'waits as the server asked, even when a person wants it sent',
      { next_sync_attempt_at: fromNow(60), sync_wait_reason: 'retry-after' },
      true,
      true,
    ],
    [
      'ignores a time that only a wrong clock can have set',
      { next_sync_attempt_at: fromNow(800), sync_wait_reason: 'retry-after' },
      false,
      false,
    ],
    ['is due once its time has passed', { next_sync_attempt_at: fromNow(-1) }, false, false],
    [
      'waits by its attempts when it has no time',
      { last_sync_attempt_at: fromNow(-3), sync_attempt_count: 2 },
      true,
      false,
    ],
    [
      'waits longer after a client error',
      { last_sync_attempt_at: fromNow(-170), sync_attempt_count: 1, _4xx_streak: 1 },
      true,
      false,
    ],
    ['ignores an attempt in the future', { last_sync_attempt_at: fromNow(86_400) }, false, false],
  ])('%s', (_, fields, waits, waitsWhenForced) => {
    const record = { client_uuid: 'a', ...fields }
    expect(isWaitingForRetry(record)).toBe(waits)
    expect(isWaitingForRetry(record, { force: true })).toBe(waitsWhenForced)
  })
})

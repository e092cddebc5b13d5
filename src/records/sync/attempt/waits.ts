import { serverNowMs } from '../../time/clock'
import { parseDate } from '../../time/timestamps'
import type { SyncRecord } from '../syncFields'

export const BACKOFF = {
  BASE_MS: 1000,
  CAP_MS: 60_000,
  JITTER: 0.25,
  /** The longest wait that the server can ask for. */
  RETRY_AFTER_CAP_MS: 600_000,
} as const

/** The shortest wait after a client error: asking again soon will not change the answer. */
export const CLIENT_ERROR_FLOOR_MS = 180_000
/** Client errors in a row from which a record counts as stuck. */
export const CLIENT_ERROR_STREAK_MIN = 1

/** The wait by attempts made, for records that carry no time of their next attempt. */
const ATTEMPT_DELAYS_MS = [1000, 2000, 4000, 8000, 16_000, 32_000, 60_000]
/** No wait that the engine sets reaches further ahead; one that does comes from a wrong clock. */
export const LONGEST_WAIT_MS = BACKOFF.RETRY_AFTER_CAP_MS * (1 + BACKOFF.JITTER) + 1000
const CLOCK_TOLERANCE_MS = 1000

export interface BackoffOptions {
  retryAfterMs?: number | null
  floorMs?: number
  /** Numbers in [0, 1). */
  rand?: () => number
}

/** How long to wait after this many attempts: never less than the server asked for. */
export function computeBackoffMs(
  attempts: number | undefined,
  { retryAfterMs, floorMs = 0, rand = Math.random }: BackoffOptions = {},
): number {
  const r = Math.min(1, Math.max(0, Number(rand()) || 0))
  if (isWait(retryAfterMs)) {
    return Math.round(Math.min(retryAfterMs, BACKOFF.RETRY_AFTER_CAP_MS) * (1 + BACKOFF.JITTER * r))
  }
  const doublings = Math.min(Math.max(1, Math.trunc(attempts || 1)) - 1, 16)
  const base = Math.min(BACKOFF.CAP_MS, BACKOFF.BASE_MS * 2 ** doublings)
  const wait = Math.max(base, floorMs) * (1 - BACKOFF.JITTER + 2 * BACKOFF.JITTER * r)
  const cap = floorMs > BACKOFF.CAP_MS ? floorMs * (1 + BACKOFF.JITTER) : BACKOFF.CAP_MS
  return Math.round(Math.min(wait, cap))
}

/** A wait that the server asked for: a finite time above 0. */
export function isWait(ms: number | null | undefined): ms is number {
  return typeof ms === 'number' && Number.isFinite(ms) && ms > 0
}

const NUMERIC_DATE = /^(?:\d{4}[-/]\d{1,2}[-/]\d{1,2}|\d{1,2}\/\d{1,2}\/\d{4})/
const MONTH = /\b(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)/i
const DAY_AND_YEAR = /\d\D+\d/
const ZONE = /GMT|\bUTC?\b|\b[ECMP][SD]T\b|(?:Z|\s[+-]\d{2}:?\d{2})$/i

/** The platform's parser finds a date in almost any text with a digit, and reads it as local time. */
function parseHttpDate(text: string): Date | null {
  if (NUMERIC_DATE.test(text)) return parseDate(text)
  if (!MONTH.test(text) || !DAY_AND_YEAR.test(text)) return null
  return parseDate(ZONE.test(text) ? text : `${text} GMT`)
}

/** A Retry-After value, seconds or a date, as milliseconds from now; null when it is neither. */
export function parseRetryAfter(value: unknown, now = serverNowMs()): number | null {
  const text = String(value ?? '').trim()
  if (/^\d+(\.\d+)?$/.test(text)) return Math.round(Number(text) * 1000)
  const date = parseHttpDate(text)
  return date && Math.max(0, date.getTime() - now)
}

/** With `force`, only a wait that the server asked for holds the record. */
export function isWaitingForRetry(record: SyncRecord, { force = false } = {}): boolean {
  const now = serverNowMs()
  if (record.next_sync_attempt_at) {
    const left = (parseDate(record.next_sync_attempt_at)?.getTime() ?? now) - now
    if (left > LONGEST_WAIT_MS) return false
    if (force && record.sync_wait_reason !== 'retry-after') return false
    return left > 0
  }
  const lastAttempt = force ? null : parseDate(record.last_sync_attempt_at)
  if (!lastAttempt) return false
  const elapsed = now - lastAttempt.getTime()
  return elapsed >= -CLOCK_TOLERANCE_MS && elapsed < attemptDelay(record)
}

function attemptDelay(record: SyncRecord): number {
  if ((record._4xx_streak ?? 0) >= CLIENT_ERROR_STREAK_MIN) return CLIENT_ERROR_FLOOR_MS
  const attempts = Math.max(0, Math.trunc(record.sync_attempt_count ?? 0))
  return ATTEMPT_DELAYS_MS[attempts] ?? BACKOFF.CAP_MS
}

import { isRecord } from '../guards'

/**
 * Whose clock a date and time without a zone were read from: the device writes UTC, the server its
 * own wall clock, and calendar dates are meant where the phone is ("wall").
 */
export type ClockMode = 'device' | 'server' | 'wall'

/** The server writes its times at UTC+2, all year round. */
export const SERVER_UTC_OFFSET_MS = 2 * 60 * 60_000

const DATE_ONLY = /^\d{4}-\d{2}-\d{2}$/
const DATE_AND_TIME = /^\d{4}-\d{2}-\d{2}[ T]\d{2}:\d{2}(?::\d{2})?$/
const NAIVE = /^(\d{4})-(\d{2})-(\d{2})(?:[ T](\d{2}):(\d{2})(?::(\d{2}))?(?:\.\d+)?)?$/
const NAIVE_WITH_FRACTION =
  /^(\d{4})-(\d{2})-(\d{2})(?:[ T](\d{2}):(\d{2})(?::(\d{2}))?(?:\.(\d{1,6}))?)?$/

/** Year, month from 0, day, hours, minutes and seconds, as written. */
type DateFields = [number, number, number, number, number, number]

function dateFields(naive: RegExpExecArray): DateFields {
  const field = (group: number) => Number(naive[group] ?? 0)
  return [field(1), field(2) - 1, field(3), field(4), field(5), field(6)]
}

/** NaN when the calendar has no such day or the time spills into another one. */
function utcTime(fields: DateFields, ms = 0): number {
  const date = new Date(Date.UTC(...fields, ms))
  const [year, month, day] = fields
  const asWritten =
    date.getUTCFullYear() === year && date.getUTCMonth() === month && date.getUTCDate() === day
  return asWritten ? date.getTime() : Number.NaN
}

/** Epoch milliseconds as the UTC text YYYY-MM-DD HH:MM:SS. */
export function sqlTimestamp(ms: number) {
  return new Date(ms).toISOString().slice(0, 19).replace('T', ' ')
}

/** The device clock now, as records carry it. */
export function sqlTimestampNow() {
  return sqlTimestamp(Date.now())
}

/** What a `datetime-local` input holds, as records carry it; empty without a time. */
export function sqlTimestampOfInput(value: string) {
  return value && `${value.slice(0, 16).replace('T', ' ')}:00`
}

/** Epoch milliseconds, 0 when there is nothing to read. A date and time without a zone are UTC. */
export function parseSqlTimestamp(value: unknown): number {
  if (value instanceof Date) return value.getTime() || 0
  if (typeof value !== 'string') return 0
  return Date.parse(DATE_AND_TIME.test(value) ? `${value.replace(' ', 'T')}Z` : value) || 0
}

/** Reads what servers and documents write, a date alone and a time without a zone as UTC. */
export function parseDate(value: unknown): Date | null {
  const date = new Date(readTime(value))
  return Number.isNaN(date.getTime()) ? null : date
}

function readTime(value: unknown): number {
  if (value instanceof Date) return value.getTime()
  if (typeof value === 'number') return value
  if (typeof value !== 'string') return Number.NaN
  const text = value.trim()
  const naive = NAIVE_WITH_FRACTION.exec(text)
  if (!naive) return Date.parse(text)
  return utcTime(dateFields(naive), Math.round(Number(`0.${naive[7] ?? 0}`) * 1000))
}

/** Epoch milliseconds of a text without a zone, read as UTC; 0 when it is not one. */
export function parseUtcTimestamp(text: string): number {
  const naive = NAIVE.exec(text)
  return naive ? utcTime(dateFields(naive)) || 0 : 0
}

/**
 * Epoch milliseconds, 0 when the value is empty or cannot be read. A date alone is local midnight in
 * every mode, and a text with a zone is read by its zone.
 */
export function parseTimestamp(value: unknown, mode: ClockMode = 'device'): number {
  if (value instanceof Date) return value.getTime() || 0
  if (typeof value === 'number') return Number.isFinite(value) ? value : 0
  if (typeof value !== 'string') return 0
  const text = value.trim()
  const naive = NAIVE.exec(text)
  if (!naive) return Date.parse(text) || 0
  const utc = parseUtcTimestamp(text)
  if (utc === 0) return 0
  if (mode === 'wall' || DATE_ONLY.test(text)) return new Date(...dateFields(naive)).getTime()
  return mode === 'server' ? utc - SERVER_UTC_OFFSET_MS : utc
}

/** A time of the server as UTC text; a date alone stays as it is, null when it cannot be read. */
export function serverToUtcSql(value: unknown): string | null {
  if (typeof value === 'string' && DATE_ONLY.test(value.trim())) return value.trim()
  const ms = parseTimestamp(value, 'server')
  const isDate = ms !== 0 && !Number.isNaN(new Date(ms).getTime())
  return isDate ? sqlTimestamp(ms) : null
}

const COMMON_TIME_FIELDS = [
  'server_received_at',
  'synced_at',
  'created_at',
  'updated_at',
  'deleted_at',
]
const REFERRAL_TIME_FIELDS = [
  'notification_created_at',
  'notification_updated_at',
  'notification_closed_at',
]
const TIME_FIELDS = {
  screening: REFERRAL_TIME_FIELDS,
  notification: ['closed_at', ...REFERRAL_TIME_FIELDS],
  // The other times of a case are written by the device, and the server hands them back untouched.
  case: ['notification_closed_at', 'opener_last_login_at'],
  alert: ['acknowledged_at', 'closed_at', 'reopened_at', 'escalated_at'],
  followup: ['started_at', 'completed_at'],
  other: [],
}

/** A copy of a server row whose server times are UTC text, fit to stand in the device store. */
export function normalizeRecordTimestamps<T>(record: T, kind: keyof typeof TIME_FIELDS): T {
  if (!isRecord(record)) return record
  const fields = [...COMMON_TIME_FIELDS, ...TIME_FIELDS[kind]]
  // A scanned pass is captured by the server, every other screening by a device.
  if (kind === 'screening' && record.device_id === 'self-screen-scan') fields.push('captured_at')
  const written = fields.filter(field => (record[field] ?? '') !== '')
  const times = Object.fromEntries(written.map(field => [field, serverToUtcSql(record[field])]))
  return { ...record, ...times }
}

/** The clock behind the times of a row that a screen shows straight from the server or the store. */
export function guessClockMode(row: unknown): ClockMode {
  if (!isRecord(row)) return 'server'
  const fromServer = row.server_received_at || typeof row.hours_since_creation === 'number'
  return fromServer ? 'server' : 'device'
}

/** The smallest of times that compare as text. */
export function earliest(times: readonly (string | null | undefined)[]): string | null {
  return times.reduce<string | null>((min, at) => (at && (!min || at < min) ? at : min), null)
}

import { calendarDate } from '../values'
import { type ClockMode, parseTimestamp, SERVER_UTC_OFFSET_MS } from './timestamps'

// The calendar by which the server counts its days. A date key is a day as YYYY-MM-DD. The days of
// the phone's own calendar are in `timeText.ts`.

export const DAY_MS = 86_400_000
export const SERVER_UTC_OFFSET_MINUTES = SERVER_UTC_OFFSET_MS / 60_000

/** Stands for "from the beginning" where a first day must be named. */
export const ALL_TIME_START = '2000-01-01'

/** January is 0. */
export const MONTH_OPTIONS = [
  'Jan',
  'Feb',
  'Mar',
  'Apr',
  'May',
  'Jun',
  'Jul',
  'Aug',
  'Sep',
  'Oct',
  'Nov',
  'Dec',
]

/** Exactly YYYY-MM-DD, and a day that the calendar has. */
export function isDateKey(value: unknown): value is string {
  return value !== '' && calendarDate(value) === value
}

/** A date whose UTC fields show the server's wall clock; null without a time to read. */
function onServerClock(value: unknown, mode?: ClockMode): Date | null {
  const time = parseTimestamp(value, mode)
  const date = new Date(time + SERVER_UTC_OFFSET_MS)
  return time === 0 || Number.isNaN(date.getTime()) ? null : date
}

/** YYYY-MM-DD by the UTC fields of a date. */
export const dateKeyOf = (date: Date) => date.toISOString().slice(0, 10)

/** The day of a moment; empty for a time that is missing or cannot be read. */
export function serverDateKey(value: unknown, mode?: ClockMode): string {
  const date = onServerClock(value, mode)
  return date ? dateKeyOf(date) : ''
}

/** Today, by the phone's own clock. */
export function serverToday(now = Date.now()): string {
  return serverDateKey(now)
}

/** The hour of a moment, 0 to 23; null for a time that is missing or cannot be read. */
export function serverHour(value: unknown, mode?: ClockMode): number | null {
  return onServerClock(value, mode)?.getUTCHours() ?? null
}

/** A day number past the month's end rolls over; NaN for a text that is no date key. */
function utcMidnight(key: string): number {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(key) ?? []
  return Date.UTC(Number(year), Number(month) - 1, Number(day))
}

/** So many days later, or earlier below 0. Throws for a text that is no date key. */
export function addDays(key: string, days: number): string {
  return dateKeyOf(new Date(utcMidnight(key) + days * DAY_MS))
}

/** The day's first millisecond. */
export function serverDayStartMs(key: string): number {
  return utcMidnight(key) - SERVER_UTC_OFFSET_MS
}

/** The day's last millisecond. */
export function serverDayEndMs(key: string): number {
  return serverDayStartMs(key) + DAY_MS - 1
}

/** How many days a range has, both ends counted. */
export function daysInclusive(from: string, to: string): number {
  return Math.round((utcMidnight(to) - utcMidnight(from)) / DAY_MS) + 1
}

import { type ClockMode, parseTimestamp } from './timestamps'

const MINUTE_MS = 60_000
/** As British English shortens them. Fixed here, since the web views of older phones differ. @english */
export const MONTHS = 'Jan Feb Mar Apr May Jun Jul Aug Sept Oct Nov Dec'.split(' ')

/** Whole minutes since then, below 0 for a time to come; null when there is no time to read. */
export function minutesSince(value: unknown, mode?: ClockMode, now = Date.now()): number | null {
  const time = parseTimestamp(value, mode)
  return time === 0 ? null : Math.floor((now - time) / MINUTE_MS)
}

/** Whole minutes from the first time to the second, each read by its own clock. */
export function minutesBetween(
  from: unknown,
  fromMode: ClockMode | undefined,
  to: unknown,
  toMode = fromMode,
): number | null {
  const end = parseTimestamp(to, toMode)
  return end === 0 ? null : minutesSince(from, fromMode, end)
}

export function timeAgo(value: unknown, mode?: ClockMode, now?: number): string {
  const minutes = minutesSince(value, mode, now)
  if (minutes === null) return ''
  if (minutes < 1) return 'Just now'
  if (minutes < 60) return `${minutes}m ago`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours}h ago` : `${Math.floor(hours / 24)}d ago`
}

/** Whether the time lies between two moments, both included; a missing one does not limit. */
export function isWithinRange(
  value: unknown,
  mode: ClockMode | undefined,
  from?: number | null,
  to?: number | null,
): boolean {
  const time = parseTimestamp(value, mode)
  return time !== 0 && time >= (from ?? -Infinity) && time <= (to ?? Infinity)
}

/** Orders records by one of their times, the newest first and those without a time last. */
export function compareByTimeDesc<Field extends string>(field: Field, mode?: ClockMode) {
  return (a: { [F in Field]?: unknown }, b: { [F in Field]?: unknown }) =>
    parseTimestamp(b[field], mode) - parseTimestamp(a[field], mode)
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** Writes a time as the phone's own calendar and clock show it; the empty text without a time. */
function localText(write: (date: Date) => string) {
  return (value: unknown, mode?: ClockMode): string => {
    const date = new Date(parseTimestamp(value, mode) || Number.NaN)
    return Number.isNaN(date.getTime()) ? '' : write(date)
  }
}

const timeOf = (date: Date) => `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
const dayMonthOf = (date: Date) => `${twoDigits(date.getDate())} ${MONTHS[date.getMonth()]}`
const dateOf = (date: Date) => `${dayMonthOf(date)} ${date.getFullYear()}`

/** YYYY-MM-DD */
export const localDateKey = localText(date =>
  [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-'),
)
/** 14:05 */
export const formatTime = localText(timeOf)
/** 07 Mar 2026 */
export const formatDate = localText(dateOf)
/** 07 Mar */
export const formatDayMonth = localText(dayMonthOf)
/** 07 Mar, 14:05 */
export const formatDayMonthTime = localText(date => `${dayMonthOf(date)}, ${timeOf(date)}`)
/** 07 Mar 2026, 14:05 */
export const formatDateTime = localText(date => `${dateOf(date)}, ${timeOf(date)}`)

export function isToday(value: unknown, mode?: ClockMode, now = Date.now()): boolean {
  const day = localDateKey(value, mode)
  return day !== '' && day === localDateKey(now)
}

/*
 * Turns a period's first and last day into a name in the current language: a single day, whole
 * months or a range of days. The cases are tried in order and the first that fits wins, so their
 * order matters. Dates are taken apart and formatted in UTC, which keeps the phone's time zone
 * from shifting a day.
 */
import { addDays, isDateKey } from '@/records/time/calendar'
import { currentLang } from '@/shell/language/translate'
import { type Period, utcDate } from './periods'

/** Making a format is slow, and a long history asks for hundreds of names. */
const formats = new Map<string, Intl.DateTimeFormat>()

function nameOf(date: Date, part: 'weekday' | 'month', length: 'short' | 'long' = 'short') {
  // The language is part of the key, so switching it does not bring back formats of the former
  // one.
  const key = `${currentLang.value} ${part} ${length}`
  const format =
    formats.get(key) ??
    new Intl.DateTimeFormat(currentLang.value, { [part]: length, timeZone: 'UTC' })
  formats.set(key, format)
  return format.format(date)
}

function periodLabel(period: Period | null, length: 'short' | 'long') {
  if (!period || !isDateKey(period.start) || !isDateKey(period.end)) return ''
  const [start, end] = [utcDate(period.start), utcDate(period.end)]
  const day = (date: Date) =>
    length === 'long' ? `${nameOf(date, 'weekday')} ${date.getUTCDate()}` : date.getUTCDate()
  const dayMonth = (date: Date) => `${day(date)} ${nameOf(date, 'month')}`
  const year = end.getUTCFullYear()

  if (period.start === period.end) return dayMonth(start)
  // Comes before the whole-month case, so December 2024 to January 2025 is named by days with both
  // years.
  if (start.getUTCFullYear() !== year) {
    return `${dayMonth(start)} ${start.getUTCFullYear()} – ${dayMonth(end)} ${year}`
  }
  const isOneMonth = start.getUTCMonth() === end.getUTCMonth()
  // The day after the end must be a first, which needs no month lengths: 2025-02-28 leads to
  // 2025-03-01.
  if (start.getUTCDate() === 1 && addDays(period.end, 1).endsWith('-01')) {
    if (isOneMonth) return `${nameOf(start, 'month', length)} ${year}`
    return `${nameOf(start, 'month')} – ${nameOf(end, 'month')} ${year}`
  }
  if (!isOneMonth) return `${dayMonth(start)} – ${dayMonth(end)}`
  return [day(start), dayMonth(end)].join(length === 'long' ? ' – ' : '–')
}

/** Mon 3 – Sun 9 Mar; March 2025 */
export const periodLabelLong = (period: Period | null) => periodLabel(period, 'long')
/** 3–9 Mar; Mar 2025 */
export const periodLabelShort = (period: Period | null) => periodLabel(period, 'short')

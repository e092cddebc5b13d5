import {
  ALL_TIME_START,
  addDays,
  dateKeyOf,
  isDateKey,
  SERVER_UTC_OFFSET_MINUTES,
  serverToday,
} from '@/records/time/calendar'
import { yearOf } from './dayText'

/** Two date keys of the server's calendar, both days included. */
export interface PeriodRange {
  from: string
  to: string
}

/** A day wins over month and year, and those win over `from` and `to`. */
export interface CustomPeriod {
  date?: string
  /** January is 0. */
  month?: number | null
  year?: number | null
  from?: string
  to?: string
}

const PRESET_DAYS = new Map([
  ['today', 1],
  ['7d', 7],
  ['14d', 14],
  ['30d', 30],
  ['90d', 90],
])
const USUAL_DAYS = 30

/** The days of a period; an unknown key stands for the last 30. */
export function periodRange(
  key: string,
  { now, custom }: { now?: number; custom?: CustomPeriod | null } = {},
): PeriodRange {
  const today = serverToday(now)
  const year = yearOf(today)
  const month = Number(today.slice(5, 7)) - 1
  switch (key) {
    case 'all':
      return { from: ALL_TIME_START, to: today }
    case 'this_month':
      return { from: firstOfMonth(year, month), to: today }
    case 'last_month':
      return wholeMonths(year, month - 1, month - 1)
    case 'this_year':
      return { from: firstOfMonth(year, 0), to: today }
    case 'custom':
      return customRange(custom ?? {}, today)
    default:
      return { from: addDays(today, 1 - (PRESET_DAYS.get(key) ?? USUAL_DAYS)), to: today }
  }
}

/** A half-typed date counts as none. */
function customRange({ date, month = null, year, from, to }: CustomPeriod, today: string) {
  if (isDateKey(date)) return { from: date, to: date }
  if (month !== null || year) return wholeMonths(year || yearOf(today), month ?? 0, month ?? 11)
  const start = isDateKey(from) ? from : ALL_TIME_START
  const end = isDateKey(to) ? to : today
  return start > end ? { from: end, to: start } : { from: start, to: end }
}

/** A month outside 0 to 11 lies in the year before or after. */
function firstOfMonth(year: number, month: number) {
  return dateKeyOf(new Date(Date.UTC(year, month)))
}

function wholeMonths(year: number, first: number, last: number): PeriodRange {
  return { from: firstOfMonth(year, first), to: addDays(firstOfMonth(year, last + 1), -1) }
}

/** A period's days in an English PDF. */
export const daysText = ({ from, to }: PeriodRange) =>
  `${from === ALL_TIME_START ? 'first record' : from} to ${to}`

/** How the server is asked for a period. */
export function periodQuery({ from, to }: PeriodRange) {
  return { date_from: from, date_to: to, utc_offset_minutes: SERVER_UTC_OFFSET_MINUTES }
}

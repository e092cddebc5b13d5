import { dateKeyOf } from '@/records/time/calendar'

/** The latest year that ends in the digit and is no later than the next. */
export function yearFromLastDigit(digit: number, now: Date): number {
  const thisYear = now.getFullYear()
  const year = thisYear - (thisYear % 10) + digit
  return year > thisYear + 1 ? year - 10 : year
}

/** Orders the days of a year, with every month as long as the longest. */
export const monthDayKey = (iso: string) => Number(iso.slice(5, 7)) * 31 + Number(iso.slice(8))

/**
 * Null for a day that the year does not have. A day some two months or more before the pass was
 * issued (`issueKey`, its `monthDayKey`) is one of the year after.
 */
export function dayOfYearToDate(day: number, year: number, issueKey = 0): string | null {
  const date = new Date(Date.UTC(year, 0, day))
  if (date.getUTCFullYear() !== year) return null
  const iso = dateKeyOf(date)
  return monthDayKey(iso) + 60 < issueKey ? dayOfYearToDate(day, year + 1) : iso
}

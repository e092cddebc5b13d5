import { isDateKey, MONTH_OPTIONS, serverToday } from '@/records/time/calendar'

// Date keys in words. They name whole days, so no clock and no zone comes into it.

export const yearOf = (key: string) => Number(key.slice(0, 4))

/** 7 Mar */
export const dayAndMonth = (key: string) =>
  `${Number(key.slice(8))} ${MONTH_OPTIONS[Number(key.slice(5, 7)) - 1]}`

/** 7 Mar 2026; a dash for anything that is no date key. */
export function formatDayKey(key: unknown): string {
  return isDateKey(key) ? `${dayAndMonth(key)} ${yearOf(key)}` : '—'
}

/** 7 Mar, with its year only when that is not this one. */
export function formatShortDay(key: string, today = serverToday()): string {
  return isDateKey(key) && yearOf(key) === yearOf(today) ? dayAndMonth(key) : formatDayKey(key)
}

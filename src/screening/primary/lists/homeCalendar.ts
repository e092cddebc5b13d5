import { type ClockMode, parseTimestamp } from '@/records/timestamps'
import { serverToday } from '@/records/timeText'

// Dates, YYYY-MM-DD, on the calendar by which the server counts its days.

const DAY_MS = 24 * 60 * 60_000

/** Empty for a time that is missing or cannot be read. */
export function serverDateKey(value: unknown, mode: ClockMode = 'device'): string {
  const time = parseTimestamp(value, mode)
  return time === 0 ? '' : serverToday(time)
}

export function addDays(date: string, days: number): string {
  return new Date(Date.parse(date) + days * DAY_MS).toISOString().slice(0, 10)
}

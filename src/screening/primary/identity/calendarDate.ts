import { parseDate } from '@/records/timestamps'

/** A day that the calendar has, as YYYY-MM-DD; empty for anything else. */
export function calendarDate(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : ''
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && parseDate(text) ? text : ''
}

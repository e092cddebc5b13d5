import { parseDate } from '@/records/timestamps'

// For values out of documents, pasted data and old records, which may be anything.

export function trimmedText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

export function upperCode(value: unknown): string {
  return trimmedText(value).toUpperCase()
}

/** A day that the calendar has, as YYYY-MM-DD; empty for anything else. */
export function calendarDate(value: unknown): string {
  const text = trimmedText(value)
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && parseDate(text) ? text : ''
}

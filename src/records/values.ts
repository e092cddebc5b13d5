import { isRecord } from './guards'
import { parseDate } from './time/timestamps'

// For values out of answers, documents, pasted data and old records, which may be anything.

/** Text as it stands; a number, such as a document number out of JSON, as its digits. */
export function looseText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
}

export function trimmedText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

export function upperCode(value: unknown): string {
  return trimmedText(value).toUpperCase()
}

/** A country's two-letter code; empty for anything else. */
export function alpha2(value: unknown): string {
  const code = upperCode(value)
  return /^[A-Z]{2}$/.test(code) ? code : ''
}

/** A state's code as travel documents write it; empty for anything else. */
export function alpha3(value: unknown): string {
  const code = upperCode(value)
  return /^[A-Z]{3}$/.test(code) ? code : ''
}

/** A day that the calendar has, as YYYY-MM-DD; empty for anything else. */
export function calendarDate(value: unknown): string {
  const text = trimmedText(value)
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && parseDate(text) ? text : ''
}

/** A number as the server writes it, perhaps as text; null when there is none. */
export function readCount(value: unknown): number | null {
  const count = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof count === 'number' && Number.isFinite(count) ? count : null
}

/** A yes as records and the server write it. */
export function isFlagSet(value: unknown): boolean {
  return value === true || value === 1 || value === '1'
}

/** Whether a record counts in figures: it is neither voided nor deleted. */
export function isCountedRecord(record: unknown): boolean {
  return isRecord(record) && record.record_status !== 'VOIDED' && !record.deleted_at
}

/**
 * Whether a screening led to a referral, as that of everybody with symptoms does. What the case form
 * fetched in earlier releases lies on phones without the flag.
 */
export function isReferredScreening(screening: {
  referral_created?: unknown
  symptoms_present?: unknown
}): boolean {
  return isFlagSet(screening.referral_created ?? screening.symptoms_present)
}

/** A code as words: "joint_pain" as "joint pain". */
export const spaced = (code: string) => code.replaceAll('_', ' ')

/** The first letter in capitals, the rest as it is. */
export const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

import { DAY_MS } from '@/records/time/calendar'
import { SERVER_UTC_OFFSET_MS, sqlTimestamp } from '@/records/time/timestamps'

export const MINUTE_MS = 60_000
export const HOUR_MS = 60 * MINUTE_MS

/** A time as the server writes it: its own wall clock, without a zone. */
export function serverTime(time = Date.now()) {
  return sqlTimestamp(time + SERVER_UTC_OFFSET_MS)
}

/** Days since 1970 on the server's calendar. */
export function serverDay(time = Date.now()) {
  return Math.floor((time + SERVER_UTC_OFFSET_MS) / DAY_MS)
}

/** The moment at which a day of `serverDay` begins. */
export function startOfDay(day: number) {
  return day * DAY_MS - SERVER_UTC_OFFSET_MS
}

/** A day of `serverDay` as YYYY-MM-DD. */
export function dateOfDay(day: number) {
  return serverTime(startOfDay(day)).slice(0, 10)
}

/** Of a day since 1970, which began on a Thursday. */
export const daysSinceMonday = (day: number) => (day + 3) % 7

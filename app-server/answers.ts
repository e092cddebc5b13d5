import type { Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { DAY_MS } from '@/records/time/calendar'
import {
  parseSqlTimestamp,
  parseTimestamp,
  parseUtcTimestamp,
  SERVER_UTC_OFFSET_MS,
} from '@/records/time/timestamps'
import type { Fields, Row } from './state'

export function success(
  c: Context,
  data: unknown,
  more: { meta?: unknown; [field: string]: unknown } = {},
) {
  return c.json({ success: true, message: 'OK', data, ...more })
}

export interface RefusalDetail {
  reason?: string
  hint?: string
  validation_errors?: Record<string, string[]>
  code?: string
  retryable?: boolean
  retry_after?: number
  [field: string]: unknown
}

export function refuse(
  c: Context,
  status: ContentfulStatusCode,
  message: string,
  error?: RefusalDetail,
) {
  return c.json({ success: false, message, ...(error && { error }) }, status)
}

/** A refusal to throw: it ends the route from wherever it was found. */
export function refusal(...answer: Parameters<typeof refuse>) {
  return new HTTPException(answer[1], { res: refuse(...answer) })
}

/** A 422 to throw, with the complaints by field as the administration's forms read them. */
export function refusedFields(c: Context, errors: Record<string, string[]>) {
  const message = Object.values(errors).flat().join(' ')
  return new HTTPException(422, { res: c.json({ success: false, message, errors }, 422) })
}

/** Ends the route with a 422 when the record lacks one of the fields. */
export function refuseIncomplete(c: Context, body: Fields, required: string[]) {
  const missing = required.filter(field => (body[field] ?? '') === '')
  if (missing.length === 0) return
  const errors = missing.map(field => [field, [`The ${field} field is required.`]])
  throw refusal(c, 422, `The given data was invalid (${missing.join(', ')}).`, {
    validation_errors: Object.fromEntries(errors),
  })
}

/** The page that `page` and `per_page` ask for, as the `data` of a list. */
export function paged<T>(c: Context, rows: T[], { usual = 50, most = 200 } = {}) {
  const asked = (name: string) => Math.max(Math.floor(Number(c.req.query(name))) || 0, 0)
  const per_page = Math.min(asked('per_page') || usual, most)
  const page = asked('page') || 1
  return {
    items: rows.slice((page - 1) * per_page, page * per_page),
    total: rows.length,
    page,
    per_page,
    pages: Math.max(Math.ceil(rows.length / per_page), 1),
  }
}

/**
 * The rows from `date_from` to `date_to`, both days included, on the server's calendar unless
 * another offset is given. Ends the route with a 422 for a malformed date.
 */
export function withinDates<T>(
  c: Context,
  rows: T[],
  timeOf: (row: T) => number,
  utcOffsetMs = SERVER_UTC_OFFSET_MS,
) {
  const from = (askedDay(c, 'date_from') ?? Number.NEGATIVE_INFINITY) - utcOffsetMs
  const until = (askedDay(c, 'date_to') ?? Number.POSITIVE_INFINITY) + DAY_MS - utcOffsetMs
  return rows.filter(row => {
    const time = timeOf(row)
    return time >= from && time < until
  })
}

function askedDay(c: Context, name: string) {
  const date = c.req.query(name)
  if (!date) return undefined
  const start = date.length === 'YYYY-MM-DD'.length ? parseUtcTimestamp(date) : 0
  if (start) return start
  throw refusal(c, 422, `The given data was invalid (${name}).`, {
    validation_errors: { [name]: [`The ${name} field must be a date as YYYY-MM-DD.`] },
  })
}

/** The rows written since `updated_after` (UTC); its own second counts, so that none is missed. */
export function updatedAfter<R extends Row>(c: Context, rows: R[]) {
  const since = parseSqlTimestamp(c.req.query('updated_after'))
  if (!since) return rows
  return rows.filter(row => parseTimestamp(row.updated_at, 'server') > since - 1000)
}

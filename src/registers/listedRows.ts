import { isRecord, recordList, recordsIn } from '@/records/guards'
import { withPlainFields } from '@/records/plainFields'
import { askPatiently } from '@/records/server/askPatiently'
import type { JsonObject, Query } from '@/records/server/requestJson'
import { dateKeyOf } from '@/records/time/calendar'
import { normalizeRecordTimestamps } from '@/records/time/timestamps'
import { looseText, readCount } from '@/records/values'

/** A record as one of the server's lists tells it, its times in UTC. */
export type ListedRow = JsonObject & { client_uuid: string; case_status?: unknown }

export interface ListPage {
  items: ListedRow[]
  total: number
  /** Of each list, where several were joined: what leaves one may have come into another. */
  totals?: number[]
  page: number
  pages: number
}

type RowKind = 'screening' | 'case'

/** Rows without a key are left out. */
export function readListedRows(list: unknown, kind: RowKind): ListedRow[] {
  return recordsIn(list).flatMap(row => {
    const client_uuid = looseText(row.client_uuid)
    return client_uuid
      ? { ...normalizeRecordTimestamps(withPlainFields(row), kind), client_uuid }
      : []
  })
}

/** One page of a list; null whenever the server does not give it. */
export async function fetchListPage(
  path: string,
  kind: RowKind,
  query: Query,
  signal: AbortSignal,
  goOn?: () => void,
): Promise<ListPage | null> {
  const { data } = await askPatiently(path, { query, signal }, goOn)
  if (!isRecord(data) || !recordList(data.items)) return null
  return {
    items: readListedRows(data.items, kind),
    total: readCount(data.total) ?? 0,
    page: readCount(data.page) || 1,
    pages: readCount(data.pages) || 1,
  }
}

/** The day in UTC, as the lists take their dates. */
export function utcDate(time: number | null) {
  return time === null ? null : dateKeyOf(new Date(time))
}

/** The fields of the row, or null where it has none. */
export function fieldsOrNull(row: JsonObject, fields: readonly string[]): JsonObject {
  return Object.fromEntries(fields.map(field => [field, row[field] ?? null]))
}

/** Those of the fields that the row fills; 0 and false do. */
export function filledFields(row: JsonObject, fields: readonly string[]): JsonObject {
  const filled = fields.filter(field => (row[field] ?? '') !== '')
  return Object.fromEntries(filled.map(field => [field, row[field]]))
}

export const versionOf = (row: JsonObject) => readCount(row.record_version) ?? 1

import { storeServerRows } from '@/records/database/serverCopies'
import type { StoreName } from '@/records/database/stores'
import { isRecord, recordList } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import type { Query } from '@/records/server/requestJson'
import { asListCopy } from '@/records/serverCase'
import { readCount } from '@/records/values'
import { type ListedRow, readListedRows } from '@/registers/listedRows'
import { type Load, type LoadFailure, loadFailureOf, reportGet } from './reportGet'

/** More at one go would hold up the screen, and whoever waits to save a record. */
const ROWS_A_WRITE = 50

interface PagedList {
  path: string
  kind: 'screening' | 'case'
  maxPages: number
  queryOf(page: number): Query
  /** `size` is the number of rows on this page, `pages` the server's count of pages. */
  isLast(read: { page: number; size: number; pages: number }): boolean
}

type PagedResult =
  { failure: null; items: ListedRow[]; total: number } | { failure: LoadFailure; items?: undefined }

/** Reads a list page after page. When one fails, the rows of those before it are dropped. */
export async function fetchAllPages(list: PagedList, load: Load): Promise<PagedResult> {
  const items: ListedRow[] = []
  for (let page = 1; ; page++) {
    const answer = await reportGet(list.path, list.queryOf(page), load)
    const data = isRecord(answer.data) ? answer.data : { items: answer.data }
    const failure = loadFailureOf({ ...answer, data: recordList(data.items) })
    if (failure) return { failure }

    const size = Array.isArray(data.items) ? data.items.length : 0
    items.push(...readListedRows(data.items, list.kind))
    if (page >= list.maxPages || list.isLast({ page, size, pages: readCount(data.pages) || 1 })) {
      return { failure: null, items, total: Math.max(readCount(data.total) ?? 0, items.length) }
    }
  }
}

/**
 * Keeps the server's rows that the phone lacks, so that they count offline too, and never replaces a
 * record. `known` only saves the transaction when nothing is new: the store may have changed since.
 */
export async function storeUnseenRows(
  store: StoreName,
  rows: readonly ListedRow[],
  known: readonly { client_uuid: string }[],
  logTag: string,
) {
  const keys = new Set(known.map(row => row.client_uuid))
  const unseen = rows.filter(row => !keys.has(row.client_uuid))
  const copyOf = (row: ListedRow) =>
    asListCopy({ ...row, server_id: row.id, record_version: readCount(row.record_version) ?? 1 })
  try {
    for (let start = 0; start < unseen.length; start += ROWS_A_WRITE) {
      const slice = unseen.slice(start, start + ROWS_A_WRITE)
      await storeServerRows(store, slice, (stored, row) => (stored ? null : copyOf(row)))
    }
  } catch (error) {
    console.debug(`${logTag} cache write skipped`, errorText(error))
  }
}

/*
 * Supplies the general register list with what is particular to screenings: how to read them from
 * the phone, fetch them from the server, match and order them. Stored records pass through
 * `rowOfPost`, while server pages and changes share one request function. From the list's state it
 * then derives the counters and the number of rows still on the server, and rows newly told by the
 * server set off a reload of the figures.
 */
import { computed, watch } from 'vue'
import { keptRows } from '@/records/database/keptRows'
import { newestRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { Query } from '@/records/server/requestJson'
import { lastServerSyncKey } from '@/records/storageKeys'
import { useUser } from '@/shell/screen/useUser'
import { fetchListPage } from '../listedRows'
import { type RegisterSearch, useRegisterRows } from '../useRegisterRows'
import { useServerFigures } from './analytics/serverFigures'
import { countScreenings, countUploads } from './counters'
import {
  filterLocalRecords,
  NEWEST_FIRST,
  type PrimaryRegisterFilters,
  registerDateRange,
  serverFilters,
  withinDays,
} from './filters'
import { newestFirst, type PrimaryRegisterRow, toListedRow, toRegisterRow } from './rows'
import { writeServerItemsToIdb } from './serverCopies'

const STORE = STORES.PRIMARY_SCREENINGS
/**
 * The phone's pages, the server's pages and the count of what remains all rest on this one size,
 * so they must change together.
 */
const PAGE_SIZE = 100

/** The screenings that the register shows and counts, from the phone and from the server. */
export function useScreeningRows(filters: PrimaryRegisterFilters, search: RegisterSearch) {
  const user = useUser()
  const figures = useServerFigures(filters)
  /** Without a post the phone's own copies are not shown, and the list holds no more than these. */
  const mostPages = user.poe_code ? 20 : 3

  function rowOfPost(record: PrimaryScreeningRecord) {
    // A user without a post gets null for every record. The stored list is then empty, and the
    // register shows what the server has told instead.
    const isListed = user.poe_code && record.poe_code === user.poe_code && !record.deleted_at
    return isListed ? toRegisterRow(record) : null
  }

  function fetchServerPage(page: number, signal: AbortSignal, asked: Query, goOn?: () => void) {
    // `asked` is spread last, so a key in it replaces the same key of the defaults.
    const query = { user_id: user.id, page, per_page: PAGE_SIZE, ...NEWEST_FIRST, ...asked }
    return fetchListPage('/primary-records', 'screening', query, signal, goOn)
  }

  const list = useRegisterRows<PrimaryRegisterRow, PrimaryScreeningRecord>({
    logTag: '[PR]',
    pageSize: PAGE_SIZE,
    readStored: keptRows(STORE, rowOfPost),
    async readNewest() {
      const records = await newestRecords(STORE, 'captured_at', PAGE_SIZE)
      // The post is tested only after the newest 100 have been read, so fewer may remain: with 30
      // from other posts, 70 are shown until the full read is done.
      return records.flatMap(record => rowOfPost(record) ?? [])
    },
    inOrder: newestFirst,
    filters,
    search,
    matcher: () => filterLocalRecords(filters, search().applied.value),
    fetchServerPage(page, signal, goOn) {
      // The server gets the search as it is typed, whereas `matcher` tests rows against the search
      // that the list has applied.
      const asked = { ...serverFilters(filters), search: search().query.value.trim() }
      return fetchServerPage(page, signal, asked, goOn)
    },
    /** After weeks away the newest changes must do, or each pull would begin anew. */
    async fetchChanges(page, signal, updated_after) {
      const answer = await fetchServerPage(page, signal, { updated_after })
      // The lowered page count lets a pull finish and move its marker. If the server reports 45
      // pages, a user with a post stops after 20 and one without after 3.
      return answer && { ...answer, pages: Math.min(answer.pages, mostPages) }
    },
    markerKey: lastServerSyncKey(user.id),
    writeServerItemsToIdb,
    toListedRow,
    onServerRows() {
      void figures.loadServerStats()
      void figures.loadServerTrend()
    },
  })
  // `serverPage` is the next page to ask for, so one less has been taken. With 250 on the server,
  // 150 remain after the first page; after the third, 250 − 300 is held at 0.
  const { paging } = list

  watch(filters, figures.dropStatsUnderWay)

  return {
    list,
    figures,
    /** Without a post the phone holds none of its own to count: the loaded rows then stand in. */
    counters: computed(() => {
      // Until the store has been read this is null and counts as empty. Uploads are counted over
      // all of it, whatever the period.
      const held = list.stored.value ?? []
      const counted = user.poe_code ? held : list.held.value
      return {
        ...countScreenings(counted, withinDays(registerDateRange(filters))),
        ...countUploads(held),
      }
    }),
    remainingOnServer: computed(() =>
      Math.max(0, paging.serverTotal - (paging.serverPage - 1) * PAGE_SIZE),
    ),
  }
}

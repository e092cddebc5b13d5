/*
 * Joins the phone's stored cases with the server's pages into the register's rows and counters.
 * Filters and search become a server query, sent once for each status of the chosen group, and the
 * answers are merged into one page. Where both sides know a case, toListedRow decides which copy
 * is shown. A separate request for changes, without the filters, keeps the list current.
 */
import { computed } from 'vue'
import { keptRows } from '@/records/database/keptRows'
import { isSent } from '@/records/database/serverCopies'
import { STORES } from '@/records/database/stores'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import type { Query } from '@/records/server/requestJson'
import { isFurtherOn, withOfficersCodes } from '@/records/serverCase'
import { CASE_PULL_MARKER_KEY } from '@/records/storageKeys'
import { useUser } from '@/shell/screen/useUser'
import { fetchListPage, type ListPage, utcDate, versionOf } from '../listedRows'
import { isUnsent } from '../rowSync'
import { type RegisterSearch, useRegisterRows } from '../useRegisterRows'
import { type CaseFilters, caseMatchesFilters, registerDateRange, statusesOf } from './filters'
import { countCases, inRegisterOrder, type SecondaryRegisterRow, toRegisterRow } from './rows'
import { writeServerItemsToIdb } from './serverCopies'

/**
 * Counts for each status asked, so a joined page of two statuses can bring up to 100 cases.
 */
const PAGE_SIZE = 50

function queryOf(filters: CaseFilters): Query {
  const { from, to } = registerDateRange(filters)
  return {
    risk_level: filters.riskFilter,
    syndrome: filters.synFilter,
    final_disposition: filters.dispFilter,
    sync_status: filters.showUnsynced ? 'UNSYNCED' : null,
    date_from: utcDate(from),
    date_to: utcDate(to),
  }
}

/** The pages of several lists as one; null when one of them is missing. */
function joinPages(pages: (ListPage | null)[]): ListPage | null {
  // A partial answer would pass for the full list, so one missing page voids the whole. Otherwise
  // totals add up and the longest list sets the page count: totals of 60 and 10, on 2 pages and 1,
  // give total 70, totals [60, 10] and pages 2.
  const answered = pages.filter(page => page !== null)
  if (answered.length < pages.length) return null
  return {
    items: answered.flatMap(({ items }) => items),
    total: answered.reduce((sum, { total }) => sum + total, 0),
    totals: answered.map(({ total }) => total),
    page: Math.max(...answered.map(({ page }) => page)),
    pages: Math.max(...answered.map(({ pages }) => pages)),
  }
}

/** The cases that the register shows and counts, from the phone and from the server. */
export function useCaseRows(filters: CaseFilters, search: RegisterSearch) {
  const user = useUser()

  function fetchServerPage(page: number, signal: AbortSignal, asked: Query, goOn?: () => void) {
    // The asked fields are spread last, so they would win over the user and paging fields of the
    // same name.
    const query = { user_id: user.id, page, per_page: PAGE_SIZE, ...asked }
    return fetchListPage('/screening-records', 'case', query, signal, goOn)
  }

  /** The server knows no groups of statuses: it is asked for each status. */
  async function fetchFilteredPage(page: number, signal: AbortSignal, goOn: () => void) {
    const found_by = search().query.value.trim()
    const asked = { ...queryOf(filters), search: found_by }
    // Without a status filter a single request goes out, with case_status null.
    const statuses = filters.statusFilter ? statusesOf(filters.statusFilter) : [null]
    const joined = joinPages(
      await Promise.all(
        statuses.map(case_status => fetchServerPage(page, signal, { ...asked, case_status }, goOn)),
      ),
    )
    // Each item keeps the search text that it was found by. A null page stays null.
    return joined && { ...joined, items: joined.items.map(item => ({ ...item, found_by })) }
  }

  const list = useRegisterRows<SecondaryRegisterRow, SecondaryCase>({
    logTag: '[SSR]',
    pageSize: PAGE_SIZE,
    readStored: keptRows(STORES.SECONDARY_SCREENINGS, record => {
      // A user without a POE gets no stored cases, not even those whose own code is empty.
      const isListed = user.poe_code && record.poe_code === user.poe_code && !record.deleted_at
      return isListed ? toRegisterRow(record) : null
    }),
    inOrder: inRegisterOrder,
    filters,
    search,
    // Matches against the applied search, while the server request reads the query.
    matcher: () => caseMatchesFilters(filters, search().applied.value),
    fetchServerPage: fetchFilteredPage,
    writeServerItemsToIdb: items => writeServerItemsToIdb(items, user),
    toListedRow(item, stored) {
      // The phone's copy wins while it is unsent, further on, or of a higher version: stored 3
      // beats listed 2. At equal versions a sent copy that is not further on gives way to the
      // server's. A listed row without a version counts as 1.
      const isAhead =
        stored &&
        (!isSent(stored) || isFurtherOn(stored, item) || stored.record_version > versionOf(item))
      return isAhead ? toRegisterRow(stored) : toRegisterRow(withOfficersCodes(stored, item), false)
    },
    // Asks by time alone, so changes to cases outside the current filters are told as well.
    fetchChanges: (page, signal, updated_after) => fetchServerPage(page, signal, { updated_after }),
    markerKey: CASE_PULL_MARKER_KEY,
  })
  const { rows, stored, paging } = list

  /** Of all that the phone could show. What is unsent always lies on it. */
  const counters = computed(() => {
    // Counted from all stored rows, not from the held ones as the other counters are. It is 0
    // while nothing has been read.
    const unsent = (stored.value ?? []).filter(isUnsent).length
    return { ...countCases(list.held.value), unsent }
  })

  // The remainder stops at 0, because rows from the phone can outnumber the server's total: 45
  // rows against a total of 40 would give -5.
  return {
    list,
    counters,
    remainingOnServer: computed(() => Math.max(0, paging.serverTotal - rows.value.length)),
  }
}

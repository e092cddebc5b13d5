import { computed, watch } from 'vue'
import { keptRows } from '@/records/database/keptRows'
import { newestRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import { deviceStorage } from '@/records/keyValueStorage'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { lastServerSyncKey } from '@/records/storageKeys'
import { FEVER_THRESHOLD_C } from '@/records/temperature'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { useUser } from '@/shell/screen/useUser'
import { fetchListPage, utcDate } from '../listedRows'
import { type RegisterSearch, useRegisterRows } from '../useRegisterRows'
import { useServerFigures } from './analytics/serverFigures'
import { countScreenings, countUploads } from './counters'
import {
  filterLocalRecords,
  type PrimaryRegisterFilters,
  registerDateBounds,
  registerDateRange,
  withinDays,
} from './filters'
import { newestFirst, toListedRow, toRegisterRow } from './rows'
import { writeServerItemsToIdb } from './serverCopies'

const STORE = STORES.PRIMARY_SCREENINGS
const PR_LOCAL_PAGE = 100
const PR_SERVER_PAGE = 100

/** The screenings that the register shows and counts, from the phone and from the server. */
export function useScreeningRows(filters: PrimaryRegisterFilters, search: RegisterSearch) {
  const user = useUser()
  const figures = useServerFigures(filters)
  const stampKey = lastServerSyncKey(user.id)
  const stampPull = () => deviceStorage.set(stampKey, sqlTimestampNow())

  function rowOfPost(record: PrimaryScreeningRecord) {
    const isListed = user.poe_code && record.poe_code === user.poe_code && !record.deleted_at
    return isListed ? toRegisterRow(record) : null
  }

  function fetchServerPage(page: number, signal: AbortSignal, updatedAfter?: string | null) {
    const { record_status, gender, symptoms_present, referral_created, sync_status } = filters
    const { from, to } = registerDateBounds(registerDateRange(filters))
    const query = {
      user_id: user.id,
      page,
      per_page: PR_SERVER_PAGE,
      sort_by: 'captured_at',
      sort_dir: 'desc',
      record_status,
      gender,
      symptoms_present,
      referral_created,
      sync_status,
      temp_min: filters.tempPreset ?? (filters.showFeverOnly ? FEVER_THRESHOLD_C : null),
      search: search().query.value.trim(),
      date_from: utcDate(from),
      date_to: utcDate(to),
      updated_after: updatedAfter,
    }
    return fetchListPage('/primary-records', 'screening', query, signal)
  }

  const list = useRegisterRows({
    logTag: '[PR]',
    localPageSize: PR_LOCAL_PAGE,
    readStored: keptRows(STORE, rowOfPost),
    async readNewest() {
      const records = await newestRecords(STORE, 'captured_at', PR_LOCAL_PAGE)
      return records.flatMap(record => rowOfPost(record) ?? [])
    },
    inOrder: newestFirst,
    filters,
    search,
    matcher: () => filterLocalRecords(filters, search().applied.value),
    fetchServerPage,
    writeServerItemsToIdb,
    toListedRow,
    onFirstServerPage() {
      stampPull()
      void figures.loadServerStats()
      void figures.loadServerTrend()
    },
  })
  const { paging } = list

  watch(filters, figures.dropStatsUnderWay)

  /** Only the first page of what has changed, under the filters of the moment. */
  async function backgroundServerSync(signal: AbortSignal) {
    const page = await fetchServerPage(1, signal, deviceStorage.get(stampKey))
    if (!page?.items.length) return
    await list.mergeIntoList(page.items, signal)
    stampPull()
    await list.refreshIdbStats()
    void figures.loadServerStats()
    console.debug(`[PR] Background sync: ${page.items.length} records updated`)
  }

  return {
    list,
    figures,
    /** Without a post the phone holds none of its own to count: the loaded rows then stand in. */
    counters: computed(() => {
      const held = list.stored.value ?? []
      const counted = user.poe_code ? held : list.rows.value
      return {
        ...countScreenings(counted, withinDays(registerDateRange(filters))),
        ...countUploads(held),
      }
    }),
    remainingOnServer: computed(() =>
      Math.max(0, paging.serverTotal - (paging.serverPage - 1) * PR_SERVER_PAGE),
    ),
    backgroundServerSync,
  }
}

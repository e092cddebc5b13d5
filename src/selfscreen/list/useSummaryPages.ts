import { computed, type Ref, ref, shallowRef } from 'vue'
import { isRecord, recordList } from '@/records/guards'
import { deviceStorage } from '@/records/keyValueStorage'
import { dedupeBy } from '@/records/lists'
import { number, row, text } from '@/records/rowReader'
import { type JsonAnswer, requestJson } from '@/records/server/requestJson'
import { isFlagSet } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { readSummary, type SelfScreeningSummary } from '../selfScreeningSummary'
import { cacheSummaries, readCachedSummaries } from '../summaryCache'
import { countKpis, type Kpis, mergeKpis } from './listFigures'
import { filterQuery, filterSummaries, type ListFilters } from './listFilters'
import type { DateWindow, LoadError } from './listWords'

const PAGE_SIZE = 50
const SAVED_AT_KEY = 'ss.list.savedAt'

const readPage = row({
  rows: rows => recordList(rows)?.map(readSummary) ?? [],
  window: row({ from: text, to: text, all: isFlagSet }),
  page: number,
  pages: number,
})

/** The rows of the list: from the server page by page, and from the phone where that fails. */
export function useSummaryPages(filters: Readonly<Ref<ListFilters>>) {
  const user = useUser()
  const pages = useLatest()
  const cache = useLatest()
  const rows = shallowRef<SelfScreeningSummary[]>([])
  /** The filters by which the server chose the rows; null for rows from the phone. */
  const loadedKey = ref<string | null>(null)
  const lastPage = ref(1)
  const askedPage = ref(1)
  const hasMore = ref(false)
  const online = ref(isOnline.value)
  const error = shallowRef<LoadError | null>(null)
  const dateWindow = shallowRef<DateWindow | null>(null)
  const serverKpis = shallowRef<Kpis | null>(null)
  const savedAt = ref(Number(deviceStorage.get(SAVED_AT_KEY)) || 0)

  const filterKey = computed(() => JSON.stringify(filterQuery(filters.value)))
  const isChosenByServer = computed(() => loadedKey.value === filterKey.value)
  const shownRows = computed(() =>
    isChosenByServer.value ? rows.value : filterSummaries(rows.value, filters.value),
  )
  /** Null while neither the server nor a copy has told them. */
  const kpis = computed(() =>
    serverKpis.value?.total || rows.value.length === 0 ? serverKpis.value : countKpis(rows.value),
  )
  const loadingMore = computed(() => pages.loading.value && askedPage.value > 1)

  function showCached(cached: SelfScreeningSummary[]) {
    rows.value = cached
    loadedKey.value = null
  }

  /** Once: only a page of the server adds to the cache, and that page then takes its place. */
  async function loadCache() {
    if (cache.loading.value || (loadedKey.value === null && rows.value.length > 0)) return
    await cache.run(signal => readCachedSummaries(user, signal, showCached))
  }

  function loadPage(page: number) {
    const key = filterKey.value
    const query = { user_id: user.id, per_page: PAGE_SIZE, page, ...filterQuery(filters.value) }
    askedPage.value = page
    return pages.run(
      signal => requestJson('/self-screenings', { query, signal }),
      answer => takeAnswer(answer, page, key),
    )
  }

  function takeAnswer({ failure, status, message, data }: JsonAnswer, page: number, key: string) {
    online.value = !failure
    error.value = null
    if (isRecord(data) && recordList(data.rows)) takePage(data, page, key)
    else if (!failure) error.value = { status, message }
    else if (page === 1) void loadCache()
  }

  function takePage(data: Record<string, unknown>, page: number, key: string) {
    cache.cancel()
    const sent = readPage(data)
    const all = page === 1 ? sent.rows : [...rows.value, ...sent.rows]
    rows.value = dedupeBy(all, ({ public_ref }) => public_ref)
    serverKpis.value = mergeKpis(serverKpis.value ?? countKpis([]), data.kpis)
    if (sent.window.from || sent.window.all) dateWindow.value = sent.window
    loadedKey.value = key
    lastPage.value = page
    hasMore.value = (sent.page ?? page) < (sent.pages ?? 1)
    if (page === 1) {
      savedAt.value = Date.now()
      deviceStorage.set(SAVED_AT_KEY, String(savedAt.value))
    }
    void cacheSummaries(sent.rows, user)
  }

  /** A later page cannot follow rows that were chosen otherwise. */
  function loadMore() {
    if (!loadingMore.value) void loadPage(isChosenByServer.value ? lastPage.value + 1 : 1)
  }

  return {
    rows,
    shownRows,
    filterKey,
    kpis,
    dateWindow,
    lastPage,
    hasMore,
    online,
    error,
    savedAt,
    loading: computed(() => pages.loading.value || cache.loading.value),
    loadingMore,
    loadCache,
    loadFirstPage: () => loadPage(1),
    loadMore,
  }
}

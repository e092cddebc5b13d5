import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { isRecord, recordList } from '@/records/guards'
import { deviceStorage } from '@/records/keyValueStorage'
import { dedupeBy, pagesToAskAgain } from '@/records/lists'
import { number, row, text } from '@/records/rowReader'
import { askPatiently } from '@/records/server/askPatiently'
import type { JsonAnswer } from '@/records/server/requestJson'
import { addDays, serverToday } from '@/records/time/calendar'
import { isFlagSet } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import type { Reloading } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { readSummary, type SelfScreeningSummary } from '../selfScreeningSummary'
import { cacheSummaries, readCachedSummaries } from '../summaryCache'
import { countKpis, type Kpis, mergeKpis } from './listFigures'
import {
  filterQuery,
  filterSummaries,
  hasFilter,
  type ListFilters,
  withAllWords,
} from './listFilters'
import type { DateWindow, LoadError } from './listWords'

const PAGE_SIZE = 50
const SAVED_AT_KEY = 'ss.list.savedAt'
/** The user whose whole list the phone has read. */
const WHOLE_FOR_KEY = 'ss.list.wholeFor'
/** What the server's list covers unless it says otherwise. */
const USUAL_DAYS = 30

const readPage = row({
  rows: rows => recordList(rows)?.map(readSummary) ?? [],
  window: row({ from: text, to: text, all: isFlagSet }),
  page: number,
  pages: number,
  total: number,
})

type Page = ReturnType<typeof readPage> & { kpis: unknown }

/** Null whenever the server does not give it. */
function pageOf({ data }: JsonAnswer): Page | null {
  return isRecord(data) && recordList(data.rows) ? { ...readPage(data), kpis: data.kpis } : null
}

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
  const isCopyWhole = ref(deviceStorage.get(WHOLE_FOR_KEY) === String(user.id))
  let lastTotal = 0

  const filterKey = computed(() => JSON.stringify(filterQuery(filters.value)))
  const isChosenByServer = computed(() => loadedKey.value === filterKey.value)
  /** The phone keeps those of earlier months, too. */
  const rowsOfPeriod = computed(() => {
    const { from, all } = dateWindow.value ?? { from: addDays(serverToday(), 1 - USUAL_DAYS) }
    return all ? rows.value : rows.value.filter(({ created_at }) => (created_at ?? from) >= from)
  })
  const shownRows = computed(() => {
    if (isChosenByServer.value) return withAllWords(rows.value, filters.value.q)
    return filterSummaries(filters.value.q ? rows.value : rowsOfPeriod.value, filters.value)
  })
  const areKpisTold = computed(() => Boolean(serverKpis.value?.total) || rows.value.length === 0)
  /** Null while neither the server nor a copy has told them. */
  const kpis = computed(() =>
    areKpisTold.value ? serverKpis.value : countKpis(rowsOfPeriod.value),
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

  // What was asked for other filters may no longer answer.
  watch(filterKey, pages.cancel, { flush: 'sync' })

  function requestPage(page: number, signal: AbortSignal, goOn: () => void) {
    const query = { user_id: user.id, per_page: PAGE_SIZE, page, ...filterQuery(filters.value) }
    return askPatiently('/self-screenings', { query, signal }, goOn)
  }

  /** The page, and before its rows those that have moved onto earlier pages since. */
  async function askFor(page: number, signal: AbortSignal, goOn: () => void) {
    const answer = await requestPage(page, signal, goOn)
    const sent = pageOf(answer)
    const left = lastTotal - (sent?.total ?? lastTotal)
    for (const before of pagesToAskAgain(page, left, PAGE_SIZE)) {
      const again = await requestPage(before, signal, goOn)
      const moved = pageOf(again)
      if (!moved) return { answer: again, sent: null }
      sent?.rows.unshift(...moved.rows)
    }
    return { answer, sent }
  }

  function loadPage(page: number) {
    const key = filterKey.value
    askedPage.value = page
    return pages.run(
      (signal, goOn) => askFor(page, signal, goOn),
      ({ answer, sent }) => takeAnswer(answer, sent, page, key),
      { onLate: goOnWithCopy },
    )
  }

  /** Reads all loaded pages anew, and shows them at once. Other filters begin with the first page. */
  async function reload(how?: Reloading) {
    // Somebody waits for what is being read.
    if (how?.silent && pages.loading.value) return
    const key = filterKey.value
    const count = isChosenByServer.value ? lastPage.value : 1
    askedPage.value = 1
    await pages.run(
      async (signal, goOn) => {
        const read = []
        for (let page = 1; page <= count; page += 1) {
          const answer = await requestPage(page, signal, goOn)
          const sent = pageOf(answer)
          if (!sent) return [{ answer, sent, page }]
          read.push({ answer, sent, page })
        }
        return read
      },
      read => {
        for (const { answer, sent, page } of read) takeAnswer(answer, sent, page, key)
      },
      { ...how, onLate: goOnWithCopy },
    )
  }

  /** As without an answer, which may still come. */
  function goOnWithCopy() {
    online.value = false
    error.value = null
    if (!isChosenByServer.value) void loadCache()
  }

  function takeAnswer(
    { failure, status, message }: JsonAnswer,
    sent: Page | null,
    page: number,
    key: string,
  ) {
    if (failure) return goOnWithCopy()
    online.value = true
    error.value = null
    if (sent) return takePage(sent, page, key)
    error.value = { status, message }
    if (!isChosenByServer.value) void loadCache()
  }

  function takePage(sent: Page, page: number, key: string) {
    cache.cancel()
    const all = page === 1 ? sent.rows : [...rows.value, ...sent.rows]
    rows.value = dedupeBy(all, ({ public_ref }) => public_ref)
    serverKpis.value = mergeKpis(serverKpis.value ?? countKpis([]), sent.kpis)
    if (sent.window.from || sent.window.all) dateWindow.value = sent.window
    loadedKey.value = key
    lastPage.value = page
    lastTotal = sent.total ?? 0
    hasMore.value = (sent.page ?? page) < (sent.pages ?? 1)
    if (!hasFilter(filters.value) && !filters.value.q) {
      isCopyWhole.value = !hasMore.value
      deviceStorage.set(WHOLE_FOR_KEY, hasMore.value ? '' : String(user.id))
    }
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
    /** Whether the server has answered for the filters as they are now. */
    isChosenByServer,
    filterKey,
    kpis,
    /** The figures count a part of the list. */
    areKpisPartial: computed(() => !areKpisTold.value && !isCopyWhole.value),
    dateWindow,
    hasMore,
    online,
    error,
    savedAt,
    loading: computed(() => pages.loading.value || cache.loading.value),
    loadingMore,
    loadCache,
    reload,
    loadMore,
  }
}

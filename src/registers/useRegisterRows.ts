import { computed, type Ref, reactive, ref, shallowRef, triggerRef, watch } from 'vue'
import { deviceStorage } from '@/records/keyValueStorage'
import { pagesToAskAgain } from '@/records/lists'
import { errorText } from '@/records/logger/errorText'
import type { SyncRecord } from '@/records/sync'
import { serverToday } from '@/records/time/calendar'
import { serverNowMs } from '@/records/time/clock'
import { sqlTimestamp } from '@/records/time/timestamps'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import type { ListedRow, ListPage } from './listedRows'
import { type RegisterRow, scanForDamagedRecords, syncFieldsOf, withLatestTries } from './rowSync'

const LIST_CAP = 300
/** Between the server's clock and what a phone knows of it. */
const CLOCK_MARGIN_MS = 2000
const MOST_PAGES_A_PULL = 20

/** The search as it is typed, and as the list has taken it. */
export type RegisterSearch = () => Record<'query' | 'applied', Ref<string>>

/** What a register does in its own way. */
interface RowRules<Row, Stored> {
  logTag: string
  /** Of the phone's pages and of the server's. */
  pageSize: number
  /** The post's rows in any order, and the very same list until the store is written to. */
  readStored(): Promise<readonly Row[]>
  /** Some of the newest of them, to show while a large store is being read. */
  readNewest?(): Promise<Row[]>
  inOrder(rows: readonly Row[]): Row[]
  filters: object
  search: RegisterSearch
  /** The test of a row against the filters and the search as they are now. */
  matcher(): (row: Row) => boolean
  /** A page of what matches the filters and the search; `goOn` ends the wait for it. */
  fetchServerPage(page: number, signal: AbortSignal, goOn: () => void): Promise<ListPage | null>
  /** A page of all that has changed since a time of the server. */
  fetchChanges(page: number, signal: AbortSignal, since: string | null): Promise<ListPage | null>
  /** Where the phone notes up to when it has heard of all changes. */
  markerKey: string
  writeServerItemsToIdb(items: ListedRow[]): Promise<{ row: ListedRow; record: Stored | null }[]>
  toListedRow(item: ListedRow, stored: Stored | null): Row
  /** Runs when the server has told something new. */
  onServerRows?(): void
}

/** The server's time now, as it is asked for changes. */
const serverStamp = () => sqlTimestamp(serverNowMs() - CLOCK_MARGIN_MS)

const firstPages = (filterKey: string) => ({
  filterKey,
  localOffset: 0,
  hasMoreLocal: true,
  serverPage: 1,
  hasMoreServer: true,
})

/** The rows of a register: the phone's at once, page by page, and the server's as they come. */
export function useRegisterRows<Row extends RegisterRow, Stored extends SyncRecord>(
  rules: RowRules<Row, Stored>,
) {
  const filterKey = () => JSON.stringify([rules.filters, rules.search().query.value])
  /** What has come into the list since it began, in order. */
  const loaded = shallowRef<Row[]>([])
  /** All that the server has told. Of a user without a post the phone shows no other copy. */
  const told = new Map<string, Row>()
  /** All that the phone holds of the post, in order; null until it has been read. */
  const stored = shallowRef<Row[] | null>(null)
  const paging = reactive({ ...firstPages(''), serverTotal: 0, olderShown: false })
  /** The oldest row that somebody has asked for. */
  const lastAsked = ref('')
  /** A full list gives up its newest rows once somebody has asked for older ones. */
  const rows = computed(() => {
    const isLast = (row: Row) => row.client_uuid === lastAsked.value
    const end = paging.olderShown ? loaded.value.findIndex(isLast) + 1 : 0
    return loaded.value.slice(Math.max(0, end - LIST_CAP), Math.max(end, LIST_CAP))
  })
  const storedSet = computed(() => new Set(stored.value))
  const storedMatches = computed(() => (stored.value ?? []).filter(rules.matcher()))
  const held = computed(() => {
    const all = stored.value?.length ? stored.value : rules.inOrder([...told.values()])
    // A search begins with stored rows, and must not wait for all of them to be ordered again.
    if (loaded.value.every(row => storedSet.value.has(row))) return all
    const inList = loadedByKey()
    const others = all.filter(({ client_uuid }) => !inList.has(client_uuid))
    return rules.inOrder([...loaded.value, ...others])
  })
  /** A reload runs and has nothing to show yet. */
  const loading = ref(true)
  const serverFailed = ref(false)
  const hasFailed = computed(() => serverFailed.value && isOnline.value)
  const reloads = useLatest()
  const morePages = useLatest()
  let lastRead: readonly Row[] | undefined
  let lastTotals: readonly number[] = []
  let dayCounted = serverToday()

  function warn(operation: string, error: unknown) {
    console.warn(`${rules.logTag} ${operation}`, errorText(error))
  }

  /** Counters and attention rows follow. A failure leaves them as they were. */
  async function refreshIdbStats() {
    try {
      const read = await rules.readStored()
      if (read !== lastRead) {
        stored.value = rules.inOrder(read)
        loaded.value = withLatestTries(loaded.value, read)
      } else if (dayCounted !== serverToday()) {
        // A new day has other rows of today, though none has changed.
        triggerRef(stored)
      }
      lastRead = read
      dayCounted = serverToday()
    } catch (error) {
      warn('refreshIdbStats', error)
    }
    stored.value ??= []
    return stored.value
  }

  /** The next of the matches among the phone's rows. */
  function readIdbPage(found: readonly Row[]) {
    const end = paging.localOffset + rules.pageSize
    const page = found.slice(paging.localOffset, end)
    Object.assign(paging, { localOffset: end, hasMoreLocal: found.length > end })
    return page
  }

  /** Answers at once, from the rows as they were read last. */
  function showFirstPage(found: readonly Row[] = storedMatches.value) {
    Object.assign(paging, { localOffset: 0, olderShown: false })
    const page = readIdbPage(found)
    if (page.length > 0) loading.value = false
    // Where the phone has no match, the shown ones are the server's.
    loaded.value = page.length > 0 ? page : rowsOfServer().filter(rules.matcher())
  }

  /** The loaded ones, and with them those that a server out of reach cannot tell again. */
  function rowsOfServer() {
    for (const row of loaded.value) told.set(row.client_uuid, row)
    const isReached = isOnline.value && !serverFailed.value
    return isReached || stored.value?.length ? loaded.value : held.value
  }

  /** Reaches as far as the page that somebody has asked for; a pull may have brought older rows. */
  function show(list: Iterable<Row>, asked: readonly { client_uuid: string }[] = []) {
    loaded.value = rules.inOrder([...list])
    const keys = new Set(asked.map(({ client_uuid }) => client_uuid))
    const last = loaded.value.findLastIndex(({ client_uuid }) => keys.has(client_uuid))
    if (last < LIST_CAP) return
    lastAsked.value = loaded.value[last]?.client_uuid ?? ''
    paging.olderShown = true
  }

  const loadedByKey = () => new Map(loaded.value.map(row => [row.client_uuid, row]))

  /**
   * Stores the server's rows and shows them, each with the sync state of its stored record. False when
   * the phone could not store them: they show all the same, and have to be asked for again.
   */
  async function mergeIntoList(items: ListedRow[], signal: AbortSignal, asked?: ListedRow[]) {
    let areStored = true
    const written = await rules.writeServerItemsToIdb(items).catch(error => {
      warn('writeServerItemsToIdb', error)
      areStored = false
      return items.map(row => ({ row, record: null }))
    })
    if (signal.aborted) return areStored
    const shown = loadedByKey()
    const matches = rules.matcher()
    for (const { row, record } of written) {
      const before = shown.get(row.client_uuid)
      const sync = syncFieldsOf(record ?? before ?? { sync_status: 'SYNCED' })
      const now = { ...rules.toListedRow(row, record), ...sync }
      told.set(row.client_uuid, now)
      if (before || matches(now)) shown.set(row.client_uuid, now)
    }
    show(shown.values(), asked)
    return areStored
  }

  async function fetchPage(page: number, signal: AbortSignal, goOn: () => void) {
    const answer = await rules.fetchServerPage(page, signal, goOn)
    if (!signal.aborted) serverFailed.value = !answer
    return answer
  }

  function notePage(asked: number, { total, totals = [total], page, pages }: ListPage) {
    lastTotals = totals
    Object.assign(paging, {
      serverTotal: total,
      serverPage: asked + 1,
      hasMoreServer: page < pages,
    })
  }

  async function showStored(signal: AbortSignal) {
    if (!stored.value && rules.readNewest) {
      // The whole read that follows tells of a store that fails.
      const newest = await rules.readNewest().catch(() => [])
      if (signal.aborted) return
      showFirstPage(rules.inOrder(newest).filter(rules.matcher()))
    }
    await refreshIdbStats()
    if (!signal.aborted) showFirstPage()
  }

  /** The loaded rows as they are now, with those that have come to the phone since. */
  async function showStoredAgain(signal: AbortSignal) {
    const held = await refreshIdbStats()
    if (signal.aborted) return
    const matches = rules.matcher()
    const shown = loadedByKey()
    let room = paging.localOffset
    for (const row of held) {
      const isNext = room > 0 && matches(row)
      if (isNext) room -= 1
      if (isNext || shown.has(row.client_uuid)) shown.set(row.client_uuid, row)
    }
    show(shown.values())
  }

  function goOnWithoutAnswer() {
    serverFailed.value = true
    loading.value = false
  }

  /** Shows the phone's rows by `showHeld`, and then the server's first page. */
  function load(showHeld: (signal: AbortSignal) => Promise<void>) {
    return reloads.run(
      async (signal, goOn) => {
        const startedAt = serverStamp()
        const asked = isOnline.value ? fetchPage(1, signal, () => shown.then(goOn)) : null
        const shown = showHeld(signal)
        await shown
        const page = await asked
        if (!page || signal.aborted) return
        // Further pages that have been loaded stay so.
        if (paging.serverPage <= 2) notePage(1, page)
        const areStored = await mergeIntoList(page.items, signal)
        if (signal.aborted) return
        const isFirst = !deviceStorage.get(rules.markerKey)
        if (isFirst && areStored) deviceStorage.set(rules.markerKey, startedAt)
        rules.onServerRows?.()
        await refreshIdbStats()
      },
      () => (loading.value = false),
      { onLate: goOnWithoutAnswer },
    )
  }

  /** Begins again with the newest rows. False when a later reload has taken its place. */
  function reloadRegister() {
    const hasOtherFilters = paging.filterKey !== filterKey()
    morePages.cancel()
    // What was asked for other filters may no longer answer.
    if (hasOtherFilters) reloads.cancel()
    loading.value = true
    Object.assign(paging, firstPages(filterKey()))
    if (hasOtherFilters && stored.value) showFirstPage()
    return load(showStored)
  }

  /** Brings the rows up to date where they stand. A reload under way does so by itself. */
  async function followRegister() {
    if (paging.filterKey !== filterKey()) await reloadRegister()
    else if (!reloads.loading.value) await load(showStoredAgain)
  }

  /** Takes in all that has changed on the server since the last time, whatever the filters. */
  async function backgroundServerSync(signal: AbortSignal) {
    const since = deviceStorage.get(rules.markerKey)
    const startedAt = serverStamp()
    const items: ListedRow[] = []
    let isComplete = false
    for (let page = 1; page <= MOST_PAGES_A_PULL && !isComplete; page += 1) {
      const answer = await rules.fetchChanges(page, signal, since)
      if (!answer) break
      items.push(...answer.items)
      // After weeks away the newest changes must do, or each pull would begin anew.
      isComplete = !since || page >= Math.min(answer.pages, MOST_PAGES_A_PULL)
    }
    if (signal.aborted) return
    const areStored = items.length === 0 || (await mergeIntoList(items, signal))
    if (signal.aborted) return
    if (isComplete && areStored) deviceStorage.set(rules.markerKey, startedAt)
    if (items.length === 0) return
    rules.onServerRows?.()
    await refreshIdbStats()
  }

  /** A change that a reload has taken along starts no second one. */
  async function reloadForNewFilters() {
    if (paging.filterKey !== filterKey()) await reloadRegister()
  }
  watch(rules.filters, reloadForNewFilters)

  async function loadMore(signal: AbortSignal, goOn: () => void) {
    // Going on where other filters left off would pass over the first matches.
    if (paging.filterKey !== filterKey()) Object.assign(paging, firstPages(filterKey()))
    if (paging.hasMoreLocal) {
      await refreshIdbStats()
      if (signal.aborted) return
      const page = readIdbPage(storedMatches.value)
      const shown = new Set(rows.value.map(({ client_uuid }) => client_uuid))
      if (page.some(({ client_uuid }) => !shown.has(client_uuid))) {
        const known = loadedByKey()
        const added = page.filter(({ client_uuid }) => !known.has(client_uuid))
        return show([...loaded.value, ...added], page)
      }
    }
    if (!paging.hasMoreServer || !isOnline.value) return
    const asked = paging.serverPage
    const page = await fetchPage(asked, signal, goOn)
    if (!page || signal.aborted) return
    const items = [...page.items]
    const totals = page.totals ?? [page.total]
    const left = Math.max(...lastTotals.map((total, list) => total - (totals[list] ?? total)))
    for (const before of pagesToAskAgain(asked, left, rules.pageSize)) {
      const again = await fetchPage(before, signal, goOn)
      if (!again || signal.aborted) return
      items.push(...again.items)
    }
    notePage(asked, page)
    await mergeIntoList(items, signal, page.items)
    void refreshIdbStats()
  }

  return {
    rows,
    /** Those of the rows that match the filters and the search. */
    filtered: computed(() => rows.value.filter(rules.matcher())),
    stored,
    /** Every row that the phone could show, on the screen or not. */
    held,
    /** Those that match the filters and the search: what a file holds. */
    matches: computed(() =>
      held.value === stored.value ? storedMatches.value : held.value.filter(rules.matcher()),
    ),
    /** The list shows all matches that there are. */
    isWhole: computed(
      () => !paging.hasMoreLocal && !paging.hasMoreServer && loaded.value.length <= LIST_CAP,
    ),
    attentionRows: computed(() => scanForDamagedRecords(stored.value ?? [])),
    paging,
    loading,
    canLoadMore: computed(() => paging.hasMoreLocal || (paging.hasMoreServer && isOnline.value)),
    /** Nobody has answered yet for the filters and the search as they are now. */
    isUnanswered: computed(() => loading.value || paging.filterKey !== filterKey()),
    /** The server gave nothing when it was last asked for a page. */
    hasFailed,
    reloading: reloads.loading,
    loadingMore: morePages.loading,
    refreshIdbStats,
    showFirstPage: () => showFirstPage(),
    reloadRegister,
    followRegister,
    backgroundServerSync,
    reloadForNewFilters,
    async loadMoreRows() {
      if (!morePages.loading.value)
        await morePages.run(loadMore, undefined, { onLate: goOnWithoutAnswer })
    },
    changeRow(clientUuid: string, changes: Partial<Row> | RegisterRow) {
      loaded.value = loaded.value.map(row =>
        row.client_uuid === clientUuid ? { ...row, ...changes } : row,
      )
    },
  }
}

export type RegisterRows<Row extends RegisterRow> = ReturnType<typeof useRegisterRows<Row, never>>

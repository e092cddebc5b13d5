import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { dedupeBy } from '@/records/lists'
import { logger } from '@/records/logger/logger'
import { useLatest } from '@/shell/screen/useLatest'
import { useView } from '@/shell/screen/useView'
import { type FollowupAnswer, followupApiRequest, reportFailedLoad } from '../followupApi'
import {
  FOLLOWUP_GROUPS,
  type FollowupGroup,
  type FollowupSummary,
  isPage,
  isSummary,
  readPage,
  readSummary,
  type TravellerFollowup,
} from '../travellerFollowup'

const PAGE_SIZE = 50

export type FollowupGroups = ReturnType<typeof useFollowupGroups>

interface FollowupGroupState {
  rows: readonly TravellerFollowup[]
  /** Of the next page; empty before the first and after the last. */
  cursor: string
  /** A first page has arrived. */
  loaded: boolean
  done: boolean
  /** Somebody has joined the group, so it is loaded anew when it is next chosen. */
  stale: boolean
  error: string
  /** The group's size at the server. */
  count: number
}

const FRESH: FollowupGroupState = {
  rows: [],
  cursor: '',
  loaded: false,
  done: false,
  stale: false,
  error: '',
  count: 0,
}

/** The server's counts, and the travellers of each group a page at a time. */
export function useFollowupGroups() {
  const current = ref<FollowupGroup>('overdue')
  const summary = shallowRef<FollowupSummary | null>(null)
  const summaryError = ref('')
  const states = shallowReactive(new Map<FollowupGroup, FollowupGroupState>())
  const summaryLoad = useLatest()
  const pageLoad = useLatest()
  const lastAsked = ref<FollowupGroup | null>(null)
  /** On coming to the screen, the counts decide which group is shown first. */
  let isArriving = false

  const stateOf = (key: FollowupGroup) => states.get(key) ?? FRESH
  const change = (key: FollowupGroup, changes: Partial<FollowupGroupState>) =>
    states.set(key, { ...stateOf(key), ...changes })

  const group = computed(() => stateOf(current.value))
  const groupLoading = computed(() => pageLoad.loading.value && lastAsked.value === current.value)

  const { isShown } = useView({
    enter() {
      isArriving = true
      void refresh()
    },
    leave() {
      summaryLoad.cancel()
      pageLoad.cancel()
    },
  })

  async function refresh() {
    pageLoad.cancel()
    states.clear()
    await loadSummary()
  }

  async function loadSummary() {
    if (!isShown.value) return
    summaryError.value = ''
    const startedAt = performance.now()
    const ask = (signal: AbortSignal) =>
      followupApiRequest(['queue'], { query: { summary: 1 }, signal, isWhole: isSummary })
    const isNewest = await summaryLoad.run(ask, answer => {
      if (answer.failure) summaryError.value = reportFailedLoad('summary', answer.failure)
      else takeSummary(readSummary(answer.body), performance.now() - startedAt)
    })
    if (isNewest && !summaryError.value) await fillGroup()
  }

  function takeSummary(read: FollowupSummary, tookMs: number) {
    summary.value = read
    logger.timing('followup', 'summary', tookMs, read.counts)
    if (isArriving) current.value = read.counts.overdue > 0 ? 'overdue' : 'due_today'
    isArriving = false
  }

  /** A group that holds nobody is not empty until the server has no page left. */
  async function fillGroup() {
    const { rows, error } = group.value
    if (rows.length === 0 && !error && !groupLoading.value) await loadMore()
  }

  async function loadMore() {
    const key = current.value
    const { done, cursor } = stateOf(key)
    if (done || !isShown.value) return
    const snapshot = summary.value?.snapshot
    if (snapshot) {
      const rows = snapshot.get(key) ?? []
      return void states.set(key, { ...FRESH, rows, count: rows.length, loaded: true, done: true })
    }
    change(key, { error: '' })
    lastAsked.value = key
    const query = { group: key, limit: PAGE_SIZE, cursor }
    const isNewest = await pageLoad.run(
      signal => followupApiRequest(['queue'], { query, signal, isWhole: isPage }),
      answer => change(key, withPage(key, answer)),
    )
    // A cursor that stands still would be asked for without end.
    if (isNewest && stateOf(key).cursor !== cursor) await fillGroup()
  }

  function withPage(key: FollowupGroup, answer: FollowupAnswer): Partial<FollowupGroupState> {
    if (answer.failure) return { error: reportFailedLoad('page', answer.failure, { group: key }) }
    const { cursor, count, ...page } = readPage(answer.data)
    const rows = dedupeBy([...stateOf(key).rows, ...page.rows], row => row.id)
    return { rows, cursor, done: !cursor, count: count > 0 ? count : rows.length, loaded: true }
  }

  function reloadGroup() {
    states.delete(current.value)
    return loadMore()
  }

  function choose(key: FollowupGroup) {
    if (key === current.value) return
    current.value = key
    const { loaded, stale } = group.value
    void (!loaded || stale ? reloadGroup() : fillGroup())
  }

  /** Files a traveller where the server says that they now stand; without a bucket, nowhere. */
  async function moveFollowupRow({ id }: TravellerFollowup, bucket: unknown) {
    for (const key of FOLLOWUP_GROUPS) {
      const { rows, count } = stateOf(key)
      const others = rows.filter(row => row.id !== id)
      const isHeld = others.length < rows.length
      if (isHeld && key !== bucket) change(key, { rows: others, count: Math.max(count - 1, 0) })
      if (!isHeld && key === bucket) change(key, { stale: true })
    }
    await loadSummary()
  }

  return {
    current,
    group,
    groupLoading,
    summary,
    summaryError,
    summaryLoading: summaryLoad.loading,
    refresh,
    loadSummary,
    loadMore,
    reloadGroup,
    choose,
    moveFollowupRow,
  }
}

import { useTimeoutFn } from '@vueuse/core'
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import type { ReferralPriority } from '@/records/kinds/codes'
import { getServerSkewMs } from '@/records/time/clock'
import { groupReferralQueue } from '../grouping'
import type { QueueList } from '../queueList'
import { matchesSearch, type QueueRow } from '../queueRow'

export type QueueFilter = 'ALL' | 'OPEN' | 'CRITICAL' | 'IN_PROGRESS' | 'CLOSED' | 'DAMAGED'

const MINUTE_MS = 60_000
const SEARCH_DELAY_MS = 300
const MOST_CLOSED_CARDS = 100

/** Whole minutes since the referral, by the server's clock; 0 when its time does not read. */
export function ageOf({ waitingSinceMs }: QueueRow, clockMs: number) {
  if (!waitingSinceMs) return 0
  return Math.max(0, Math.floor((clockMs + getServerSkewMs() - waitingSinceMs) / MINUTE_MS))
}

/** Which cards stand where, by the tab and the search. `checked` holds rows with an open state. */
export function useBoard(
  list: QueueList,
  checked: ReadonlyMap<string, unknown>,
  clockMs: Readonly<Ref<number>>,
) {
  const queueFilter = ref<QueueFilter>('ALL')
  const searchInput = ref('')
  const searchQuery = ref('')
  const detail = shallowRef<QueueRow | null>(null)

  const takeSearch = () => (searchQuery.value = searchInput.value.trim())
  const searchTimer = useTimeoutFn(takeSearch, SEARCH_DELAY_MS, { immediate: false })
  watch(searchInput, typed => (typed ? searchTimer.start() : takeSearch()))
  const searchWords = computed(() => searchQuery.value.toLowerCase().split(/\s+/).filter(Boolean))

  /** A referral that turned out closed on opening stays where it was, and says so. */
  const staysInPlace = (row: QueueRow) =>
    row.notification_status === 'CLOSED' && checked.has(row.notification_uuid)

  function isInTab(row: QueueRow) {
    const filter = queueFilter.value
    const status = row.notification_status
    if (filter === 'ALL' || filter === 'DAMAGED') return status !== 'CLOSED' || staysInPlace(row)
    return filter === 'CRITICAL' ? status === 'OPEN' && row.priority === filter : status === filter
  }

  const filteredRows = computed(() =>
    list.queueRows.value.filter(row => isInTab(row) && matchesSearch(row, searchWords.value)),
  )

  const minuteMs = computed(() => Math.ceil(clockMs.value / MINUTE_MS) * MINUTE_MS)

  const sections = computed(() => {
    const isClosedTab = queueFilter.value === 'CLOSED'
    // Two referrals of the same age in minutes must not change places as the clock moves on.
    const direction = isClosedTab ? -1 : 1
    const rows = [...filteredRows.value].sort(
      (a, b) => direction * (a.waitingSinceMs - b.waitingSinceMs),
    )
    const { next, older, beingScreened, closed } = groupReferralQueue(
      rows,
      row => ageOf(row, minuteMs.value),
      row => row.notification_status === 'OPEN' || (!isClosedTab && staysInPlace(row)),
    )
    const waiting = (priority: ReferralPriority) =>
      [...next, ...older].filter(row => row.priority === priority)
    return {
      critical: waiting('CRITICAL'),
      high: waiting('HIGH'),
      routine: waiting('NORMAL'),
      beingScreened,
      closed: closed.slice(0, MOST_CLOSED_CARDS),
    }
  })

  /** The sheet follows its referral, which may be claimed or closed elsewhere meanwhile. */
  const detailRow = computed({
    get: () => detail.value && (list.find(detail.value.notification_uuid) ?? detail.value),
    set: row => (detail.value = row),
  })

  function clearFilters() {
    searchInput.value = ''
    queueFilter.value = 'ALL'
  }

  return {
    queueFilter,
    searchInput,
    searchQuery,
    searchWords,
    filteredRows,
    sections,
    detailRow,
    clearFilters,
  }
}

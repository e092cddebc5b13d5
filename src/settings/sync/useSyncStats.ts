import { computed, shallowRef, watch } from 'vue'
import { countWaitingWork, waitingWork } from '@/records/waitingWork'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { useRefusalNews } from '@/shell/screen/useRefusalNews'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import type { ListedRecord } from './recordSource'
import { listRefused } from './refusedRecords'
import { type CentreStats, loadCentreStats, totalsOf } from './storeStats'
import { verdictOf } from './verdict'

/** What the phone holds, as of the last entry, refresh, action or change of what waits. */
export function useSyncStats() {
  const user = useUser()
  const loaded = shallowRef<CentreStats | null>(null)
  const needsAttention = shallowRef<ListedRecord[]>([])
  const { run, cancel, loading } = useLatest()

  async function loadStats() {
    await run(
      async signal => {
        // The figures do not wait for the search for parked records, which walks every store.
        const [stats] = await Promise.all([loadCentreStats(user.poe_code), countWaitingWork()])
        if (signal.aborted) return []
        loaded.value = stats
        return listRefused()
      },
      parked => (needsAttention.value = parked),
    )
  }

  const { isShown } = useView({ enter: loadStats, leave: cancel })
  // The verdict knows at once what the engine has sent; the figures beside it must agree.
  watch(
    () => waitingWork.value?.total,
    () => isShown.value && loadStats(),
  )
  // A refused record goes on waiting: only who has to act on it has changed.
  useRefusalNews(() => isShown.value && loadStats())

  const stores = computed(() => loaded.value?.stores ?? [])
  return {
    stores,
    totals: computed(() => totalsOf(stores.value)),
    failedRows: computed(() => loaded.value?.failedRows ?? []),
    needsAttention,
    /** Null until the first load has answered. */
    verdict: computed(
      () =>
        loaded.value &&
        waitingWork.value &&
        verdictOf(stores.value, waitingWork.value, needsAttention.value.length, isOnline.value),
    ),
    loading,
    loadStats,
  }
}

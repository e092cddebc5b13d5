/*
 * Keeps the number of scans still to be synced, refreshed on entering the view, by a 20-second
 * poll, and whenever a caller runs the returned function.
 */
import { ref } from 'vue'
import { STORES } from '@/records/database/stores'
import { getPendingCounts } from '@/records/sync'
import { usePoll } from '@/shell/screen/usePoll'
import { useView } from '@/shell/screen/useView'

const REFRESH_MS = 20_000

/** How many scans wait on the phone for a connection. */
export function usePendingScans() {
  const pendingScans = ref(0)

  async function refreshPendingCount() {
    const counts = await getPendingCounts()
    // A store that is absent from the counts is shown as 0.
    pendingScans.value = counts.find(({ key }) => key === STORES.SELF_SCREEN_ROUTES)?.pending ?? 0
  }

  useView({ enter: refreshPendingCount })
  usePoll(refreshPendingCount, REFRESH_MS)
  return { pendingScans, refreshPendingCount }
}

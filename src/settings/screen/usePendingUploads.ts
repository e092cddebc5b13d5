import { computed, ref } from 'vue'
import { sumOf } from '@/records/numbers'
import { getPendingCounts } from '@/records/sync'
import { t, tn } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { usePoll } from '@/shell/screen/usePoll'
import { useView } from '@/shell/screen/useView'

const REFRESH_MS = 8000

function pendingText(pending: number, online: boolean) {
  if (pending === 0) return online ? t('All records synced') : t('Offline · all records on device')
  return online
    ? tn(pending, '{n} record pending sync', '{n} records pending sync')
    : tn(pending, 'Offline · {n} record waiting', 'Offline · {n} records waiting')
}

/** How many records the phone has yet to send, as a number and in words. */
export function usePendingUploads() {
  const pending = ref(0)

  async function refreshPendingCount() {
    try {
      pending.value = sumOf(await getPendingCounts(), row => row.pending)
    } catch {
      // The last number stays until the next reading.
    }
  }

  useView({ enter: refreshPendingCount })
  usePoll(refreshPendingCount, REFRESH_MS)
  return { pending, text: computed(() => pendingText(pending.value, isOnline.value)) }
}

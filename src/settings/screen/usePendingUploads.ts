/*
 * Puts the shared count of waiting work into words. Entering the view and a poll both start a new
 * count, and the text is computed from its result and the network state, so it follows either.
 */
import { computed } from 'vue'
import { countWaitingWork, waitingWork } from '@/records/waitingWork'
import { t, tn } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { usePoll } from '@/shell/screen/usePoll'
import { useView } from '@/shell/screen/useView'

const REFRESH_MS = 8000

function pendingText(pending: number | undefined, online: boolean) {
  // Not yet counted differs from 0, which would claim that all is synced.
  if (pending === undefined) return t('Counting…')
  if (pending === 0) return online ? t('All records synced') : t('Offline · all records on device')
  return online
    ? tn(pending, '{n} record pending sync', '{n} records pending sync')
    : tn(pending, 'Offline · {n} record waiting', 'Offline · {n} records waiting')
}

/** How much the phone has yet to send, as a number and in words. */
export function usePendingUploads() {
  const pending = computed(() => waitingWork.value?.total)

  useView({ enter: countWaitingWork })
  usePoll(countWaitingWork, REFRESH_MS)
  return { pending, text: computed(() => pendingText(pending.value, isOnline.value)) }
}

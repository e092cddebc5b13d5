import { computed, onScopeDispose, ref } from 'vue'
import { sumOf } from '@/records/numbers'
import { getPendingCounts, onSyncEvent } from '@/records/sync'
import { countWaitingWork, type WaitingWork, waitingWork } from '@/records/waitingWork'

const QUEUE_EVENTS = ['needs-attention', 'needs-attention-cleared', 'flush-end']

export interface DeviceQueue {
  /** Records that the server refused and a person has to settle. */
  needsAttention: number
  /** Null until it was counted. */
  waiting: WaitingWork | null
}

/** What waits on this device to be sent, kept current by the sync engine's own events. */
export function useDeviceQueue() {
  const needsAttention = ref(0)

  async function refreshDeviceQueue() {
    const [rows] = await Promise.all([getPendingCounts(), countWaitingWork()])
    needsAttention.value = sumOf(rows, row => row.needsAttention)
  }

  onScopeDispose(
    onSyncEvent(event => {
      if (QUEUE_EVENTS.includes(event)) void refreshDeviceQueue()
    }),
  )
  const queue = computed<DeviceQueue>(() => ({
    needsAttention: needsAttention.value,
    waiting: waitingWork.value,
  }))
  return { queue, refreshDeviceQueue }
}

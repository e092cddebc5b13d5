import { onScopeDispose, readonly, ref } from 'vue'
import { getPendingCounts, onSyncEvent } from '@/records/sync'
import { parseSqlTimestamp } from '@/records/time/timestamps'

const QUEUE_EVENTS = ['needs-attention', 'needs-attention-cleared', 'flush-end']

export interface DeviceQueue {
  /** Records that the server refused and a person has to settle. */
  needsAttention: number
  pending: number
  /** Epoch milliseconds, 0 when nothing waits. */
  oldestPendingAt: number
}

/** What waits on this device to be sent, kept current by the sync engine's own events. */
export function useDeviceQueue() {
  const queue = ref<DeviceQueue>({ needsAttention: 0, pending: 0, oldestPendingAt: 0 })

  async function refreshDeviceQueue() {
    try {
      const rows = await getPendingCounts()
      const oldest = rows.flatMap(row => row.oldestPendingAt || []).sort()[0]
      queue.value = {
        needsAttention: rows.reduce((total, row) => total + row.needsAttention, 0),
        pending: rows.reduce((total, row) => total + row.pending, 0),
        oldestPendingAt: parseSqlTimestamp(oldest),
      }
    } catch {
      // The figures stay: the next event of the engine counts again.
    }
  }

  onScopeDispose(
    onSyncEvent(event => {
      if (QUEUE_EVENTS.includes(event)) void refreshDeviceQueue()
    }),
  )
  return { queue: readonly(queue), refreshDeviceQueue }
}

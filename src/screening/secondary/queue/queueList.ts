import { reactive, shallowRef } from 'vue'
import type { SessionUser } from '@/records/access/session'
import type { ReferralNotification } from '@/records/kinds/referral'
import { inListOrder, type QueueRow, toQueueRow } from './queueRow'
import { type DamagedRow, readDamagedRows } from './store/damaged'
import { countClosed, countUnclosed } from './store/storedReferrals'

const QUEUE_ROW_CAP = 1000

const isSameRow = (a: QueueRow, b: QueueRow) =>
  Object.entries(a).every(([field, value]) => Reflect.get(b, field) === value)

/** The rows that the queue holds in memory, and its counters, which are those of the whole store. */
export function createQueueList(user: SessionUser) {
  const queueRows = shallowRef<readonly QueueRow[]>([])
  const damagedRows = shallowRef<readonly DamagedRow[]>([])
  const counts = reactive({
    openCount: 0,
    inProgressCount: 0,
    closedCount: 0,
    criticalOpenCount: 0,
  })

  const byUuid = (rows: readonly QueueRow[]) =>
    new Map(rows.map(row => [row.notification_uuid, row]))

  /** A row that has not changed stays the same object, so that its card is not drawn again. */
  function replace(rows: readonly QueueRow[]) {
    const before = queueRows.value
    const held = byUuid(before)
    const after = rows
      .map(row => {
        const same = held.get(row.notification_uuid)
        return same && (same === row || isSameRow(same, row)) ? same : row
      })
      .sort(inListOrder)
      .slice(0, QUEUE_ROW_CAP)
    if (after.length !== before.length || after.some((row, place) => row !== before[place])) {
      queueRows.value = after
    }
  }

  function merge(rows: readonly QueueRow[]) {
    replace([...byUuid([...queueRows.value, ...rows]).values()])
  }

  function mergeIntoList(stored: readonly ReferralNotification[]) {
    merge(stored.filter(({ deleted_at }) => !deleted_at).map(toQueueRow))
  }

  const find = (uuid: string) => queueRows.value.find(row => row.notification_uuid === uuid)

  function change(uuid: string, changes: Partial<QueueRow>) {
    const row = find(uuid)
    if (row) merge([{ ...row, ...changes }])
  }

  function remove(uuid: string) {
    replace(queueRows.value.filter(row => row.notification_uuid !== uuid))
  }

  async function refreshIdbStats() {
    try {
      Object.assign(counts, await countUnclosed(user))
      counts.closedCount = await countClosed(user)
    } catch (error) {
      console.warn('[NQ] refreshIdbStats', error)
    }
  }

  async function loadDamaged() {
    try {
      damagedRows.value = await readDamagedRows(user)
    } catch (error) {
      console.warn('[NQ] loadDamaged', error)
    }
  }

  return {
    queueRows,
    damagedRows,
    counts,
    find,
    replace,
    merge,
    mergeIntoList,
    change,
    remove,
    refreshIdbStats,
    loadDamaged,
  }
}

export type QueueList = ReturnType<typeof createQueueList>

/** What the queue's operations work on. */
export interface QueueContext {
  user: SessionUser
  list: QueueList
  /** Aborted when the screen ends. */
  ended: AbortSignal
}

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

  /**
   * Rows that the phone had no room for: whatever the store says, they show and count as they came.
   */
  const unstored = new Set<string>()
  const isUnstored = ({ client_uuid }: Pick<ReferralNotification, 'client_uuid'>) =>
    unstored.has(client_uuid)
  const isOfStore = ({ notification_uuid }: QueueRow) => !unstored.has(notification_uuid)
  const unstoredRows = () => queueRows.value.filter(row => !isOfStore(row))

  /** A row that has not changed stays the same object, so that its card is not drawn again. */
  function show(rows: readonly QueueRow[]) {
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

  function put(rows: readonly QueueRow[]) {
    show([...byUuid([...queueRows.value, ...rows]).values()])
  }

  /** Shows a page of the store, and nothing else that the store holds. */
  function replace(stored: readonly QueueRow[]) {
    show([...stored.filter(isOfStore), ...unstoredRows()])
  }

  function merge(stored: readonly QueueRow[]) {
    put(stored.filter(isOfStore))
  }

  /** However far down they stand: a full list makes room for them. */
  function mergeFound(stored: readonly QueueRow[]) {
    const found = byUuid(stored.filter(isOfStore))
    const others = queueRows.value.filter(({ notification_uuid }) => !found.has(notification_uuid))
    show([...others.slice(0, Math.max(0, QUEUE_ROW_CAP - found.size)), ...found.values()])
  }

  const rowsOf = (referrals: readonly ReferralNotification[]) =>
    referrals.filter(({ deleted_at }) => !deleted_at).map(toQueueRow)

  function mergeIntoList(stored: readonly ReferralNotification[]) {
    merge(rowsOf(stored))
  }

  /** Takes in what the server has just told, whether or not it could be stored. */
  function takeReceived(referrals: readonly ReferralNotification[], areStored: boolean) {
    for (const { client_uuid } of referrals) {
      if (areStored) unstored.delete(client_uuid)
      else unstored.add(client_uuid)
    }
    put(rowsOf(referrals))
  }

  const find = (uuid: string) => queueRows.value.find(row => row.notification_uuid === uuid)

  function change(uuid: string, changes: Partial<QueueRow>) {
    const row = find(uuid)
    if (row) put([{ ...row, ...changes }])
  }

  function remove(uuid: string) {
    show(queueRows.value.filter(row => row.notification_uuid !== uuid))
  }

  async function refreshIdbStats() {
    try {
      Object.assign(counts, await countUnclosed(user, unstoredRows()))
      const closedSince = unstoredRows().filter(row => row.notification_status === 'CLOSED')
      counts.closedCount = (await countClosed(user)) + closedSince.length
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
    mergeFound,
    mergeIntoList,
    put,
    takeReceived,
    isUnstored,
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

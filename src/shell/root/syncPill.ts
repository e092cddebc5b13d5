import { reactive, readonly } from 'vue'
import {
  getPendingCounts,
  onSyncEvent,
  type PendingCountRow,
  syncEngineState,
} from '@/records/sync'
import { t } from '@/shell/language/translate'
import type { IconName } from '@/shell/widgets/icons'

const POLL_MS = 2000

export type SyncPillState = 'offline' | 'syncing' | 'unsynced' | 'synced'

interface SyncPill {
  state: SyncPillState
  pending: number
  /** Pending records that the server keeps refusing. */
  stuck: number
  /** Records that a person has to settle. */
  attention: number
}

const pill = reactive<SyncPill>({ state: 'synced', pending: 0, stuck: 0, attention: 0 })

/** How the sending of this phone's records stands. */
export const syncPill = readonly(pill)

export const SYNC_ICONS: Record<SyncPillState, IconName> = {
  offline: 'offline',
  unsynced: 'cloud',
  syncing: 'refresh',
  synced: 'check',
}

export function syncPillLabel({ state, pending, stuck }: Readonly<SyncPill>): string {
  const waiting = `${pending} ${t('pending')}`
  switch (state) {
    case 'offline':
      return t('Offline — auto-sync paused')
    case 'syncing':
      return `${t('Syncing…')} ${waiting}`
    case 'unsynced':
      return stuck > 0 ? `${waiting} (${stuck} ${t('stuck')})` : waiting
    case 'synced':
      return t('All synced')
  }
}

let counted = false

/** Without network the counts keep their last values; a start without network has none yet. */
export async function pollSyncPill() {
  try {
    const { online, flushing } = syncEngineState()
    if (!online) pill.state = 'offline'
    if (online || !counted) takeCounts(await getPendingCounts())
    if (online) pill.state = flushing ? 'syncing' : pill.pending > 0 ? 'unsynced' : 'synced'
  } catch {
    // The pill keeps what it last knew.
  }
}

function takeCounts(rows: PendingCountRow[]) {
  const sum = (count: (row: PendingCountRow) => number) =>
    rows.reduce((total, row) => total + count(row), 0)
  pill.pending = sum(row => row.pending)
  pill.stuck = sum(row => row.stuck4xx)
  pill.attention = sum(row => row.needsAttention)
  counted = true
}

/** Follows the engine until the result is called. */
export function watchSync(): () => void {
  void pollSyncPill()
  const timer = setInterval(() => {
    if (document.visibilityState !== 'hidden') void pollSyncPill()
  }, POLL_MS)
  const stopEvents = onSyncEvent(pollSyncPill)
  window.addEventListener('online', pollSyncPill)
  window.addEventListener('offline', pollSyncPill)
  return () => {
    clearInterval(timer)
    stopEvents()
    window.removeEventListener('online', pollSyncPill)
    window.removeEventListener('offline', pollSyncPill)
  }
}

import { useEventListener, useIntervalFn } from '@vueuse/core'
import { onScopeDispose, reactive, readonly } from 'vue'
import {
  getPendingCounts,
  onSyncEvent,
  type PendingCountRow,
  syncEngineState,
} from '@/records/sync'
import { t, tf } from '@/shell/language/translate'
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
  switch (state) {
    case 'offline':
      return t('Offline — auto-sync paused')
    case 'syncing':
      return tf('Syncing… {n} pending', { n: pending })
    case 'unsynced':
      return stuck > 0
        ? tf('{n} pending ({stuck} stuck)', { n: pending, stuck })
        : tf('{n} pending', { n: pending })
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

/** Follows the engine for as long as the calling component lives. */
export function watchSync() {
  void pollSyncPill()
  useIntervalFn(() => {
    if (document.visibilityState !== 'hidden') void pollSyncPill()
  }, POLL_MS)
  useEventListener(['online', 'offline'], pollSyncPill)
  onScopeDispose(onSyncEvent(pollSyncPill))
}

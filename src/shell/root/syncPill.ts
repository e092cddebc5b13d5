import { useEventListener, useIntervalFn } from '@vueuse/core'
import { computed, onScopeDispose, reactive, readonly, shallowRef } from 'vue'
import { sumOf } from '@/records/numbers'
import { getPendingCounts, onSyncEvent, syncEngineState } from '@/records/sync'
import { countWaitingWork, waitingWork } from '@/records/waitingWork'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'

const POLL_MS = 2000

export type SyncPillState = 'counting' | 'offline' | 'syncing' | 'unsynced' | 'synced'

const engine = shallowRef({ online: true, flushing: false })

const pill = reactive({
  state: computed(pillState),
  /** All that waits on this phone. */
  pending: computed(() => waitingWork.value?.total ?? 0),
  /** Pending records that the server keeps refusing. */
  stuck: 0,
  /** Records that a person has to settle. */
  attention: 0,
})

/** How the sending of this phone's work stands. */
export const syncPill = readonly(pill)

function pillState(): SyncPillState {
  if (!engine.value.online) return 'offline'
  if (!waitingWork.value) return 'counting'
  if (engine.value.flushing) return 'syncing'
  return waitingWork.value.total > 0 ? 'unsynced' : 'synced'
}

export const SYNC_TONES: Record<SyncPillState, Tone> = {
  counting: 'neutral',
  offline: 'warning',
  unsynced: 'warning',
  syncing: 'success',
  synced: 'success',
}

export const SYNC_ICONS: Record<SyncPillState, IconName> = {
  counting: 'refresh',
  offline: 'offline',
  unsynced: 'cloud',
  syncing: 'refresh',
  synced: 'check',
}

export function syncPillLabel({ state, pending, stuck }: typeof syncPill): string {
  switch (state) {
    case 'counting':
      return t('Counting…')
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

/** Counts what the menu shows. */
export async function countForPill() {
  const [rows] = await Promise.all([getPendingCounts(), countWaitingWork()])
  pill.stuck = sumOf(rows, row => row.stuck4xx)
  pill.attention = sumOf(rows, row => row.needsAttention)
}

/**
 * Without network nothing leaves, and who opens the menu has it counted: the poll then only makes
 * sure that a 0 is still true.
 */
export async function pollSyncPill() {
  const { online, flushing } = syncEngineState()
  engine.value = { online, flushing }
  if (online || !pill.pending) await countForPill()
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

/*
 * Mirrors the sync engine in reactive state while the screen is shown, and offers a forced flush
 * and a reset of stale records. Two paths feed it: engine events, which cause a redraw and extend
 * the flush history, and a poll that reads the state and the pending counts again. The figures of
 * the stores belong to the caller and are reloaded through the function it passes in. The panel
 * calls it after its own controls have run and after a flush that a retry is waiting for.
 */
import { computed, ref, shallowRef } from 'vue'
import { isRecord } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import {
  flushAll,
  getPendingCounts,
  onSyncEvent,
  type PendingCountRow,
  recentSyncEvents,
  resetStaleRecords,
  syncEngineState,
} from '@/records/sync'
import { readCount } from '@/records/values'
import { tf, tn } from '@/shell/language/translate'
import { usePoll } from '@/shell/screen/usePoll'
import { useView } from '@/shell/screen/useView'
import { toast } from '../toast'
import { eventLines } from './eventLines'
import {
  appendFlushHistory,
  type FlushHistoryEntry,
  type FlushSummary,
  readFlushHistory,
  summarizeFlush,
} from './flushSummary'

const REFRESH_MS = 2000

/**
 * An error without text still gives the message something to fill its placeholder with.
 */
const messageOf = (error: unknown) => ({ message: errorText(error) || 'unknown' })

/** The engine's own state, followed while the screen is shown, and its two controls. */
export function useEnginePanel(loadStats: () => Promise<void>) {
  const state = shallowRef(syncEngineState())
  const events = shallowRef(recentSyncEvents())
  const counts = shallowRef<PendingCountRow[]>([])
  const history = shallowRef<readonly FlushHistoryEntry[]>(readFlushHistory())
  /** The `client_uuid` whose events alone are shown. */
  const eventFilter = ref<string | null>(null)
  const forcedFlush = shallowRef<FlushSummary | null>(null)
  const isFlushing = ref(false)
  const isResetting = ref(false)

  // Set on entering the screen and called on leaving it, so that the listener does not outlive the
  // view.
  let stopListening: (() => void) | undefined
  let isRedrawDue = false
  /** A flush that was running at a retry has passed its record by: the next one counts. */
  let awaitedEvent: 'flush-start' | 'flush-end' | null = null

  // The mark is lowered first, so that the next event can ask for a new frame.
  function redraw() {
    isRedrawDue = false
    events.value = recentSyncEvents()
    state.value = syncEngineState()
  }

  async function refresh() {
    state.value = syncEngineState()
    counts.value = await getPendingCounts()
  }

  function hear(name: string, payload: unknown) {
    // A burst of events shares one frame: the first asks for the redraw, and the others find it
    // already due.
    if (!isRedrawDue) requestAnimationFrame(redraw)
    isRedrawDue = true
    // Any flush that ends while the panel listens enters the history, not just the forced ones.
    if (name === 'flush-end' && isRecord(payload)) {
      const summary = summarizeFlush(payload.stats, readCount(payload.dur) ?? 0)
      history.value = appendFlushHistory(history.value, summary)
    }
    // After a retry the wait goes from "flush-start" to "flush-end" to null, and the figures are
    // reloaded at the last step. An end heard while a start is awaited belongs to an earlier flush
    // and is passed over.
    if (name !== awaitedEvent) return
    awaitedEvent = name === 'flush-start' ? 'flush-end' : null
    if (!awaitedEvent) void loadStats()
  }

  useView({
    // Events that came while the screen was hidden were not heard, so the list and the state are
    // read again at once.
    enter() {
      eventFilter.value = null
      forcedFlush.value = null
      stopListening = onSyncEvent(hear)
      redraw()
      return refresh()
    },
    leave: () => stopListening?.(),
  })
  usePoll(refresh, REFRESH_MS)

  async function forceFlush() {
    // A second press during a flush does nothing.
    if (isFlushing.value) return
    isFlushing.value = true
    const startedAt = Date.now()
    try {
      const result = await flushAll('SyncCenter:force-flush')
      forcedFlush.value = summarizeFlush(result, Date.now() - startedAt)
    } catch (error) {
      toast(tf('Engine flush failed: {message}', messageOf(error)), 'danger')
    }
    // The catch above swallows the error, so this line is reached after a failure too. The control
    // is free again before the reloads are done.
    isFlushing.value = false
    await Promise.all([refresh(), loadStats()])
  }

  async function resetStale() {
    if (isResetting.value) return
    isResetting.value = true
    try {
      toast(
        tn(
          await resetStaleRecords(),
          'Reset {n} stale record — engine will retry now.',
          'Reset {n} stale records — engine will retry now.',
        ),
      )
      // The flush follows even when the number of reset records is zero.
      await flushAll('SyncCenter:after-reset')
    } catch (error) {
      toast(tf('Reset failed: {message}', messageOf(error)), 'danger')
    }
    isResetting.value = false
    await Promise.all([refresh(), loadStats()])
  }

  function reloadAfterNextFlush() {
    // Only arms the wait, so it has to be called before the flush is asked for.
    awaitedEvent = 'flush-start'
  }

  const lines = computed(() => eventLines(events.value, eventFilter.value))
  return {
    state,
    counts,
    history,
    lines,
    eventFilter,
    forcedFlush,
    isFlushing,
    isResetting,
    forceFlush,
    resetStale,
    reloadAfterNextFlush,
  }
}

/*
 * Runs one whole sync round: checks whether sending makes sense now, gives failed records another
 * chance, then runs one push batch per pass and collects the counts under the pass name. A flag in
 * `engineState` keeps rounds from overlapping, and the end event and the heartbeat follow even
 * when a pass throws. On load, `flushAll` is handed to the kick timer, so kicks have something to
 * run only once this module is loaded.
 */
import { STORES } from '../../database/stores'
import { engineState, type FlushStats, isServerPaused, mayBeOnline } from '../engineState'
import { pushAggregatedSubmission } from '../pushes/pushAggregated'
import { pushAlert, pushAlertFollowup } from '../pushes/pushAlerts'
import { pushSecondaryPhase1 } from '../pushes/pushCasePhase1'
import { pushSecondaryPhase2 } from '../pushes/pushCasePhase2'
import { pushPrimaryScreening } from '../pushes/pushPrimary'
import { reconcileNotification } from '../pushes/pushReferral'
import { pushScanRoute } from '../pushes/pushScanRoute'
import { emitSyncEvent } from '../syncEvents'
import { runPushBatch } from './batch'
import { type FlushTallies, reportHeartbeat } from './heartbeat'
import { kickRuns } from './kick'
import { rearmAllFailed, rearmSecondaryHalfSynced } from './rearm'

export interface SkippedFlush {
  skipped: 'in-progress' | 'offline' | 'server-asked-to-wait'
}

const CASES = STORES.SECONDARY_SCREENINGS

/** Parents go before the records that wait for their server ids. */
const PASSES: Record<string, () => Promise<FlushStats>> = {
  primary: () => runPushBatch(STORES.PRIMARY_SCREENINGS, pushPrimaryScreening),
  notifications: () => runPushBatch(STORES.NOTIFICATIONS, reconcileNotification),
  secondaryP1: () => runPushBatch(CASES, pushSecondaryPhase1),
  // Goes over the same store as the pass before it. `heartbeatReport` merges the two tallies by
  // the key names `secondaryP1` and `secondaryP2`, so a new name here needs a change there.
  secondaryP2: () => runPushBatch(CASES, pushSecondaryPhase2, { phase2: true }),
  alerts: () => runPushBatch(STORES.ALERTS, pushAlert),
  followups: () => runPushBatch(STORES.ALERT_FOLLOWUPS, pushAlertFollowup),
  scanRoutes: () => runPushBatch(STORES.SELF_SCREEN_ROUTES, pushScanRoute),
  aggregated: () => runPushBatch(STORES.AGGREGATED_SUBMISSIONS, pushAggregatedSubmission),
}

/** Sends everything that is due, one record after another. Never runs twice at once. */
export async function flushAll(reason = 'manual'): Promise<FlushTallies | SkippedFlush> {
  // Nothing is awaited between this check and the line that sets the flag, so two callers cannot
  // both get through.
  if (engineState.flushing) return { skipped: 'in-progress' }
  if (!mayBeOnline()) {
    emitSyncEvent('flush-skipped', { reason, why: 'offline' })
    return { skipped: 'offline' }
  }
  if (isServerPaused()) {
    const until = new Date(engineState.serverPauseUntil).toISOString()
    emitSyncEvent('flush-skipped', { reason, why: 'server-asked-to-wait', until })
    return { skipped: 'server-asked-to-wait' }
  }

  engineState.flushing = true
  emitSyncEvent('flush-start', { reason })
  const startedAt = Date.now()
  const stats: FlushTallies = {}
  try {
    // Must come before the passes, so that the records it sets to `UNSYNCED` are already marked
    // when the batches start.
    await rearmAllFailed()
    if (!engineState.bootRearmDone) {
      await rearmSecondaryHalfSynced()
      engineState.bootRearmDone = true
    }
    // If a pass throws, the later ones do not run, and `stats` holds only those that finished.
    for (const [pass, run] of Object.entries(PASSES)) stats[pass] = await run()
    return stats
  } finally {
    const dur = Date.now() - startedAt
    // Cleared before the event and the report, so that neither can leave the engine locked by
    // throwing.
    engineState.flushing = false
    emitSyncEvent('flush-end', { reason, dur, stats })
    reportHeartbeat(reason, dur, stats)
  }
}

kickRuns(flushAll)

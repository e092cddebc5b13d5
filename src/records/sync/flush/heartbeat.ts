/*
 * Turns the tallies of a flush into one report, keeps it in `engineState.lastHeartbeat` and
 * decides whether it also goes to the log. For that decision, a short signature of the backlog is
 * compared with the one of the last logged ping. That ping is held in device storage and in
 * memory, so the gate keeps working when storage refuses writes.
 */
import { APP_CONFIG } from '../../appConfig'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import { isRecord } from '../../guards'
import { deviceStorage, parseJson } from '../../keyValueStorage'
import { errorText } from '../../logger/errorText'
import { logger } from '../../logger/logger'
import { serverNowIso } from '../../time/clock'
import { engineState, type FlushStats, type HeartbeatReport } from '../engineState'
import { debugLine } from '../syncEvents'

const PING_KEY = 'qu_poe_sync_ping'
/** The longest quiet time between two heartbeats in the log. */
const HEARTBEAT_PING_INTERVAL_MS = 600_000

export type FlushTallies = Record<string, FlushStats>

/** Sums up a flush, and logs it when there is news or the last word is old. */
export function reportHeartbeat(reason: string, durationMs: number, tallies: FlushTallies) {
  // Runs in the `finally` of a flush, where an escaping error would replace the result of the
  // flush.
  try {
    const report = heartbeatReport(reason, durationMs, tallies)
    // Set for quiet flushes too: only the log line depends on the gate.
    engineState.lastHeartbeat = { ...report, at: serverNowIso() }
    const { ping, why } = pickHeartbeatPing(report, Date.now(), APP_CONFIG.VERSION)
    if (!ping) return
    const extra = { ...report, ping: why }
    logger.report(TAXONOMY_CODES.SYNC_HEARTBEAT, `sync heartbeat ${reason}`, extra, 'INFO')
  } catch (error) {
    const message = errorText(error)
    debugLine('heartbeat failed', message)
    const text = `heartbeat failed: ${message}`
    logger.report(TAXONOMY_CODES.SYNC_HEARTBEAT, text, undefined, 'WARN')
  }
}

export function heartbeatReport(
  reason: string,
  durationMs: number,
  tallies: FlushTallies,
): HeartbeatReport {
  const stores = mergeCaseTallies(tallies)
  const sum = (count: keyof FlushStats) =>
    Object.values(stores).reduce((total, tally) => total + tally[count], 0)
  const pushed = sum('pushed')
  const deferred = sum('deferred')
  const errored = sum('errored')
  const parked = sum('parked')
  // The 0 is for a flush without tallies, as `Math.max()` of nothing is `-Infinity`.
  const oldestMs = Math.max(0, ...Object.values(stores).map(tally => tally.oldestMs))
  return {
    reason,
    dur_ms: durationMs,
    pushed,
    deferred,
    errored,
    parked,
    queue_depth: pushed + deferred + errored + parked,
    oldest_unsynced_s: Math.round(oldestMs / 1000),
    stores,
  }
}

const NOTHING: FlushStats = { pushed: 0, deferred: 0, errored: 0, parked: 0, oldestMs: 0 }

/** Both passes over the cases see the same cases; merged, none counts twice. */
function mergeCaseTallies({ secondaryP1, secondaryP2, ...others }: FlushTallies): FlushTallies {
  if (!secondaryP1 && !secondaryP2) return others
  const [p1, p2] = [secondaryP1 ?? NOTHING, secondaryP2 ?? NOTHING]
  const errored = p1.errored + p2.errored
  // A case may wait in both passes, so the larger pass counts, not the sum. With 3 deferred in
  // phase 1, and 1 deferred and 1 errored in phase 2, this is max(3, 2, 1) = 3, of which 2 stay
  // deferred. The last argument keeps `deferred` from going below 0: one error in each pass gives
  // max(1, 1, 2) = 2.
  const waiting = Math.max(p1.deferred + p1.errored, p2.deferred + p2.errored, errored)
  const secondary = {
    pushed: p1.pushed + p2.pushed,
    deferred: waiting - errored,
    errored,
    parked: Math.max(p1.parked, p2.parked),
    oldestMs: Math.max(p1.oldestMs, p2.oldestMs),
  }
  return { ...others, secondary }
}

interface SyncPing {
  at: number
  sig: string
}

let rememberedPing: SyncPing | null = null
/**
 * Starts as true so that the first flush after a start reads the ping an earlier session left in
 * storage.
 */
let isPingStored = true

/** Whether this flush is worth a line in the log, and why. */
export function pickHeartbeatPing(
  report: Pick<HeartbeatReport, 'pushed' | 'deferred' | 'errored' | 'parked'>,
  now: number,
  appVersion: string,
) {
  // Deferred and errored share one number, so a record that moves from one to the other is no
  // news. 2 deferred, 1 errored and 1 parked in version 1.0 make `w3|p1|v1.0`; an app update
  // changes the signature as well.
  const sig = `w${report.deferred + report.errored}|p${report.parked}|v${appVersion}`
  const why = reasonToPing(lastPing(), report.pushed, sig, now)
  if (why) {
    rememberedPing = { at: now, sig }
    isPingStored = deviceStorage.set(PING_KEY, JSON.stringify(rememberedPing))
  }
  return { ping: why !== null, why, sig }
}

/**
 * The first match names the reason: a flush that pushed something says `push` even if the backlog
 * changed too.
 */
function reasonToPing(last: SyncPing | null, pushed: number, sig: string, now: number) {
  if (!last) return 'first'
  if (pushed > 0) return 'push'
  if (last.sig !== sig) return 'change'
  // A clock that was set back would otherwise keep it quiet for too long.
  return now < last.at || now - last.at >= HEARTBEAT_PING_INTERVAL_MS ? 'interval' : null
}

/** While storage refuses writes, memory knows better. */
function lastPing(): SyncPing | null {
  const stored = isPingStored ? parseJson(deviceStorage.get(PING_KEY)) : null
  // Memory also steps in when the stored value is absent or has another shape. If it is empty as
  // well, the reason becomes `first`.
  if (!isRecord(stored)) return rememberedPing
  const { at, sig } = stored
  return typeof at === 'number' && typeof sig === 'string' ? { at, sig } : rememberedPing
}

import { serverNowMs } from '../time/clock'
import { LONGEST_WAIT_MS } from './attempt/waits'
import type { PushOutcome } from './syncFields'

/** What one flush did with the records of one store. */
export interface FlushStats {
  pushed: number
  deferred: number
  errored: number
  parked: number
  /** Age of the oldest unsent record. */
  oldestMs: number
}

export interface HeartbeatReport {
  reason: string
  dur_ms: number
  pushed: number
  deferred: number
  errored: number
  parked: number
  queue_depth: number
  oldest_unsynced_s: number
  stores: Record<string, FlushStats>
}

interface EngineState {
  started: boolean
  flushing: boolean
  /** Nothing is sent before this time of the server-corrected clock, in epoch ms. */
  serverPauseUntil: number
  /** How long a request at least waits for its answer: 0 until the line has shown to be slow. */
  listenMs: number
  /** The pushes under way, by the names of their locks. */
  inFlightPushes: Map<string, Promise<PushOutcome>>
  bootRearmDone: boolean
  lastHeartbeat: (HeartbeatReport & { at: string }) | null
}

/** What the engine knows beyond the records themselves. It lasts for one run of the app. */
export const engineState: EngineState = {
  started: false,
  flushing: false,
  serverPauseUntil: 0,
  listenMs: 0,
  inFlightPushes: new Map(),
  bootRearmDone: false,
  lastHeartbeat: null,
}

/** The server has asked this phone to stop sending for a while. */
export function isServerPaused() {
  const left = engineState.serverPauseUntil - serverNowMs()
  // The clock has been set back. Kept, this end would come into force when the clock nears it again.
  if (left > LONGEST_WAIT_MS) engineState.serverPauseUntil = 0
  return left > 0 && left <= LONGEST_WAIT_MS
}

/** False only when the platform says so. */
export function mayBeOnline() {
  return navigator.onLine !== false
}

import { emitAppEvent } from '../appEvents'
import { serverNowIso } from '../time/clock'

export interface SyncEvent {
  event: string
  payload: unknown
  at: string
}

type SyncEventListener = (name: string, payload: unknown) => void

const SYNC_EVENT_RING_SIZE = 200

const ring: SyncEvent[] = []
const listeners = new Set<SyncEventListener>()

/** Tells the engine's listeners, then the whole application as "sync-engine:<name>". */
export function emitSyncEvent(name: string, payload: Record<string, unknown>) {
  ring.push({ event: name, payload, at: serverNowIso() })
  if (ring.length > SYNC_EVENT_RING_SIZE) ring.shift()
  for (const listener of listeners) {
    try {
      listener(name, payload)
    } catch {
      // A screen that fails to show an event must not hold up the sending.
    }
  }
  emitAppEvent(`sync-engine:${name}`, payload)
}

/** Listens to every event of the engine; the result stops listening. */
export function onSyncEvent(listener: SyncEventListener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** The latest events, oldest first. */
export function recentSyncEvents(): SyncEvent[] {
  return [...ring]
}

/** Diagnostics for the console only: at the debug level, which the client logger never uploads. */
export function debugLine(text: string, ...details: unknown[]) {
  console.debug('[SYNC-ENGINE]', text, ...details)
}

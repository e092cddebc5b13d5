/*
 * Builds the text of a diagnostics report, one fact to a line. The caller hands in what it already
 * holds: the user, the last sync time, the count of parked records, the figures of the stores and
 * the flush history. The rest is read at the moment of the call: engine state, device id, platform
 * and app configuration. Nothing is kept between calls, so each report is a fresh snapshot.
 */
import type { SessionUser } from '@/records/access/session'
import { APP_CONFIG } from '@/records/appConfig'
import { detectPlatform, getDeviceId } from '@/records/device'
import { syncEngineState } from '@/records/sync'
import { englishWaitAge } from './ages'
import type { FlushHistoryEntry } from './engine/flushSummary'
import type { StoreSyncStats } from './storeStats'

interface SyncFacts {
  user: SessionUser
  online: boolean
  lastSync: string | null
  parked: number
  stores: readonly StoreSyncStats[]
  history: readonly FlushHistoryEntry[]
}

/**
 * The part about the oldest record is left out when nothing waits, as its date is then null.
 */
function queueLine({ key, pending, failed, synced, oldestAt }: StoreSyncStats) {
  const oldest = oldestAt ? ` · oldest waiting ${englishWaitAge(oldestAt)}` : ''
  return `  ${key}: pending ${pending} · failed ${failed} · uploaded ${synced}${oldest}`
}

/**
 * Until the engine holds a heartbeat there are no figures to read, so a fixed text stands in.
 */
function heartbeatText() {
  const beat = syncEngineState().lastHeartbeat
  if (!beat) return 'none yet'
  const tallies = `pushed ${beat.pushed} deferred ${beat.deferred} errored ${beat.errored} parked ${beat.parked}`
  return `${tallies} depth ${beat.queue_depth} oldest ${beat.oldest_unsynced_s}s (${beat.at})`
}

/** For the support chat: always in English, and without a word about any traveller. */
type SyncDiagnosticsText = string

export function buildSyncDiagnosticsText({
  user,
  online,
  lastSync,
  parked,
  stores,
  history,
}: SyncFacts): SyncDiagnosticsText {
  const { flushing, inFlight } = syncEngineState()
  // Empty parts of the user line become a dash, so that its three places keep their meaning. Two
  // flushes of 120 and 80 ms would read "ok/120ms warn/80ms".
  return [
    `POE Castrel diagnostics · ${new Date().toISOString()}`,
    `device_id: ${getDeviceId()}`,
    `platform: ${detectPlatform()}`,
    `app_version: ${APP_CONFIG.VERSION}`,
    `db_schema: v${APP_CONFIG.MIN_SCHEMA_VERSION}`,
    `server: ${globalThis.SERVER_URL}`,
    `user: ${[user.username, user.role_key, user.poe_code].map(part => part || '—').join(' · ')}`,
    `online: ${online ? 'yes' : 'no'} · engine ${flushing ? 'flushing' : 'idle'} · in flight ${inFlight}`,
    `last_sync: ${lastSync || 'never'}`,
    `needs_attention: ${parked}`,
    'queue:',
    ...stores.map(queueLine),
    `last_heartbeat: ${heartbeatText()}`,
    `flushes: ${history.map(({ result, dur }) => `${result}/${dur}ms`).join(' ') || 'none yet'}`,
  ].join('\n')
}

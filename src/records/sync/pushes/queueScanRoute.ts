/*
 * Turns a scan into a record in the local store and has it sent. The scan is first filled out from
 * the session, then compared with the queued records of the same public_ref. A match gives back
 * the queued record, at most with a newer temperature; otherwise the new record is written, read
 * back, announced, and the flush is kicked.
 */
import { readSession } from '../../access/session'
import { APP_CONFIG } from '../../appConfig'
import { dbGet, dbGetAllByIndex, safeDbPut } from '../../database/operations'
import { STORES } from '../../database/stores'
import { transact } from '../../database/transact'
import type { ScanRouteRecord } from '../../kinds/others'
import { newClientUuid } from '../../recordEnvelope'
import { serverNowIso } from '../../time/clock'
import { kick } from '../flush/kick'
import { emitSyncEvent } from '../syncEvents'

const STORE = STORES.SELF_SCREEN_ROUTES

/** A pass as the scanner read it; what it leaves out comes from the signed-in user. */
export type ScannedPass = Pick<ScanRouteRecord, 'public_ref'> &
  Partial<
    Pick<
      ScanRouteRecord,
      | 'client_uuid'
      | 'token'
      | 'user_id'
      | 'country_code'
      | 'poe_code'
      | 'observed_temperature_value'
      | 'observed_temperature_unit'
      | 'force_refer'
      | 'device_id'
      | 'platform'
    >
  >

/** Keeps a scanned pass until the server can record it. The same pass scanned again is one scan. */
export async function queueSelfScreenRoute(scan: ScannedPass): Promise<ScanRouteRecord> {
  const route = newScanRoute(scan)
  const { client_uuid, public_ref } = route
  // A failed lookup counts as no match: a second record is better than a lost scan.
  const queued = await dbGetAllByIndex(STORE, 'public_ref', public_ref).catch(() => [])
  const sameScan = queued.find(other => isSameScan(other, route))
  if (sameScan) return takeReading(sameScan, route)

  await safeDbPut(STORE, route)
  // The event and the kick wait until the record has been read back, so neither speaks of a scan
  // that was not stored.
  const stored = await dbGet(STORE, client_uuid)
  if (!stored) throw new Error('The scan route was not written to the local database.')
  emitSyncEvent('scan-route-queued', { client_uuid, public_ref })
  kick('scan-route-queued')
  return stored
}

/** The traveller may have been measured only after the first scan. */
function takeReading(queued: ScanRouteRecord, scan: ScanRouteRecord) {
  const { observed_temperature_value, observed_temperature_unit, updated_at } = scan
  // Only null means that nothing was measured; a reading of 0 would still be taken.
  if (observed_temperature_value === null) return queued
  return transact(STORE, async tx => {
    // The record is read again inside the transaction, because a push may have changed it since
    // the lookup.
    const stored = await tx.get(STORE, queued.client_uuid)
    // A record that is synced or needs attention keeps its old reading and is returned as it
    // stands.
    if (!stored || stored.sync_status === 'SYNCED' || stored.needs_attention)
      return stored ?? queued
    // Value and unit move together. A first scan without a reading is stored with unit C, so
    // copying 102.6 alone would turn Fahrenheit into Celsius.
    const reading = { observed_temperature_value, observed_temperature_unit }
    // The reading makes a new version: a record queued as version 1 becomes version 2.
    const record_version = stored.record_version + 1
    return tx.put(STORE, { ...stored, ...reading, record_version, updated_at })
  })
}

function newScanRoute(scan: ScannedPass): ScanRouteRecord {
  const user = readSession()
  const now = serverNowIso()
  // An empty string falls back like a missing value, except for the temperature, where only null
  // or undefined gives null.
  return {
    client_uuid: scan.client_uuid || newClientUuid(),
    public_ref: scan.public_ref.trim(),
    token: scan.token?.trim() || null,
    user_id: scan.user_id || user?.id || null,
    country_code: scan.country_code || user?.country_code || '',
    poe_code: scan.poe_code || user?.poe_code || '',
    observed_temperature_value: scan.observed_temperature_value ?? null,
    observed_temperature_unit: scan.observed_temperature_unit || 'C',
    force_refer: Boolean(scan.force_refer),
    device_id: scan.device_id || null,
    app_version: APP_CONFIG.VERSION,
    platform: scan.platform || 'ANDROID',
    sync_status: 'UNSYNCED',
    record_version: 1,
    sync_attempt_count: 0,
    last_sync_error: null,
    result: null,
    created_at: now,
    updated_at: now,
  }
}

/** A scan without a token proves nothing, so it never counts as the same one. */
function isSameScan(queued: ScanRouteRecord, scan: ScanRouteRecord) {
  // The token must be present as well as equal, since two missing tokens are both null and would
  // match. Another user or port of entry makes it a separate scan, while a differing client_uuid
  // or temperature does not.
  return (
    queued.sync_status !== 'SYNCED' &&
    Boolean(scan.token) &&
    queued.token === scan.token &&
    queued.user_id === scan.user_id &&
    queued.poe_code === scan.poe_code
  )
}

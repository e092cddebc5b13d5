import type { SessionUser } from './access/session'
import { APP_CONFIG, SYNC_STATUS, type SyncStatus } from './appConfig'
import { detectPlatform, getDeviceId, type Platform } from './device'
import { sqlTimestampNow } from './time/timestamps'

/** The fields that every record made on the device starts with. */
export interface RecordEnvelope {
  /** The record's identity on the device and on the server. */
  client_uuid: string
  server_id: number | null
  server_received_at: string | null
  idempotency_key: string | null
  reference_data_version: string
  country_code: string | null
  province_code: string | null
  pheoc_code: string | null
  district_code: string | null
  poe_code: string | null
  created_by_user_id: number | string | null
  created_by_role: string | null
  device_id: string
  app_version: string
  platform: Platform
  sync_status: SyncStatus
  synced_at: string | null
  sync_attempt_count: number
  last_sync_error: string | null
  sync_note: string | null
  /** Counts the edits: every local change raises it by one. */
  record_version: number
  created_at: string
  updated_at: string
}

/**
 * A new record in the name of `user`; the overrides replace fields of the envelope and add others.
 * Only what was passed counts as given: where a record's type is expected, the others are missing.
 */
export function newRecordEnvelope<T extends object = object>(
  user: SessionUser | null,
  overrides?: T,
): Omit<RecordEnvelope, keyof NoInfer<T>> & NoInfer<T> {
  const now = sqlTimestampNow()
  const envelope: RecordEnvelope = {
    client_uuid: newClientUuid(),
    server_id: null,
    server_received_at: null,
    idempotency_key: null,
    reference_data_version: APP_CONFIG.REFERENCE_DATA_VER,
    country_code: user?.country_code ?? null,
    province_code: user?.province_code ?? null,
    pheoc_code: user?.pheoc_code ?? null,
    district_code: user?.district_code ?? null,
    poe_code: user?.poe_code ?? null,
    created_by_user_id: user?.id ?? null,
    created_by_role: user?.role_key ?? null,
    device_id: getDeviceId(),
    app_version: APP_CONFIG.VERSION,
    platform: detectPlatform(),
    sync_status: SYNC_STATUS.UNSYNCED,
    synced_at: null,
    sync_attempt_count: 0,
    last_sync_error: null,
    sync_note: null,
    record_version: 1,
    created_at: now,
    updated_at: now,
  }
  return Object.assign(envelope, overrides)
}

/** The `record_version` after one more edit; a record without a readable one counts as 1. */
export const nextVersion = (version: unknown) => (Number(version) || 1) + 1

/** A random UUID, also where an insecure page has no `crypto.randomUUID`. */
export function newClientUuid(): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID()
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  const hex = Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
  const variant = '89ab'.charAt((bytes[8] ?? 0) & 3)
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `4${hex.slice(13, 16)}`,
    `${variant}${hex.slice(17, 20)}`,
    hex.slice(20),
  ].join('-')
}

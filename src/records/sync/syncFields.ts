import type { SyncStatus } from '../appConfig'
import type { STORES } from '../database/stores'

/** The server's number for a record, kept as the server writes it. */
export type ServerId = number | string

/**
 * What the engine keeps on the records that it sends, beyond the fields of the record envelope.
 * Screens leave these alone. Times are ISO texts of the server-corrected clock.
 */
export interface SyncFields {
  id?: ServerId | null
  last_sync_attempt_at?: string | null
  last_sync_error_code?: string | null
  /** Missing once the server has accepted the record. */
  sync_retryable?: boolean
  /** Parked: nothing is sent by itself until a person clears it. */
  needs_attention?: boolean
  attention_code?: string | null
  attention_at?: string | null
  /** The `record_version` that a person has settled. */
  settled_version?: number
  /** Client-error answers in a row. */
  _4xx_streak?: number
  next_sync_attempt_at?: string | null
  sync_wait_reason?: 'backoff' | 'retry-after' | null
  /** The `record_version` that the server accepted last. */
  last_synced_record_version?: number
  rearmed_from_failed_at?: string
  /** Screenings: answers in a row that the server has the record, without its id. */
  _dup_409_count?: number
  /** Cases: answers "case not found", and conflicts that the server did not prove. */
  _p2_404_count?: number
  _p2_409_count?: number
  /** Cases: the id that the server did not know any more. */
  stale_server_id?: ServerId | null
  /** Cases: the status that the server held when a conflict counted as success. */
  server_case_status?: string | null
}

/** Any record that the engine handles: its bookkeeping and what it reads of the envelope. */
export interface SyncRecord extends SyncFields {
  client_uuid: string
  server_id?: ServerId | null
  country_code?: string | null
  sync_status?: SyncStatus
  synced_at?: string | null
  sync_attempt_count?: number
  last_sync_error?: string | null
  record_version?: number
  created_at?: string | null
  updated_at?: string | null
}

/** The stores whose records the engine keeps its books on. */
export type SyncStore = (typeof STORES)[
  | 'PRIMARY_SCREENINGS'
  | 'NOTIFICATIONS'
  | 'SECONDARY_SCREENINGS'
  | 'ALERTS'
  | 'ALERT_FOLLOWUPS'
  | 'AGGREGATED_SUBMISSIONS'
  | 'POE_NOTIFICATION_CONTACTS'
  | 'SELF_SCREEN_ROUTES']

/** The JSON object of an answer; empty when the server sent none. */
export type ServerBody = Record<string, unknown>

/** How one push ended; the flush counts by `ok`, then `parked`, then `skipped`. */
export interface PushOutcome {
  /** The server accepted the record. */
  ok?: boolean
  /** The record waits for a person. */
  parked?: boolean
  /** Why nothing was attempted. */
  skipped?: string
  /** What the record waits for. */
  deferred?: string
  /** HTTP status, 0 without an answer. */
  status?: number | null
  body?: ServerBody
  code?: string | null
  /** The server already had the record. */
  duplicate?: boolean
  serverId?: ServerId | null
  /** The server's id of the referral that came with a screening. */
  notificationId?: ServerId | null
  /** Cases: the server holds a newer copy, has lost the case, or refused the change. */
  stale?: boolean
  requeued?: 'phase1'
  conflict?: boolean
  /** Cases: a conflict that counts as success, and how it was proven. */
  idempotent?: boolean
  reason?: 'server-ahead'
  proof?: 'answer' | 'asked'
}

/** The server has accepted the newest version of the record. */
export function isUpToDate(record: SyncRecord) {
  return (
    record.sync_status === 'SYNCED' &&
    (record.last_synced_record_version ?? 0) >= (record.record_version ?? 0)
  )
}

/** What `isSettled` reads, of a stored record or of a list's row. */
type SettledFields = Pick<
  SyncRecord,
  'client_uuid' | 'id' | 'sync_status' | 'needs_attention' | 'record_version' | 'settled_version'
> & { record_status?: string | null }

/**
 * The server has refused the record and a person has ended it: it stays on this phone, is not sent and
 * counts nowhere, until it is edited. The void of a screening that the server never took does the same.
 */
export function isSettled(record: SettledFields) {
  if (record.sync_status === 'SYNCED') return false
  const isVoidedHere = record.record_status === 'VOIDED' && !hasServerId(record)
  return (
    record.settled_version === (record.record_version ?? 1) ||
    Boolean(record.needs_attention && isVoidedHere)
  )
}

/** A record that the server has never seen may carry its own `client_uuid` as its id. */
export function hasServerId({ id, client_uuid }: Pick<SyncRecord, 'id' | 'client_uuid'>) {
  return Boolean(id) && id !== client_uuid
}

/** The case is open on the server, but the server lacks its newest version. */
export function needsPhase2(secondaryCase: SyncRecord) {
  return hasServerId(secondaryCase) && !isUpToDate(secondaryCase)
}

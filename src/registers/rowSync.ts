import type { SyncStatus } from '@/records/appConfig'
import { STORES } from '@/records/database/stores'
import { textOrNull } from '@/records/rowReader'
import { isCaseFiled } from '@/records/serverCase'
import { describeSyncState, isSettled, type SyncRecord, type SyncStore } from '@/records/sync'
import type { ServerId } from '@/records/sync/syncFields'
import { looseText, readCount } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { explainServerRefusal, type RefusedTraveller, shownReason } from '@/shell/refusals'
import type { Tone } from '@/shell/theme/tone'

/** Where a record stands with the server. Only the phone's own record knows it. */
export interface RowSync {
  sync_status: SyncStatus
  synced_at: string | null
  last_sync_error: string | null
  sync_attempt_count: number
  needs_attention: boolean
  settled_version: number | undefined
  next_sync_attempt_at: string | null
}

/** What the rows of both registers have in common. */
export interface RegisterRow extends RowSync {
  client_uuid: string
  id: ServerId | null
  record_version: number
  notification_status?: string | null
  /** Of a case. */
  case_status?: string | null
  /** Only a screening has a case. */
  secondary_case_status?: string | null
  secondary_risk_level?: string | null
}

const SYNC_STATUSES = ['SYNCED', 'UNSYNCED', 'FAILED'] as const

export function syncFieldsOf(record: { [Field in keyof RowSync]?: unknown }): RowSync {
  return {
    sync_status: SYNC_STATUSES.find(status => status === record.sync_status) ?? 'UNSYNCED',
    synced_at: textOrNull(record.synced_at),
    last_sync_error: textOrNull(record.last_sync_error),
    sync_attempt_count: readCount(record.sync_attempt_count) ?? 0,
    needs_attention: Boolean(record.needs_attention),
    settled_version: readCount(record.settled_version) ?? undefined,
    next_sync_attempt_at: textOrNull(record.next_sync_attempt_at),
  }
}

export function serverIdOf(record: { id?: unknown; server_id?: unknown }): ServerId | null {
  const id = record.id ?? record.server_id
  return typeof id === 'number' ? id : looseText(id) || null
}

/** What a row takes from its record after a send. */
export function fieldsAfterSend(record: SyncRecord): RegisterRow {
  return {
    client_uuid: record.client_uuid,
    id: serverIdOf(record),
    record_version: record.record_version || 1,
    ...syncFieldsOf(record),
  }
}

export const isSynced = (row: RowSync) => row.sync_status === 'SYNCED'

/** The server has yet to get the record, which nobody has settled. */
export const isUnsent = (row: RegisterRow) => !isSynced(row) && !isSettled(row)

/** The records that wait for a person. */
export function scanForDamagedRecords<Row extends RegisterRow>(rows: readonly Row[]) {
  return rows.filter(row => row.needs_attention && isUnsent(row))
}

const standOf = (row: RowSync) => JSON.stringify(syncFieldsOf(row))

/** The shown rows, as the engine's tries to send them have left them since they were read. */
export function withLatestTries<Row extends RegisterRow>(shown: Row[], stored: readonly Row[]) {
  const waiting = new Map(
    shown.filter(row => !isSynced(row)).map(row => [row.client_uuid, standOf(row)]),
  )
  if (waiting.size === 0) return shown
  const tried = stored.filter(row => {
    const before = waiting.get(row.client_uuid)
    return before !== undefined && before !== standOf(row)
  })
  if (tried.length === 0) return shown
  return shown.map(row => {
    const record = tried.find(({ client_uuid }) => client_uuid === row.client_uuid)
    if (!record) return row
    return { ...row, ...(isSynced(record) ? fieldsAfterSend(record) : syncFieldsOf(record)) }
  })
}

const SYNC_TONES: Record<SyncStatus, Tone> = {
  SYNCED: 'success',
  UNSYNCED: 'warning',
  FAILED: 'danger',
}

export const syncStatusTone = (status: SyncStatus) => SYNC_TONES[status]

export function syncTone(row: RegisterRow): Tone {
  if (isSettled(row)) return 'neutral'
  return row.needs_attention && !isSynced(row) ? 'danger' : SYNC_TONES[row.sync_status]
}

export function syncStateLabel(row: RegisterRow, sending: boolean) {
  return t(describeSyncState(row, { sending }).label)
}

/** What happens next. The server's own words go in after the translation. */
export function syncStateDetail(row: RegisterRow, sending: boolean) {
  const { state, detail } = describeSyncState(row, { sending })
  const reason = row.last_sync_error && shownReason(row.last_sync_error)
  if (reason && state === 'parked') {
    return tf('The server did not accept this record: {reason}', { reason })
  }
  if (reason && state === 'waiting') {
    return tf('Not sent yet ({reason}). The phone will try again by itself.', { reason })
  }
  return t(detail)
}

/** What happened, and what to do about it. */
export function refusalText(error: unknown, store: SyncStore, traveller?: RefusedTraveller) {
  const { what, todo } = explainServerRefusal(error, store, traveller)
  return `${what} ${todo}`
}

export function caseRefusal(row: Pick<RegisterRow, 'last_sync_error' | 'case_status'>) {
  const traveller = isCaseFiled(row) ? 'examined' : undefined
  return refusalText(row.last_sync_error, STORES.SECONDARY_SCREENINGS, traveller)
}

import { TAXONOMY_CODES } from '../../diagnosticCodes'
import {
  type FailureOptions,
  failedAttempt,
  markAttempting,
  markFailed,
  markSynced,
} from '../attempt/recordMarks'
import { isAccepted, postJson, type ServerResult, valueAt } from '../attempt/serverCalls'
import { guardCrossTenant } from '../attempt/tenantGuard'
import {
  isUpToDate,
  type PushOutcome,
  type ServerBody,
  type ServerId,
  type SyncRecord,
  type SyncStore,
} from '../syncFields'

export const EDITED_MEANWHILE: PushOutcome = { skipped: 'concurrent-edit-during-attempt' }

/** Null when the record is due and this user may send it; else the outcome of its push. */
export async function reasonNotToSend(
  store: SyncStore,
  record: SyncRecord,
): Promise<PushOutcome | null> {
  if (isUpToDate(record) && record.id) return { skipped: 'up-to-date' }
  return guardCrossTenant(store, record)
}

/** Parks a record that lacks what the server requires: only a person can complete it. */
export async function parkIncomplete(
  store: SyncStore,
  record: SyncRecord,
  message: string,
): Promise<PushOutcome> {
  const code = TAXONOMY_CODES.SYNC_PREFLIGHT
  const parked = await markFailed(store, record, message, { terminal: true, code })
  return { ok: false, status: 0, parked }
}

/** Leaves a record that cannot be sent yet to the next flush, without a wait. */
export async function leaveForNextFlush(
  store: SyncStore,
  record: SyncRecord,
  message: string,
  waitsFor?: string,
): Promise<PushOutcome> {
  // It is said once: a write at every flush would only wear the phone down.
  if (record.last_sync_error !== message) await markFailed(store, record, message)
  return waitsFor ? { ok: false, deferred: waitsFor } : { ok: false }
}

interface RecordRequest<T> {
  /** Below the server's address. */
  path: string
  /** Made of the copy that is sent. */
  payload(sent: T): object
  /** Names the kind where an answer has no message of its own. */
  label: string
  /** Kept on the record beside its server id. */
  fieldsOf?(answer: ServerBody): Record<string, unknown>
}

/** Sends a record that goes in one request, and notes what came of it. */
export async function sendRecord<T extends SyncRecord>(
  store: SyncStore,
  record: T,
  { path, payload, label, fieldsOf }: RecordRequest<T>,
): Promise<PushOutcome> {
  const sent = await markAttempting(store, record)
  if (!sent) return EDITED_MEANWHILE
  const answer = await postJson(path, payload(sent))
  if (!isAccepted(answer)) return noteRefusal(store, sent, answer, label, failedAttempt(answer))

  const { status, body } = answer
  const serverId = serverIdAt(body, 'data', 'id')
  await markSynced(store, sent, { id: serverId, server_id: serverId, ...fieldsOf?.(body) })
  return { ok: true, status, body, serverId }
}

/** Notes why the server did not take the record: in its own words where it has any. */
export async function noteRefusal(
  store: SyncStore,
  sent: SyncRecord,
  { status, body }: ServerResult,
  label: string,
  failure: FailureOptions,
): Promise<PushOutcome> {
  const parked = await markFailed(store, sent, body.message || `${label} ${status}`, failure)
  return { ok: false, status, body, parked, code: failure.code }
}

/** The id at the end of a path of field names in an answer; null when there is none. */
export function serverIdAt(body: unknown, ...path: string[]): ServerId | null {
  const id = valueAt(body, ...path)
  return typeof id === 'number' || (typeof id === 'string' && id) ? id : null
}

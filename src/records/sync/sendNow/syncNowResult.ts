import { isRecord } from '../../guards'
import { describeSyncState, type SyncState } from '../status/syncState'
import type { PushOutcome, ServerBody, ServerId, SyncRecord } from '../syncFields'

/** What a screen learns after it has sent a record. */
export interface SyncNowResult {
  /** The server has the record in its newest form. */
  ok: boolean
  success: boolean
  /** The server's answer under the server's ids. */
  data: ServerBody | null
  state: SyncState | 'missing'
  label: string
  detail: string
  status: number | null
  duplicate: boolean
  serverId: ServerId | null
  /** The server's id of the referral that came with a screening. */
  notificationId: ServerId | null
  error: string | null
  code: string | null
  retryAt: string | null
  record: SyncRecord | null
}

type ResultOptions = Pick<
  PushOutcome,
  'status' | 'body' | 'duplicate' | 'notificationId' | 'code'
> & { error?: string | null }

const MISSING = {
  state: 'missing',
  label: 'Not found',
  detail: 'This record is not on this phone.',
  retryAt: null,
} as const

/** Judges by the record as it is stored after the push, not by what the push says of itself. */
export function toSyncNowResult(
  record: SyncRecord | null,
  { status = null, body, duplicate, notificationId, error, code }: ResultOptions = {},
): SyncNowResult {
  const { retryAt, ...description } = record ? describeSyncState(record) : MISSING
  const ok = record?.sync_status === 'SYNCED'
  const serverId = record?.id ?? record?.server_id ?? null
  return {
    ok,
    success: ok,
    data: ok ? answeredData(body, serverId, notificationId) : null,
    ...description,
    status,
    duplicate: duplicate ?? false,
    serverId,
    notificationId: notificationId ?? null,
    error: ok ? null : error || record?.last_sync_error || null,
    code: ok ? null : code || record?.last_sync_error_code || null,
    retryAt: ok ? null : retryAt,
    record,
  }
}

function answeredData(
  body: ServerBody | undefined,
  id: ServerId | null,
  notificationId: ServerId | null | undefined,
): ServerBody {
  const data = isRecord(body?.data) ? body.data : {}
  const answered = isRecord(data.notification) ? data.notification : null
  const notification = notificationId ? { ...answered, id: notificationId } : answered
  return { ...data, id, notification }
}

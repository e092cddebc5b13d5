import { TAXONOMY_CODES } from '../../diagnosticCodes'
import { logger } from '../../logger/logger'
import { serverNowIso, serverNowMs } from '../../time/clock'
import { emitSyncEvent } from '../syncEvents'
import type { SyncRecord, SyncStore } from '../syncFields'
import { guardedPatch } from './guardedPatch'
import { isClientError, type ServerResult } from './serverCalls'
import { CLIENT_ERROR_FLOOR_MS, CLIENT_ERROR_STREAK_MIN, computeBackoffMs, isWait } from './waits'

export interface FailureOptions {
  /** A retry cannot help: the record is parked until a person clears it. */
  terminal?: boolean
  code?: string | null
  is4xx?: boolean
  /** A request was made, so the record waits before the next one. */
  attempted?: boolean
  retryAfterMs?: number | null
}

/** The record is free to be sent at once. */
export const NO_WAIT = { next_sync_attempt_at: null, sync_wait_reason: null } as const
/** Nobody needs to look at the record. */
export const NOT_PARKED = {
  needs_attention: false,
  attention_code: null,
  attention_at: null,
  settled_version: undefined,
}

/**
 * Notes the start of an attempt. The result is the copy to send, and to hand to `markSynced` or
 * `markFailed`; null when the record has been edited since it was read.
 */
export async function markAttempting<T extends SyncRecord>(
  store: SyncStore,
  record: T,
): Promise<T | null> {
  const { client_uuid, record_version = 1 } = record
  const now = serverNowIso()
  const patch = await guardedPatch<T>(store, client_uuid, record_version, stored => ({
    ...stored,
    sync_attempt_count: (stored.sync_attempt_count ?? 0) + 1,
    last_sync_attempt_at: now,
    last_sync_error: null,
    updated_at: now,
  }))
  if (patch.ok) return patch.record
  emitSyncEvent('mark-attempting-aborted', { store, client_uuid, reason: patch.aborted })
  return null
}

/**
 * Notes that the server took the record as `sent`, with fields of the answer. A record that was
 * edited meanwhile stays due with its newer version.
 */
export async function markSynced(
  store: SyncStore,
  sent: SyncRecord,
  fields: Partial<SyncRecord> & Record<string, unknown> = {},
): Promise<void> {
  const { client_uuid, record_version: sentVersion = 1 } = sent
  const now = serverNowIso()
  const patch = await guardedPatch(store, client_uuid, null, stored => {
    const { record_version = 1 } = stored
    const isNewer = record_version > sentVersion
    return {
      ...stored,
      ...fields,
      ...NO_WAIT,
      ...NOT_PARKED,
      sync_status: isNewer ? 'UNSYNCED' : 'SYNCED',
      synced_at: now,
      last_sync_error: null,
      last_sync_error_code: null,
      sync_retryable: isNewer ? true : undefined,
      _4xx_streak: 0,
      sync_attempt_count: 0,
      last_sync_attempt_at: isNewer ? null : stored.last_sync_attempt_at,
      last_synced_record_version: sentVersion,
      record_version,
      updated_at: now,
    }
  })
  if (!patch.ok) emitSyncEvent('mark-synced-aborted', { store, client_uuid, reason: patch.aborted })
}

/** Notes why a record was not sent, and when it is tried again. True when this parked it. */
export async function markFailed(
  store: SyncStore,
  record: SyncRecord,
  message: unknown,
  options: FailureOptions = {},
): Promise<boolean> {
  const { client_uuid, id, server_id } = record
  const error = String(message || 'unknown')
  const code = options.code ?? defaultCode(options)
  const patch = await guardedPatch(store, client_uuid, null, stored => ({
    ...stored,
    sync_status: 'UNSYNCED',
    last_sync_error: error.slice(0, 500),
    last_sync_error_code: code,
    _4xx_streak: (stored._4xx_streak ?? 0) + (options.is4xx ? 1 : 0),
    ...nextStep(stored, record, code, options),
    updated_at: serverNowIso(),
  }))

  if (!code || !patch.ok || patch.record.sync_retryable) return false
  const reason = error.slice(0, 200)
  emitSyncEvent('needs-attention', { store, client_uuid, code, error: reason })
  const text = `${store}: parked for human attention — ${reason}`
  logger.report(code, text, { store, client_uuid, server_id: id ?? server_id ?? null }, 'ERROR')
  return true
}

/** Says that no answer has come yet while the attempt goes on, whose end has the last word. */
export function markUnanswered(store: SyncStore, clientUuid: string) {
  return guardedPatch(store, clientUuid, null, stored => {
    if (stored.sync_status === 'SYNCED' || stored.last_sync_error) return stored
    return {
      ...stored,
      last_sync_error: 'timeout',
      last_sync_error_code: TAXONOMY_CODES.SYNC_TIMEOUT,
      updated_at: serverNowIso(),
    }
  })
}

/** What `markFailed` needs to know of a refused or unanswered request. */
export function failedAttempt({ status, classification, retryAfterMs }: ServerResult) {
  return {
    attempted: true,
    retryAfterMs,
    is4xx: isClientError(status),
    terminal: classification?.terminal ?? false,
    code: classification?.code ?? null,
  } satisfies FailureOptions
}

function defaultCode({ terminal, is4xx }: FailureOptions) {
  if (terminal) return TAXONOMY_CODES.SYNC_REJECTED_TERMINAL
  return is4xx ? TAXONOMY_CODES.SYNC_REJECTED_4XX : null
}

/** Whether a failed record is parked, waits or is simply looked at again by the next flush. */
function nextStep(
  stored: SyncRecord,
  sent: SyncRecord,
  code: string | null,
  options: FailureOptions,
): Partial<SyncRecord> {
  const { terminal, attempted } = options
  const asItWas = {
    sync_retryable: true,
    needs_attention: stored.needs_attention ?? false,
    attention_code: stored.attention_code ?? null,
    attention_at: stored.attention_at ?? null,
  }
  if (!terminal) return attempted ? { ...asItWas, ...waitAfterAttempt(stored, options) } : asItWas

  const isCorrected = attempted && (stored.record_version ?? 1) > (sent.record_version ?? 1)
  // The refusal was for the old version: the corrected one gets its own chance.
  if (isCorrected) return { ...asItWas, ...NO_WAIT, last_sync_attempt_at: null }
  return {
    ...NO_WAIT,
    sync_retryable: false,
    needs_attention: true,
    attention_code: code,
    attention_at: serverNowIso(),
  }
}

function waitAfterAttempt(stored: SyncRecord, options: FailureOptions): Partial<SyncRecord> {
  const { retryAfterMs, is4xx } = options
  const isAsked = isWait(retryAfterMs)
  const streak = (stored._4xx_streak ?? 0) + 1
  const needsFloor = !isAsked && is4xx && streak >= CLIENT_ERROR_STREAK_MIN
  const delay = computeBackoffMs(stored.sync_attempt_count, {
    retryAfterMs,
    floorMs: needsFloor ? CLIENT_ERROR_FLOOR_MS : 0,
  })
  return {
    next_sync_attempt_at: new Date(serverNowMs() + delay).toISOString(),
    sync_wait_reason: isAsked ? 'retry-after' : 'backoff',
  }
}

import { TAXONOMY_CODES } from '../../diagnosticCodes'
import { logger } from '../../logger/logger'
import { engineState } from '../engineState'
import { debugLine } from '../syncEvents'
import type { PushOutcome, SyncRecord, SyncStore } from '../syncFields'
import { type FailureOptions, markFailed } from './recordMarks'

/**
 * Starts a push and holds the locks until it ends. Call it right after testing the locks, without
 * waiting in between. A push that throws is a fault of the app: the record keeps it as its error.
 */
export async function runPush<T extends SyncRecord>(
  store: SyncStore,
  record: T,
  locks: string[],
  push: (record: T) => Promise<PushOutcome>,
  onThrow: FailureOptions = {},
): Promise<PushOutcome> {
  const { inFlightPushes } = engineState
  const pending = push(record).catch(error => noteThrow(store, record, error, onThrow))
  for (const lock of locks) inFlightPushes.set(lock, pending)
  try {
    return await pending
  } finally {
    for (const lock of locks) {
      if (inFlightPushes.get(lock) === pending) inFlightPushes.delete(lock)
    }
  }
}

async function noteThrow(
  store: SyncStore,
  record: SyncRecord,
  error: unknown,
  options: FailureOptions,
): Promise<PushOutcome> {
  const code = TAXONOMY_CODES.SYNC_PUSH_EXCEPTION
  const message = (error instanceof Error && error.message) || 'push exception'
  const { client_uuid } = record
  debugLine(`${store} push exception`, message)
  const stack = error instanceof Error ? error.stack : undefined
  logger.report(code, `${store} push exception: ${message}`, { store, client_uuid, stack })
  await markFailed(store, record, message, { ...options, code })
  return { ok: false, code }
}

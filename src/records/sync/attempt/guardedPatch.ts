import { cloneForDb } from '../../database/operations'
import { type WritableStore, type Writing, writeTo } from '../../database/transactions'
import type { SyncRecord, SyncStore } from '../syncFields'

export type PatchResult<T> =
  | { ok: true; record: T }
  | { ok: false; aborted: 'concurrent-edit'; current: T }
  | { ok: false; aborted: 'no-record' | 'patcher-key-changed' }
  | { ok: false; aborted: 'get-error' | 'patcher-throw' | 'put-throw'; err: unknown }

/**
 * Changes a stored record on the spot: reads it, lets `patcher` make the new one and writes that,
 * all in one transaction, so that no edit of a screen gets lost in between. With an expected
 * version, a record that has been edited since stays as it is. The patcher cannot wait for anything.
 */
export function guardedPatch<T extends SyncRecord = SyncRecord>(
  store: SyncStore,
  key: string,
  expectedVersion: number | null,
  patcher: (stored: T) => T,
): Promise<PatchResult<T>> {
  const abortText = `tx aborted on ${store}`
  async function work(transaction: Writing): Promise<PatchResult<T>> {
    const records = transaction.objectStore(store)
    const read = await readForPatch<T>(records, key)
    if (!read.ok) return read
    const patch = patched(read.record, expectedVersion, patcher)
    if (!patch.ok) return patch
    try {
      records.put(patch.record)
      return patch
    } catch (err) {
      return { ok: false, aborted: 'put-throw', err }
    }
  }
  // The record itself is stored: on a full phone its marks are for this run.
  return writeTo(store, abortText, work, { canBeHeld: true })
}

async function readForPatch<T extends object>(
  records: WritableStore,
  key: string,
): Promise<PatchResult<T>> {
  try {
    const record = await records.get<T>(key)
    return record ? { ok: true, record } : { ok: false, aborted: 'no-record' }
  } catch (err) {
    return { ok: false, aborted: 'get-error', err }
  }
}

function patched<T extends SyncRecord>(
  stored: T,
  expectedVersion: number | null,
  patcher: (stored: T) => T,
): PatchResult<T> {
  if (expectedVersion !== null && (stored.record_version ?? 0) > expectedVersion) {
    return { ok: false, aborted: 'concurrent-edit', current: stored }
  }
  try {
    const next = patcher(stored)
    if (next?.client_uuid !== stored.client_uuid) {
      return { ok: false, aborted: 'patcher-key-changed' }
    }
    return { ok: true, record: cloneForDb(next) }
  } catch (err) {
    return { ok: false, aborted: 'patcher-throw', err }
  }
}

import { getDb } from '../database/connection'
import { cloneForDb } from '../database/operations'
import type { StoreName } from '../database/stores'
import type { SyncRecord } from './syncFields'

export type PatchResult<T> =
  | { ok: true; record: T }
  | { ok: false; aborted: 'concurrent-edit'; current: T }
  | { ok: false; aborted: 'no-record' | 'patcher-key-changed' }
  | { ok: false; aborted: 'get-error' | 'patcher-throw' | 'put-throw'; err: unknown }

/**
 * Changes a stored record on the spot: reads it, lets `patcher` make the new one and writes that,
 * all in one transaction, so that no edit of a screen gets lost in between. With an expected
 * version it leaves a record alone that has been edited since. The patcher cannot wait for anything.
 */
export async function guardedPatch<T extends SyncRecord = SyncRecord>(
  store: StoreName,
  key: string,
  expectedVersion: number | null,
  patcher: (stored: T) => T,
): Promise<PatchResult<T>> {
  const db = await getDb()
  return new Promise((resolve, reject) => {
    const transaction = db.transaction(store, 'readwrite')
    const records = transaction.objectStore(store)
    let result: PatchResult<T> = { ok: false, aborted: 'no-record' }

    const read: IDBRequest<T | undefined> = records.get(key)
    read.onsuccess = () => {
      if (read.result) result = patched(read.result, expectedVersion, patcher)
      if (!result.ok) return
      try {
        records.put(result.record)
      } catch (err) {
        result = { ok: false, aborted: 'put-throw', err }
      }
    }
    read.onerror = event => {
      event.preventDefault()
      result = { ok: false, aborted: 'get-error', err: read.error }
    }
    transaction.oncomplete = () => resolve(result)
    transaction.onabort = () => reject(transaction.error ?? new Error(`tx aborted on ${store}`))
  })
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

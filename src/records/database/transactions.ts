import { getDb } from './connection'
import { askForPersistentStorage } from './persistence'
import type { StoreName } from './stores'

export function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/** Asks one thing of one store. */
export async function readFrom<T>(
  store: StoreName,
  ask: (records: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const db = await getDb()
  return resultOf(ask(db.transaction(store, 'readonly').objectStore(store)))
}

const commits = new Map<StoreName, number>()

/** How many transactions of this page have written to the store. Another tab's do not count. */
export function commitsTo(store: StoreName): number {
  return commits.get(store) ?? 0
}

/**
 * Runs `work` in one transaction and answers when that has committed. An error in `work` undoes all
 * of it. `work` may wait for requests of its transaction and for nothing else: a transaction without
 * a pending request ends by itself. Where `work` may leave stores alone, it notes the others in
 * `written`.
 */
export async function writeTo<T>(
  stores: StoreName | StoreName[],
  abortText: string,
  work: (transaction: IDBTransaction) => Promise<T>,
  written: Iterable<StoreName> = [stores].flat(),
): Promise<T> {
  const db = await getDb()
  const transaction = db.transaction(stores, 'readwrite')
  const committed = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => {
      for (const store of written) commits.set(store, commitsTo(store) + 1)
      void askForPersistentStorage()
      resolve()
    }
    transaction.onabort = () => reject(transaction.error ?? new Error(abortText))
  })
  const worked = work(transaction).catch(async error => {
    try {
      transaction.abort()
    } catch {
      // It had ended before and took the work along: its own error tells why.
      await committed
    }
    throw error
  })
  const [result] = await Promise.all([worked, committed])
  return result
}

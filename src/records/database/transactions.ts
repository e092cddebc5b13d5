import { noteCommit, type Written } from './commits'
import { getDb } from './connection'
import { askForPersistentStorage } from './persistence'
import { STORE_KEY_PATHS, type StoreName } from './stores'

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

/** A store inside a writing transaction. */
export interface WritableStore extends Pick<IDBObjectStore, 'get' | 'index'> {
  put(record: object): void
  delete(key: IDBValidKey): void
}

export interface Writing {
  objectStore(store: StoreName): WritableStore
}

/** Notes the key of whatever is put or deleted. */
function writingOf(transaction: IDBTransaction, written: Written): Writing {
  function objectStore(store: StoreName): WritableStore {
    const records = transaction.objectStore(store)
    const note = (key: IDBValidKey) =>
      written.set(store, (written.get(store) ?? new Set()).add(key))
    return {
      get: key => records.get(key),
      index: name => records.index(name),
      put(record) {
        records.put(record)
        note(Reflect.get(record, STORE_KEY_PATHS[store]))
      },
      delete(key) {
        records.delete(key)
        note(key)
      },
    }
  }
  return { objectStore }
}

/**
 * Runs `work` in one transaction and answers when that has committed. An error in `work` undoes all
 * of it. `work` may wait for requests of its transaction and for nothing else: a transaction without
 * a pending request ends by itself.
 */
export async function writeTo<T>(
  stores: StoreName | StoreName[],
  abortText: string,
  work: (transaction: Writing) => Promise<T>,
): Promise<T> {
  const db = await getDb()
  const transaction = db.transaction(stores, 'readwrite')
  const written: Written = new Map()
  const committed = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => {
      noteCommit(written)
      void askForPersistentStorage()
      resolve()
    }
    transaction.onabort = () => reject(transaction.error ?? new Error(abortText))
  })
  const worked = work(writingOf(transaction, written)).catch(async error => {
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

import { noteCommit } from './commits'
import { getDb } from './connection'
import {
  heldRows,
  hold,
  isIndexedAs,
  keyIn,
  keysOver,
  type Rows,
  type RowsByStore,
  recordOver,
  recordsOver,
  storesWithHeldRows,
} from './heldRows'
import { askForPersistentStorage } from './persistence'
import { noteFull } from './space'
import { STORES, type StoreName } from './stores'

export function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/** Asks one thing of one store as it is stored, without its held rows. */
export async function readFrom<T>(
  store: StoreName,
  ask: (records: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const db = await getDb()
  return resultOf(ask(db.transaction(store, 'readonly').objectStore(store)))
}

/** A store inside a writing transaction. A read that fails leaves the transaction as it is. */
export interface WritableStore {
  get<T extends object>(key: IDBValidKey): Promise<T | undefined>
  getAllByIndex<T extends object>(index: string, value: IDBValidKey): Promise<T[]>
  keysByIndex(index: string, value: IDBValidKey): Promise<IDBValidKey[]>
  put(record: object): void
  delete(key: IDBValidKey): void
}

export interface Writing {
  objectStore(store: StoreName): WritableStore
}

/** Unhandled, the error of a read would abort the transaction and hide itself behind the abort. */
function readIn<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = event => {
      event.preventDefault()
      reject(request.error)
    }
  })
}

/** Notes whatever is put or deleted. With `holds`, nothing is stored. */
function writingOf(transaction: IDBTransaction, written: RowsByStore, holds: boolean): Writing {
  function objectStore(store: StoreName): WritableStore {
    const records = transaction.objectStore(store)
    function note(key: IDBValidKey, record: object | null) {
      const rows: Rows = written.get(store) ?? new Map()
      written.set(store, rows.set(key, record))
    }
    /** What stands in the place of stored records at this point of the transaction. */
    function rowsNow() {
      const before = heldRows(store)
      const own = written.get(store)
      if (!own || !(before || holds)) return before
      const stored = [...(before ?? [])].filter(([key]) => !own.has(key))
      return new Map(holds ? [...stored, ...own] : stored)
    }
    return {
      get: async key => recordOver(rowsNow(), key, await readIn(records.get(key))),
      async getAllByIndex(index, value) {
        const range = IDBKeyRange.only(value)
        const stored = await readIn(records.index(index).getAll(range))
        return recordsOver(store, rowsNow(), stored, isIndexedAs(index, value))
      },
      async keysByIndex(index, value) {
        const range = IDBKeyRange.only(value)
        const stored = await readIn(records.index(index).getAllKeys(range))
        return keysOver(rowsNow(), stored, isIndexedAs(index, value))
      },
      put(record) {
        if (!holds) records.put(record)
        note(keyIn(store, record), record)
      },
      delete(key) {
        if (!holds) records.delete(key)
        note(key, null)
      },
    }
  }
  return { objectStore }
}

export interface WriteOptions {
  /**
   * On a full phone the rows are held beside the store. Only for what the server can say again: all
   * else must be stored, or its author has to hear that it is not.
   */
  canBeHeld?: boolean
}

function isOutOfSpace(error: unknown) {
  return error instanceof DOMException && error.name === 'QuotaExceededError'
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
  { canBeHeld = false }: WriteOptions = {},
): Promise<T> {
  try {
    return await commit(stores, abortText, work, false)
  } catch (error) {
    if (!isOutOfSpace(error)) throw error
    noteFull(findSpace)
    if (!canBeHeld) throw error
    return commit(stores, abortText, work, true)
  }
}

async function commit<T>(
  stores: StoreName | StoreName[],
  abortText: string,
  work: (transaction: Writing) => Promise<T>,
  holds: boolean,
): Promise<T> {
  const db = await getDb()
  const transaction = db.transaction(stores, 'readwrite')
  const written: RowsByStore = new Map()
  const committed = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => {
      noteCommit(written, !holds)
      if (holds) hold(written)
      else void askForPersistentStorage()
      resolve()
    }
    transaction.onabort = () => reject(transaction.error ?? new Error(abortText))
  })
  const worked = work(writingOf(transaction, written, holds)).catch(async error => {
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

/** Room for some hundred travellers, in rows that are small enough to lie in the store itself. */
const SPACE_ROWS = 16
const SPACE_ROW_LENGTH = 60_000

/** Fails while the phone is full. What is held goes into the store as soon as there is room for it. */
async function findSpace() {
  const stores = storesWithHeldRows()
  const [first] = stores
  if (first) {
    await writeTo(stores, 'held rows not stored', async transaction => {
      // From this read on nobody else writes to the stores.
      await transaction.objectStore(first).get('')
      for (const store of stores) {
        for (const [key, row] of heldRows(store) ?? []) {
          if (row) transaction.objectStore(store).put(row)
          else transaction.objectStore(store).delete(key)
        }
      }
    })
  }
  await writeTo(STORES.SYNC_BATCHES, 'no space', async transaction => {
    const rows = transaction.objectStore(STORES.SYNC_BATCHES)
    const text = ' '.repeat(SPACE_ROW_LENGTH)
    const keys = Array.from({ length: SPACE_ROWS }, (_, row) => `space-${row}`)
    for (const client_batch_uuid of keys) rows.put({ client_batch_uuid, text })
    for (const key of keys) rows.delete(key)
  })
}

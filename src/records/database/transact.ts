import { asServerCopy, cloneForDb, deleteByIndex } from './operations'
import type { StoreRecords } from './storeRecords'
import type { StoreName } from './stores'
import { type WriteOptions, type Writing, writeTo } from './transactions'

/** The reads and writes of one transaction. A read sees the writes made before it. */
export interface Transaction<Stores extends StoreName> {
  get<S extends Stores>(store: S, key: IDBValidKey): Promise<StoreRecords[S] | null>
  getAllByIndex<S extends Stores>(
    store: S,
    index: string,
    value: IDBValidKey,
  ): Promise<StoreRecords[S][]>
  /** Inserts the record or replaces the one with its key; gives the plain copy that is stored. */
  put<S extends Stores>(store: S, record: StoreRecords[S]): StoreRecords[S]
  /** `put` through `asServerCopy`, for a row whose fields are the server's business. */
  putServerCopy<S extends Stores>(store: S, row: object): StoreRecords[S]
  delete(store: Stores, key: IDBValidKey): void
  /** Puts the records in the place of all those whose field equals the value. */
  replaceByIndex<S extends Stores>(
    store: S,
    index: string,
    value: IDBValidKey,
    records: readonly StoreRecords[S][],
  ): Promise<void>
}

/**
 * Reads and writes several stores in one commit, all or none, and gives what `work` gives; an error
 * in `work` undoes everything. `work` may wait for `tx` only, never for a request or a timer. A store
 * that `work` leaves alone does not count as written.
 */
export function transact<Stores extends StoreName, T>(
  stores: Stores | readonly Stores[],
  work: Work<Stores, T>,
): Promise<T> {
  return run(stores, work)
}

/**
 * `transact` for what the server has said and can say again: a phone without space for it remembers
 * it until there is some, at the longest for this run.
 */
export function transactServersWord<Stores extends StoreName, T>(
  stores: Stores | readonly Stores[],
  work: Work<Stores, T>,
): Promise<T> {
  return run(stores, work, { canBeHeld: true })
}

type Work<Stores extends StoreName, T> = (tx: Transaction<Stores>) => Promise<T>

function run<Stores extends StoreName, T>(
  stores: Stores | readonly Stores[],
  work: Work<Stores, T>,
  options?: WriteOptions,
) {
  const names: StoreName[] = typeof stores === 'string' ? [stores] : [...stores]
  const abortText = `transaction aborted on ${names.join(', ')}`
  return writeTo(names, abortText, async tx => work(operationsOf(tx)), options)
}

function operationsOf(transaction: Writing): Transaction<StoreName> {
  function put<T extends object>(store: StoreName, record: T): T {
    const copy = cloneForDb(record)
    transaction.objectStore(store).put(copy)
    return copy
  }
  return {
    get: async (store, key) => (await transaction.objectStore(store).get(key)) ?? null,
    getAllByIndex: (store, index, value) =>
      transaction.objectStore(store).getAllByIndex(index, value),
    put,
    // Here the server's rows enter the store: its word is taken for their shape.
    putServerCopy: (store, row) => put(store, JSON.parse(JSON.stringify(asServerCopy(row)))),
    delete: (store, key) => transaction.objectStore(store).delete(key),
    async replaceByIndex(store, index, value, records) {
      await deleteByIndex(transaction.objectStore(store), index, value)
      for (const record of records) put(store, record)
    },
  }
}

import { isRecord } from '../guards'
import { dbLog } from './connection'
import { heldRows, isIndexedAs, keysOver, recordOver, recordsOver } from './heldRows'
import type { StoreRecords } from './storeRecords'
import { STORE_KEY_PATHS, type StoreName } from './stores'
import { readFrom, type WritableStore, writeTo } from './transactions'

export async function dbGet<S extends StoreName>(
  store: S,
  key: IDBValidKey,
): Promise<StoreRecords[S] | null> {
  const stored = await readFrom(store, records => records.get(key))
  return recordOver(heldRows(store), key, stored) ?? null
}

/** Every record of the store in the order of their keys. */
export async function dbGetAll<S extends StoreName>(store: S): Promise<StoreRecords[S][]> {
  const stored: StoreRecords[S][] = await readFrom(store, records => records.getAll())
  return recordsOver(store, heldRows(store), stored, () => true)
}

/** The records whose field equals the value; the number 1 and the text "1" are different values. */
export async function dbGetAllByIndex<S extends StoreName>(
  store: S,
  index: string,
  value: IDBValidKey,
): Promise<StoreRecords[S][]> {
  const only = IDBKeyRange.only(value)
  const stored = await readFrom(store, records => records.index(index).getAll(only))
  return recordsOver(store, heldRows(store), stored, isIndexedAs(index, value))
}

export async function dbCount(store: StoreName): Promise<number> {
  if (heldRows(store)) return (await dbGetAll(store)).length
  return readFrom(store, records => records.count())
}

export async function dbCountByIndex(
  store: StoreName,
  index: string,
  value: IDBValidKey,
): Promise<number> {
  if (heldRows(store)) return (await dbKeysByIndex(store, index, value)).length
  return readFrom(store, records => records.index(index).count(IDBKeyRange.only(value)))
}

export async function dbKeysByIndex(
  store: StoreName,
  index: string,
  value: IDBValidKey,
): Promise<IDBValidKey[]> {
  const only = IDBKeyRange.only(value)
  const stored = await readFrom(store, records => records.index(index).getAllKeys(only))
  return keysOver(heldRows(store), stored, isIndexedAs(index, value))
}

/** Inserts the record or replaces the one with its key. */
export async function dbPut(store: StoreName, record: object): Promise<void> {
  const copy = cloneForDb(record)
  await writeTo(store, `IDB put aborted on ${store}`, async transaction => {
    transaction.objectStore(store).put(copy)
  })
}

export async function dbDelete(store: StoreName, key: IDBValidKey): Promise<void> {
  await writeTo(store, `IDB delete aborted on ${store}`, async transaction => {
    transaction.objectStore(store).delete(key)
  })
}

export async function dbPutBatch(
  store: StoreName,
  records: readonly object[] | null | undefined,
): Promise<void> {
  if (!records?.length) return
  const copies = records.map(cloneForDb)
  await writeTo(store, `dbPutBatch aborted on ${store}`, async transaction => {
    for (const copy of copies) transaction.objectStore(store).put(copy)
  })
}

/** Puts the records in the place of all those whose field equals the value. */
export function dbReplaceAll(
  store: StoreName,
  index: string,
  value: IDBValidKey,
  records?: readonly object[] | null,
): Promise<{ deleted: number; inserted: number }> {
  const copies = (records ?? []).map(cloneForDb)
  return writeTo(store, `dbReplaceAll aborted on ${store}`, async transaction => {
    const deleted = await deleteByIndex(transaction.objectStore(store), index, value)
    for (const copy of copies) transaction.objectStore(store).put(copy)
    return { deleted, inserted: copies.length }
  })
}

/** Answers how many records it deleted. */
export function dbDeleteByIndex(
  store: StoreName,
  index: string,
  value: IDBValidKey,
): Promise<number> {
  return writeTo(store, `dbDeleteByIndex aborted on ${store}`, transaction =>
    deleteByIndex(transaction.objectStore(store), index, value),
  )
}

/** Inside a transaction; answers how many records it deleted. */
export async function deleteByIndex(records: WritableStore, index: string, value: IDBValidKey) {
  const keys = await records.keysByIndex(index, value)
  for (const key of keys) records.delete(key)
  return keys.length
}

/** Like `dbPut`, but a record that has been edited since this copy was read stays as it is. */
export async function safeDbPut(store: StoreName, record: object): Promise<void> {
  const copy = cloneForDb(record)
  const key = Reflect.get(copy, STORE_KEY_PATHS[store])
  await writeTo(store, `IDB put aborted on ${store}`, async transaction => {
    const records = transaction.objectStore(store)
    // A record that cannot be read must not stand in the way of a good one.
    const storedVersion = versionOf(await records.get(key).catch(() => null))
    const version = versionOf(copy)
    if (storedVersion > version) {
      dbLog(
        'WARN',
        `safeDbPut: stale write BLOCKED — ${store}/${key} ` +
          `(stored v${storedVersion} > write v${version})`,
      )
      return
    }
    records.put(copy)
  })
}

function versionOf(record: unknown) {
  return (isRecord(record) && Number(record.record_version)) || 0
}

export interface AtomicWrite {
  store: StoreName
  record: object
}

/** Writes records of several stores, all or none. */
export async function dbAtomicWrite(
  items: readonly AtomicWrite[] | null | undefined,
): Promise<void> {
  if (!items?.length) return
  const writes = items.map(({ store, record }) => ({ store, copy: cloneForDb(record) }))
  await writeTo(storesOf(items), 'dbAtomicWrite aborted', async transaction => {
    for (const { store, copy } of writes) transaction.objectStore(store).put(copy)
  })
}

export interface AtomicTransform<S extends StoreName = StoreName> {
  store: S
  key: IDBValidKey
  /** Makes the new record at once: it cannot wait for anything. */
  transform(stored: StoreRecords[S]): StoreRecords[S]
}

/**
 * Changes stored records of several stores, all or none, and answers the new ones. Every record is
 * read before the first is written.
 */
export function dbAtomicTransform<Stores extends StoreName[]>(
  items: readonly [...{ [Item in keyof Stores]: AtomicTransform<Stores[Item]> }] | null | undefined,
): Promise<{ [Item in keyof Stores]: StoreRecords[Stores[Item]] }>
export async function dbAtomicTransform(
  items: readonly AtomicTransform[] | null | undefined,
): Promise<object[]> {
  if (!items?.length) return []
  return writeTo(storesOf(items), 'dbAtomicTransform aborted', async transaction => {
    const reads = items.map(({ store, key }) =>
      transaction.objectStore(store).get<StoreRecords[StoreName]>(key),
    )
    const stored = await Promise.all(reads)
    return items.map(({ store, key, transform }, position) => {
      const record = stored[position]
      if (!record) throw new Error(`Missing ${store} record for atomic update`)
      const copy = cloneForDb(transform(record))
      if (!isRecord(copy) || copy[STORE_KEY_PATHS[store]] !== key) {
        throw new Error(`Atomic update changed ${store} key`)
      }
      transaction.objectStore(store).put(copy)
      return copy
    })
  })
}

function storesOf(items: readonly { store: StoreName }[]) {
  return [...new Set(items.map(item => item.store))]
}

/**
 * The plain data that the database keeps of a record: no functions, dates as texts. Where a record
 * has no JSON form (a cycle, say), its own fields without functions and symbols.
 */
export function cloneForDb<T>(record: T): T {
  if (typeof record !== 'object' || record === null) return record
  try {
    return JSON.parse(JSON.stringify(record))
  } catch {
    const copy = { ...record }
    for (const [field, value] of Object.entries(copy)) {
      if (typeof value === 'function' || typeof value === 'symbol')
        Reflect.deleteProperty(copy, field)
    }
    return copy
  }
}

/**
 * A copy of a row that came from the server. Stored as `SYNCED`, it must also tell that the server
 * has this very version, or the sync engine would send it back.
 */
export function asServerCopy<T extends object>(record: T): T {
  if (Reflect.get(record, 'sync_status') !== 'SYNCED') return { ...record }
  return { ...record, last_synced_record_version: Reflect.get(record, 'record_version') }
}

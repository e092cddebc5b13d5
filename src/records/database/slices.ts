import { getDb } from './connection'
import type { StoreName } from './stores'
import { readFrom, resultOf } from './transactions'

interface KeyedRecord {
  client_uuid: string
}

/** Small enough that turning a slice into records never holds up the screen. */
const SLICE_SIZE = 100

/** All records of a store in the order of their keys, a slice at a time. */
export async function* allRecords<T extends KeyedRecord>(store: StoreName): AsyncGenerator<T[]> {
  let rest: IDBKeyRange | null = null
  for (;;) {
    const range = rest
    const slice: T[] = await readFrom<T[]>(store, records => records.getAll(range, SLICE_SIZE))
    const last = slice.at(-1)
    if (!last) return
    yield slice
    rest = IDBKeyRange.lowerBound(last.client_uuid, true)
  }
}

/** The records that the server lacks, in the order of their keys, a slice at a time. */
export async function* unsentRecords<T extends KeyedRecord>(store: StoreName) {
  yield* recordsOf<T>(
    store,
    await readFrom(store, records => records.index('sync_status').getAllKeys('UNSYNCED')),
  )
}

/** The records of these keys as they are now, a slice at a time. */
export async function* recordsOf<T extends KeyedRecord>(
  store: StoreName,
  keys: IDBValidKey[],
): AsyncGenerator<(T | undefined)[]> {
  for (let start = 0; start < keys.length; start += SLICE_SIZE) {
    yield await readMany<T>(store, keys.slice(start, start + SLICE_SIZE))
  }
}

async function readMany<T>(store: StoreName, keys: IDBValidKey[]): Promise<(T | undefined)[]> {
  const db = await getDb()
  const records = db.transaction(store, 'readonly').objectStore(store)
  return Promise.all(keys.map(key => resultOf<T | undefined>(records.get(key))))
}

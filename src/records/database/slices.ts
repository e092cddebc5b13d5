import { getDb } from './connection'
import { heldRows, keyIn, recordOver, recordsOver } from './heldRows'
import { dbKeysByIndex } from './operations'
import type { StoreRecords } from './storeRecords'
import type { StoreName } from './stores'
import { readFrom, resultOf } from './transactions'

/** Small enough that turning a slice into records never holds up the screen. */
const SLICE_SIZE = 100

/** All records of a store in the order of their keys, a slice at a time. */
export async function* allRecords<S extends StoreName>(
  store: S,
): AsyncGenerator<StoreRecords[S][]> {
  let rest: IDBKeyRange | null = null
  for (;;) {
    const range = rest
    const slice: StoreRecords[S][] = await readFrom(store, all => all.getAll(range, SLICE_SIZE))
    const last = slice.at(-1)
    const next = last ? IDBKeyRange.lowerBound(keyIn(store, last), true) : null
    const isWithin = (key: IDBValidKey) => (range?.includes(key) ?? true) && !next?.includes(key)
    const records = recordsOver(store, heldRows(store), slice, (_, key) => isWithin(key))
    if (records.length > 0) yield records
    if (!next) return
    rest = next
  }
}

/** The last records by an index, in no order: something to show while the whole store is read. */
export async function newestRecords<S extends StoreName>(
  store: S,
  index: string,
  count: number,
): Promise<StoreRecords[S][]> {
  const byIndex = (await getDb()).transaction(store, 'readonly').objectStore(store).index(index)
  const walk = byIndex.openKeyCursor(null, 'prev')
  const last = await resultOf(walk)
  if (!last) return []
  last.advance(count)
  const first = await resultOf(walk)
  const range = first && IDBKeyRange.lowerBound(first.key, true)
  const stored: StoreRecords[S][] = await resultOf(byIndex.getAll(range, count))
  return stored.flatMap(record => recordOver(heldRows(store), keyIn(store, record), record) ?? [])
}

/** The records that the server lacks, in the order of their keys, a slice at a time. */
export async function* unsentRecords<S extends StoreName>(store: S) {
  yield* recordsOf(store, await dbKeysByIndex(store, 'sync_status', 'UNSYNCED'))
}

/** The records of these keys as they are now, a slice at a time. */
export async function* recordsOf<S extends StoreName>(
  store: S,
  keys: readonly IDBValidKey[],
): AsyncGenerator<(StoreRecords[S] | undefined)[]> {
  for (let start = 0; start < keys.length; start += SLICE_SIZE) {
    const records = (await getDb()).transaction(store, 'readonly').objectStore(store)
    const slice = keys.slice(start, start + SLICE_SIZE)
    const stored = await Promise.all(slice.map(key => resultOf(records.get(key))))
    const held = heldRows(store)
    yield slice.map((key, position) => recordOver(held, key, stored[position]))
  }
}

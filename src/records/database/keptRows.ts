import { commitsTo, keysWrittenSince } from './commits'
import { getDb } from './connection'
import { allRecords, recordsOf } from './slices'
import type { StoreRecords } from './storeRecords'
import { STORE_KEY_PATHS, type StoreName } from './stores'

interface Kept<Row> {
  db: IDBDatabase
  /** How many commits the rows reflect. */
  commits: number
  /** In order; each belongs to the row in its place. */
  keys: IDBValidKey[]
  rows: Row[]
}

/** Where the key stands among ordered ones, or would stand. */
function placeOf(key: IDBValidKey, keys: IDBValidKey[]) {
  let [low, high] = [0, keys.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (indexedDB.cmp(keys[middle], key) < 0) low = middle + 1
    else high = middle
  }
  return low
}

/**
 * Makes a reader of a whole store, in the order of its keys. It keeps what `slim` makes of each record
 * (null leaves one out) and gives that very list again until the store is written to. A pass over a
 * year's work takes a phone seconds, so there is only one: later, what was written is read again.
 * `slim` may depend on its record only.
 */
export function keptRows<S extends StoreName, Row>(
  store: S,
  slim: (record: StoreRecords[S]) => Row | null,
): () => Promise<readonly Row[]> {
  async function readAll(db: IDBDatabase) {
    const kept: Kept<Row> = { db, commits: commitsTo(store), keys: [], rows: [] }
    for await (const slice of allRecords(store)) {
      for (const record of slice) {
        const row = slim(record)
        if (row === null) continue
        kept.keys.push(Reflect.get<object, string>(record, STORE_KEY_PATHS[store]))
        kept.rows.push(row)
      }
    }
    return kept
  }

  async function readWritten(last: Kept<Row>): Promise<Kept<Row>> {
    const commits = commitsTo(store)
    if (commits === last.commits) return last
    const written = keysWrittenSince(store, last.commits)
    const [keys, rows] = [[...last.keys], [...last.rows]]
    const nextKeys = written.values()
    for await (const slice of recordsOf(store, written)) {
      for (const record of slice) {
        const key = nextKeys.next().value ?? ''
        const at = placeOf(key, keys)
        const replaced = Number(keys[at] === key)
        const row = record ? slim(record) : null
        keys.splice(at, replaced, ...(row === null ? [] : [key]))
        rows.splice(at, replaced, ...(row === null ? [] : [row]))
      }
    }
    return { db: last.db, commits, keys, rows }
  }

  let kept: Kept<Row> | undefined
  let reading: Promise<unknown> = Promise.resolve()

  async function read() {
    // While the connection was closed, anything may have become of the store.
    const db = await getDb()
    kept = await (kept?.db === db ? readWritten(kept) : readAll(db))
    return kept.rows
  }

  return () => {
    const rows = reading.then(read)
    // The caller hears of a failure; the next one tries again.
    reading = rows.catch(() => {})
    return rows
  }
}

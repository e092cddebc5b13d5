import { STORE_KEY_PATHS, type StoreName } from './stores'

/** By key; null stands for a record that is gone. */
export type Rows = Map<IDBValidKey, object | null>
export type RowsByStore = Map<StoreName, Rows>

/**
 * What the server has said of this phone's records while there was no space to store it. Readers get
 * these rows in place of the stored ones. They end with the run: the server can say it again.
 */
const held: RowsByStore = new Map()

export const heldRows = (store: StoreName): Rows | undefined => held.get(store)
export const storesWithHeldRows = () => [...held.keys()]

/** Whoever writes or reads a row may change it afterwards. */
const copyOf = (row: object) => JSON.parse(JSON.stringify(row))

export function hold(written: RowsByStore) {
  for (const [store, rows] of written) {
    const all: Rows = held.get(store) ?? new Map()
    for (const [key, row] of rows) all.set(key, row && copyOf(row))
    held.set(store, all)
  }
}

/** The store has something newer under these keys. */
export function letGo(store: StoreName, keys: Iterable<IDBValidKey>) {
  const rows = held.get(store)
  if (!rows) return
  for (const key of keys) rows.delete(key)
  if (rows.size === 0) held.delete(store)
}

/** What is stored under a key, or the row that stands in its place. */
export function recordOver<T>(
  rows: Rows | undefined,
  key: IDBValidKey,
  stored: T | undefined,
): T | undefined {
  const row = rows?.get(key)
  if (row === undefined) return stored
  return row ? copyOf(row) : undefined
}

export function keyIn(store: StoreName, record: object): IDBValidKey {
  return Reflect.get(record, STORE_KEY_PATHS[store])
}

type Belongs = (row: object, key: IDBValidKey) => boolean

/** Stored records with `rows` in their places, as far as those belong to what was read. */
export function recordsOver<T extends object>(
  store: StoreName,
  rows: Rows | undefined,
  stored: T[],
  belongs: Belongs,
): T[] {
  return listOver(rows, stored, record => keyIn(store, record), copyOf, belongs)
}

export function keysOver(rows: Rows | undefined, stored: IDBValidKey[], belongs: Belongs) {
  const itself = (key: IDBValidKey) => key
  return listOver(rows, stored, itself, (_, key) => key, belongs)
}

function listOver<T>(
  rows: Rows | undefined,
  stored: T[],
  keyOf: (item: T) => IDBValidKey,
  itemOf: (row: object, key: IDBValidKey) => T,
  belongs: Belongs,
): T[] {
  if (!rows?.size) return stored
  const others = stored.filter(item => !rows.has(keyOf(item)))
  const own = [...rows].flatMap(([key, row]) =>
    row && belongs(row, key) ? [itemOf(row, key)] : [],
  )
  return [...others, ...own].sort((a, b) => indexedDB.cmp(keyOf(a), keyOf(b)))
}

/** Whether an index lists the row under this value. */
export const isIndexedAs = (index: string, value: IDBValidKey) => (row: object) =>
  Reflect.get(row, index) === value

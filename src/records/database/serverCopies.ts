import type { SyncRecord } from '../sync/syncFields'
import { asServerCopy } from './operations'
import type { StoreRecords } from './storeRecords'
import { STORE_KEY_PATHS, type StoreName } from './stores'
import { transact } from './transact'

type Versions = Pick<SyncRecord, 'sync_status' | 'record_version' | 'last_synced_record_version'>

/**
 * The phone holds nothing of this record that the server lacks. Unlike the engine's `isUpToDate`,
 * this trusts records that older releases marked as sent without a version.
 */
export function isSent({ sync_status, last_synced_record_version, record_version = 0 }: Versions) {
  return (
    sync_status === 'SYNCED' && (last_synced_record_version ?? record_version) >= record_version
  )
}

export interface StoredRow<Row, Stored> {
  row: Row
  /** What the store holds under the row's key now. */
  record: Stored | null
  outcome: 'inserted' | 'updated' | 'kept'
}

interface ServerRowOptions<Row> {
  /** Where a row's key is not in the store's own key field. */
  keyOf?(row: Row): unknown
  /** Fields whose change alone is not worth a write; `synced_at` never is. */
  ignore?: readonly string[]
  /** `transactServersWord` for a list that shows nothing but what the store gives. */
  write?: typeof transact
}

/**
 * Stores rows of the server in one transaction. `merge` gets each row with the record as it is stored
 * at that moment, and gives the record to store (with its `sync_status`) or null to leave it. Rows
 * without a key are left out, and a record that would not change is not written.
 */
export async function storeServerRows<S extends StoreName, Row extends object>(
  store: S,
  rows: readonly Row[],
  merge: (stored: StoreRecords[S] | null, row: Row) => object | null,
  {
    keyOf = row => Reflect.get(row, STORE_KEY_PATHS[store]),
    ignore = [],
    write = transact,
  }: ServerRowOptions<Row> = {},
): Promise<StoredRow<Row, StoreRecords[S]>[]> {
  const keyed = rows.flatMap(row => {
    const key = keyOf(row)
    return typeof key === 'number' || (typeof key === 'string' && key) ? [{ key, row }] : []
  })
  if (keyed.length === 0) return []

  return write(store, async tx => {
    const reads = keyed.map(async ({ key }) => [key, await tx.get(store, key)] as const)
    const records = new Map<IDBValidKey, StoreRecords[S] | null>(await Promise.all(reads))
    return keyed.map(({ key, row }) => {
      const stored = records.get(key) ?? null
      const merged = merge(stored, row)
      if (!merged || merged === stored || (stored && isSameCopy(stored, merged, ignore))) {
        return { row, record: stored, outcome: 'kept' }
      }
      const record = tx.putServerCopy(store, merged)
      records.set(key, record)
      return { row, record, outcome: stored ? 'updated' : 'inserted' }
    })
  })
}

/** Whether storing `merged` would change nothing but `synced_at` and the ignored fields. */
export function isSameCopy(stored: object, merged: object, ignore: readonly string[]): boolean {
  const copy = asServerCopy(merged)
  const textOf = (record: object, field: string) => JSON.stringify(Reflect.get(record, field))
  return Object.keys({ ...stored, ...copy })
    .filter(field => field !== 'synced_at' && !ignore.includes(field))
    .every(field => textOf(stored, field) === textOf(copy, field))
}

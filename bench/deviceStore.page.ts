/*
 * Times the application's database functions against the same work done directly on IndexedDB.
 * Saving and reading come first, then the store is emptied and refilled for the counts. The
 * results are sums over all rounds, and since both sides run equally often, their ratio needs no
 * averages.
 */
import { getDb } from '@/records/database/connection'
import { dbCount, dbCountByIndex, dbGet, dbPut, dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { committed, emptyStores, newScreening, timed } from './page'

export interface DeviceStoreFigures {
  storeMs: number
  bareMs: number
  countsMs: number
  bareCountsMs: number
}

const STORE = STORES.PRIMARY_SCREENINGS
const ROUNDS = 400
const COUNT_ROUNDS = 50

/**
 * The handlers are set in the same turn as the request is made, so its event cannot come before
 * them.
 */
function answered<T>(request: IDBRequest<T>) {
  return new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/**
 * The read waits for the commit and has a transaction of its own. It must stay the same work as
 * `putAndGet`, or the ratio means nothing.
 */
async function putAndGetBare(db: IDBDatabase, record: ReturnType<typeof newScreening>) {
  const write = db.transaction(STORE, 'readwrite')
  write.objectStore(STORE).put(record)
  await committed(write)
  await answered(db.transaction(STORE).objectStore(STORE).get(record.client_uuid))
}

async function putAndGet(record: ReturnType<typeof newScreening>) {
  await dbPut(STORE, record)
  await dbGet(STORE, record.client_uuid)
}

async function countBare(db: IDBDatabase) {
  // A function, so that each count opens its own transaction.
  const records = () => db.transaction(STORE).objectStore(STORE)
  await answered(records().count())
  await answered(records().index('sync_status').count('UNSYNCED'))
}

async function count() {
  await dbCount(STORE)
  await dbCountByIndex(STORE, 'sync_status', 'UNSYNCED')
}

export default async function measure(): Promise<DeviceStoreFigures> {
  const db = await getDb()
  let storeMs = 0
  let bareMs = 0
  // Turn about, so that both meet the same state of the machine and of the store.
  for (let round = 0; round < ROUNDS; round += 1) {
    const [first, second] = [newScreening(), newScreening()]
    bareMs += await timed(() => putAndGetBare(db, first))
    storeMs += await timed(() => putAndGet(second))
  }

  // The 400 rounds wrote two records each; left in place, they would add to the 20,000 being
  // counted.
  await emptyStores()
  await dbPutBatch(
    STORE,
    Array.from({ length: 20_000 }, () => newScreening()),
  )
  let countsMs = 0
  let bareCountsMs = 0
  for (let round = 0; round < COUNT_ROUNDS; round += 1) {
    bareCountsMs += await timed(() => countBare(db))
    countsMs += await timed(count)
  }
  return { storeMs, bareMs, countsMs, bareCountsMs }
}

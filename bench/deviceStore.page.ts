import { getDb } from '@/records/database/connection'
import { dbCount, dbCountByIndex, dbGet, dbPut, dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { committed, emptyStores, newScreening, timed } from './page'

export interface DeviceStoreFigures {
  storeMs: number
  bareMs: number
  countsOf200Ms: number
  countsOf20000Ms: number
}

const STORE = STORES.PRIMARY_SCREENINGS
const ROUNDS = 400

function answered<T>(request: IDBRequest<T>) {
  return new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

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

async function countAll() {
  for (let round = 0; round < 50; round += 1) {
    await dbCount(STORE)
    await dbCountByIndex(STORE, 'sync_status', 'UNSYNCED')
  }
}

function addRecords(count: number) {
  return dbPutBatch(
    STORE,
    Array.from({ length: count }, () => newScreening()),
  )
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

  await emptyStores()
  await addRecords(200)
  const countsOf200Ms = await timed(countAll)
  await addRecords(19_800)
  const countsOf20000Ms = await timed(countAll)
  return { storeMs, bareMs, countsOf200Ms, countsOf20000Ms }
}

/*
 * Compares the sync engine with the least work that sending the same screenings could take, then
 * measures how long it blocks the screen when nothing is left to send. The order of steps in
 * `measure` matters: the address and the signed-in officer are set first, the bare loop runs
 * before the device's own `fetch` is installed, and the stores are emptied between the parts so
 * that none meets the records of another.
 */
import { AUTH_KEY } from '@/records/access/session'
import { getDb } from '@/records/database/connection'
import { dbGetAll, dbPutBatch } from '@/records/database/operations'
import { STORES, type StoreName } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { installDeviceFetch } from '@/records/server/deviceFetch'
import { flushAll, getPendingCounts } from '@/records/sync'
import { buildPrimaryScreeningPayload } from '@/records/sync/payloads/primaryScreeningPayload'
import { committed, emptyStores, longestBlock, newScreening, officer, timed } from './page'

export interface SyncEngineFigures {
  engineMs: number
  bareMs: number
  idleFlushBlockMs: number
  countsBlockMs: number
}

const SCREENINGS = STORES.PRIMARY_SCREENINGS

/** The least that sending takes: each body posted, each answer written to the device. */
async function sendBare(records: PrimaryScreeningRecord[]) {
  const db = await getDb()
  for (const record of records) {
    const response = await fetch(`${globalThis.SERVER_URL}/primary-screenings`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(buildPrimaryScreeningPayload(record)),
    })
    const { data } = await response.json()
    // Opened only once the answer has been read: an IndexedDB transaction closes by itself while
    // code waits for the network.
    const transaction = db.transaction(SCREENINGS, 'readwrite')
    transaction.objectStore(SCREENINGS).put({ ...record, id: data.id, sync_status: 'SYNCED' })
    // Waiting for the commit makes each record rest on the device before the next is sent.
    await committed(transaction)
  }
}

async function fill(store: StoreName, count: number, fields = {}) {
  const records = Array.from({ length: count }, () => newScreening(fields))
  // Writes at most 2,000 records at a time, so 10,000 take five batches.
  for (let start = 0; start < count; start += 2000) {
    await dbPutBatch(store, records.slice(start, start + 2000))
  }
}

export default async function measure(): Promise<SyncEngineFigures> {
  globalThis.SERVER_URL = `${location.origin}/staging/api`
  sessionStorage.setItem(AUTH_KEY, JSON.stringify(officer))

  await fill(SCREENINGS, 2000)
  const records = await dbGetAll(SCREENINGS)
  const bareMs = await timed(() => sendBare(records))
  await emptyStores()
  // From here on requests go through the device's `fetch`; installed any earlier, its cost would
  // be part of the bare loop as well.
  installDeviceFetch()
  // As many new, unsent screenings as the bare loop had, so that the two times can be compared.
  await fill(SCREENINGS, 2000)
  const engineMs = await timed(() => flushAll('bench'))

  await emptyStores()
  // Marked as synced, so that a flush has to look through 20,000 records in two stores and finds
  // nothing to send.
  const sent = {
    id: 7,
    sync_status: 'SYNCED',
    last_synced_record_version: 1,
    case_status: 'CLOSED',
  }
  await fill(SCREENINGS, 10_000, sent)
  await fill(STORES.SECONDARY_SCREENINGS, 10_000, sent)
  const idleFlushBlockMs = await longestBlock(() => flushAll('bench'))
  const countsBlockMs = await longestBlock(getPendingCounts)
  return { engineMs, bareMs, idleFlushBlockMs, countsBlockMs }
}

import { getDb } from '@/records/database/connection'
import { dbPutBatch } from '@/records/database/operations'
import { STORES, type StoreName } from '@/records/database/stores'
import { installDeviceFetch } from '@/records/server/deviceFetch'
import { AUTH_KEY } from '@/records/session'
import { flushAll, getPendingCounts } from '@/records/sync'
import { committed, emptyStores, longestBlock, newScreening, officer, timed } from './page'

export interface SyncEngineFigures {
  engineMs: number
  bareMs: number
  idleFlushBlockMs: number
  countsBlockMs: number
}

const SCREENINGS = STORES.PRIMARY_SCREENINGS

let lastId = 0

/** An app server that takes everything at once, so that only the phone's own work counts. */
async function acceptAll() {
  lastId += 1
  return Response.json({ success: true, data: { id: lastId } }, { status: 201 })
}

async function sendBare(records: ReturnType<typeof newScreening>[]) {
  const db = await getDb()
  for (const record of records) {
    const response = await acceptAll()
    const { data } = await response.json()
    const transaction = db.transaction(SCREENINGS, 'readwrite')
    transaction.objectStore(SCREENINGS).put({ ...record, id: data.id, sync_status: 'SYNCED' })
    await committed(transaction)
  }
}

async function fill(store: StoreName, count: number, fields = {}) {
  const records = Array.from({ length: count }, () => newScreening(fields))
  for (let start = 0; start < count; start += 2000) {
    await dbPutBatch(store, records.slice(start, start + 2000))
  }
  return records
}

export default async function measure(): Promise<SyncEngineFigures> {
  globalThis.SERVER_URL = `${location.origin}/api`
  globalThis.fetch = acceptAll
  installDeviceFetch()
  sessionStorage.setItem(AUTH_KEY, JSON.stringify(officer))

  const records = await fill(SCREENINGS, 2000)
  const bareMs = await timed(() => sendBare(records))
  await emptyStores()
  await fill(SCREENINGS, 2000)
  const engineMs = await timed(() => flushAll('bench'))

  await emptyStores()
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

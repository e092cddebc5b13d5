/*
 * Counts, for one post, where the records of each store stand, and collects those that ran into
 * trouble. Each store is read and sorted into sent and waiting, narrowed to the post and then
 * turned into figures and rows. The stores are loaded side by side, and their rows are merged into
 * one sorted list. A store that cannot be read shows zeros and does not stop the others.
 */
import { untilWritten } from '@/records/database/untilWritten'
import { sumOf } from '@/records/numbers'
import { isSettled, type SyncStore, sendingRecords } from '@/records/sync'
import { earliest } from '@/records/time/timestamps'
import type { Tone } from '@/shell/theme/tone'
import { type CentreRecord, type CentreStore, isOfPost, SYNC_CENTRE_STORES } from './centreStores'

/** No number of attempts sets a record aside: the engine goes on until the server refuses it. */
const QUARANTINE_ATTEMPTS = Number.POSITIVE_INFINITY

/**
 * The total is synced plus pending plus failed. Quarantined records are a part of the failed ones
 * and are not added again.
 */
export interface StoreSyncStats extends CentreStore {
  synced: number
  pending: number
  failed: number
  quarantined: number
  total: number
  /** When the longest waiting record was made. */
  oldestAt: string | null
}

/**
 * The store's key, label and tone travel with each row, because rows of all stores end up in one
 * list.
 */
export type FailedRow = CentreRecord & {
  _storeKey: SyncStore
  _storeLabel: string
  _storeTone: Tone
}

export interface CentreStats {
  stores: StoreSyncStats[]
  /** The latest first. Parked records are not among them. */
  failedRows: FailedRow[]
}

/**
 * A record that has never been tried may lack the count, which then is 0.
 */
export const attemptsOf = (record: CentreRecord) => record.sync_attempt_count ?? 0
/**
 * Against an infinite limit, this is false for every finite count.
 */
export const isQuarantined = (record: CentreRecord) => attemptsOf(record) >= QUARANTINE_ATTEMPTS
const isFailed = (record: CentreRecord) => record.sync_status === 'FAILED'

/** Sent records are only counted: a store may hold a year's. */
const readStore = untilWritten(async (store: SyncStore) => {
  // Grouped by post, so that what is read here depends on the store alone and the post is applied
  // afterwards.
  const sentByPost = new Map<CentreRecord['poe_code'], number>()
  const waiting: CentreRecord[] = []
  const records: readonly CentreRecord[] = await sendingRecords(store)
  for (const record of records) {
    // A settled record counts neither as sent nor as waiting, and so is missing from the total
    // too.
    if (isSettled(record)) continue
    const { sync_status, poe_code } = record
    if (sync_status === 'SYNCED') sentByPost.set(poe_code, (sentByPost.get(poe_code) ?? 0) + 1)
    else if (sync_status === 'UNSYNCED' || isFailed(record)) waiting.push(record)
  }
  return { sentByPost, waiting }
})

async function recordsOfPost(store: SyncStore, post: string) {
  // A failed read is logged and shown as an empty store, which keeps the joint load of all stores
  // from being rejected.
  try {
    const { sentByPost, waiting } = await readStore(store)
    return {
      synced: sumOf([...sentByPost], ([code, count]) => (isOfPost(code, post) ? count : 0)),
      waiting: waiting.filter(({ poe_code }) => isOfPost(poe_code, post)),
    }
  } catch (error) {
    console.warn(`[SY] loadStats ${store}`, error)
    return { synced: 0, waiting: [] }
  }
}

async function loadStore(store: CentreStore, post: string) {
  const { synced, waiting } = await recordsOfPost(store.key, post)
  // Waiting holds both kinds. With 10 synced and 7 waiting, of which 2 failed, pending is 5 and
  // the total 17.
  const failed = waiting.filter(isFailed)
  const stats: StoreSyncStats = {
    ...store,
    synced,
    pending: waiting.length - failed.length,
    failed: failed.length,
    quarantined: failed.filter(isQuarantined).length,
    total: synced + waiting.length,
    oldestAt: earliest(waiting.map(r => r.created_at || r.captured_at || r.updated_at)),
  }
  const ofStore = { _storeKey: store.key, _storeLabel: store.label, _storeTone: store.tone }
  // A pending record that carries an error from an earlier try is listed too, so there may be more
  // rows than the failed count says.
  const failedRows = waiting
    .filter(record => (isFailed(record) || record.last_sync_error) && !record.needs_attention)
    .map(record => ({ ...record, ...ofStore }))
  return { stats, failedRows }
}

function byLatestChange(a: FailedRow, b: FailedRow) {
  // A missing change time becomes an empty text, which sorts to the end.
  const [first, second] = [a.updated_at ?? '', b.updated_at ?? '']
  // For the texts "B" and "A" this gives 0 - 1 = -1, so the later one goes first. Equal texts give
  // 0.
  return Number(first < second) - Number(first > second)
}

/** Where the records of a post stand. Without a post there are no stores to show. */
export async function loadCentreStats(post: string | null | undefined): Promise<CentreStats> {
  // The results keep the order of SYNC_CENTRE_STORES, whichever store is read first.
  const loaded = post ? await Promise.all(SYNC_CENTRE_STORES.map(row => loadStore(row, post))) : []
  return {
    stores: loaded.map(({ stats }) => stats),
    failedRows: loaded.flatMap(({ failedRows }) => failedRows).sort(byLatestChange),
  }
}

/**
 * Adds up the figures of the given stores; an empty list is meant to give zeros throughout.
 */
export function totalsOf(stores: readonly StoreSyncStats[]) {
  const pending = sumOf(stores, store => store.pending)
  const failed = sumOf(stores, store => store.failed)
  return {
    synced: sumOf(stores, store => store.synced),
    pending,
    failed,
    waiting: pending + failed,
    total: sumOf(stores, store => store.total),
    quarantined: sumOf(stores, store => store.quarantined),
  }
}

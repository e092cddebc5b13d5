import { dbGetAllByIndex } from '../../database/operations'
import { STORES } from '../../database/stores'
import { SYNC_NOW_STORES } from '../pushes/registry'
import { isSettled, type SyncRecord, type SyncStore } from '../syncFields'
import { type SyncNowOptions, syncRecordNow } from './sendNow'
import type { SyncNowResult } from './syncNowResult'

export interface SyncAllResult {
  total: number
  synced: number
  waiting: number
  parked: number
  results: (SyncNowResult & { store: SyncStore })[]
}

export interface SyncAllOptions extends SyncNowOptions {
  /** All kinds that a person can send when empty or missing. */
  stores?: readonly SyncStore[]
  filter?: (record: SyncRecord, store: SyncStore) => boolean
  /** Told before each record, the first of which is number 1. */
  onNext?: (next: { current: number; total: number; store: SyncStore }) => void
  /** Told after each record, with the result so far. */
  onProgress?: (result: SyncAllResult, store: SyncStore) => void
}

/** Sends every unsent record because a person wants it, one after another. */
export async function syncAllNow(options: SyncAllOptions = {}): Promise<SyncAllResult> {
  const { stores = [], filter = () => true, onNext, onProgress, ...sendOptions } = options
  const work: { store: SyncStore; clientUuid: string }[] = []
  for (const store of SYNC_NOW_STORES) {
    if (stores.length > 0 && !stores.includes(store)) continue
    const unsent = (await unsentRecords(store)).filter(record => filter(record, store))
    work.push(...unsent.map(({ client_uuid }) => ({ store, clientUuid: client_uuid })))
  }

  const result: SyncAllResult = {
    total: work.length,
    synced: 0,
    waiting: 0,
    parked: 0,
    results: [],
  }
  for (const { store, clientUuid } of work) {
    tell(() => onNext?.({ current: result.results.length + 1, total: result.total, store }))
    const sent = await syncRecordNow(store, clientUuid, { ...sendOptions, isAwaited: true })
    result.results.push({ ...sent, store })
    if (sent.ok) result.synced += 1
    else if (sent.state === 'parked') result.parked += 1
    else result.waiting += 1
    tell(() => onProgress?.(result, store))
  }
  return result
}

function tell(listener: () => void) {
  try {
    listener()
  } catch {
    // A screen that fails to show the progress must not hold up the sending.
  }
}

export function syncAllPrimaryNow({
  filter,
  ...options
}: Omit<SyncAllOptions, 'stores' | 'filter'> & { filter?: (record: SyncRecord) => boolean } = {}) {
  const stores = [STORES.PRIMARY_SCREENINGS]
  return syncAllNow({ ...options, stores, filter: filter && (record => filter(record)) })
}

async function unsentRecords(store: SyncStore): Promise<SyncRecord[]> {
  const read = (status: string) => dbGetAllByIndex(store, 'sync_status', status).catch(() => [])
  const records = await Promise.all([read('UNSYNCED'), read('FAILED')])
  return records.flat().filter(record => record.client_uuid && !isSettled(record))
}

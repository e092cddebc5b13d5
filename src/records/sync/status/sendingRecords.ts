import { keptRows } from '../../database/keptRows'
import { isSent } from '../../database/serverCopies'
import { STORES } from '../../database/stores'
import { needsPhase2, type SyncRecord, type SyncStore } from '../syncFields'

type SendingRecord = SyncRecord & { poe_code?: string | null }

function wentWell(record: SyncRecord, store: SyncStore) {
  if (store === STORES.SECONDARY_SCREENINGS && needsPhase2(record)) return false
  return isSent(record) && !record.last_sync_error && !record._4xx_streak && !record.needs_attention
}

function readerOf(store: SyncStore) {
  return keptRows(store, (record: SendingRecord): SendingRecord => {
    const { client_uuid, poe_code } = record
    return wentWell(record, store) ? { client_uuid, poe_code, sync_status: 'SYNCED' } : record
  })
}

const readers = new Map<SyncStore, ReturnType<typeof readerOf>>()

/**
 * All records of a store, for whoever asks how their sending stands. Of those that went without
 * trouble, nearly all, only key, post and status are there.
 */
export function sendingRecords(store: SyncStore) {
  const read = readers.get(store) ?? readerOf(store)
  readers.set(store, read)
  return read()
}

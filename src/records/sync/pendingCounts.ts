import { STORES, type StoreName } from '../database/stores'
import { errorText } from '../logger/errorText'
import { allRecords } from './storedRecords'
import { debugLine } from './syncEvents'
import { needsPhase2, type SyncRecord } from './syncFields'
import { CLIENT_ERROR_STREAK_MIN } from './waits'

export interface PendingCountRow {
  key: StoreName
  label: string
  pending: number
  synced: number
  withError: number
  /** Cases that are open on the server but not there in full. */
  phase2Pending: number
  stuck4xx: number
  needsAttention: number
  oldestPendingAt: string | null
}

/** Scanned passes have a row, aggregated submissions and contacts have none. */
const COUNTED_STORES: [StoreName, label: string][] = [
  [STORES.PRIMARY_SCREENINGS, 'Primary screenings'],
  [STORES.NOTIFICATIONS, 'Notifications'],
  [STORES.SECONDARY_SCREENINGS, 'Secondary screenings'],
  [STORES.ALERTS, 'Alerts'],
  [STORES.ALERT_FOLLOWUPS, 'Alert follow-ups'],
  [STORES.SELF_SCREEN_ROUTES, 'Scanned passes'],
]

let running: Promise<PendingCountRow[]> | null = null
let next: Promise<PendingCountRow[]> | null = null

/**
 * How many records of each kind are sent, unsent or in trouble. Screens ask at every event of the
 * engine: those that ask during a count share the one after it.
 */
export function getPendingCounts(): Promise<PendingCountRow[]> {
  if (!running) {
    running = countAll().finally(() => {
      running = null
    })
    return running
  }
  next ??= running.then(() => {
    next = null
    return getPendingCounts()
  })
  return next
}

async function countAll(): Promise<PendingCountRow[]> {
  const rows: PendingCountRow[] = []
  for (const [store, label] of COUNTED_STORES) rows.push(await countStore(store, label))
  return rows
}

async function countStore(key: StoreName, label: string): Promise<PendingCountRow> {
  const row: PendingCountRow = {
    key,
    label,
    pending: 0,
    synced: 0,
    withError: 0,
    phase2Pending: 0,
    stuck4xx: 0,
    needsAttention: 0,
    oldestPendingAt: null,
  }
  try {
    for await (const slice of allRecords<CountedRecord>(key)) {
      for (const record of slice) addTo(row, record)
    }
  } catch (error) {
    debugLine(`getPendingCounts ${key}`, errorText(error))
  }
  return row
}

type CountedRecord = SyncRecord & { screened_at?: string | null }

function addTo(row: PendingCountRow, record: CountedRecord) {
  if (isSent(record)) {
    row.synced += 1
  } else {
    row.pending += 1
    const since = record.created_at || record.updated_at || record.screened_at
    if (since && (!row.oldestPendingAt || since < row.oldestPendingAt)) row.oldestPendingAt = since
  }
  if (record.last_sync_error) row.withError += 1
  if ((record._4xx_streak ?? 0) >= CLIENT_ERROR_STREAK_MIN) row.stuck4xx += 1
  if (record.needs_attention) row.needsAttention += 1
  if (row.key === STORES.SECONDARY_SCREENINGS && needsPhase2(record)) row.phase2Pending += 1
}

/** Unlike `isUpToDate`, this trusts records that older releases marked as sent without a version. */
function isSent({ sync_status, last_synced_record_version, record_version = 0 }: SyncRecord) {
  return (
    sync_status === 'SYNCED' && (last_synced_record_version ?? record_version) >= record_version
  )
}

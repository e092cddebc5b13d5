import { isSent } from '../../database/serverCopies'
import { STORES } from '../../database/stores'
import { untilWritten } from '../../database/untilWritten'
import { errorText } from '../../logger/errorText'
import { CLIENT_ERROR_STREAK_MIN } from '../attempt/waits'
import { debugLine } from '../syncEvents'
import { isSettled, needsPhase2, type SyncRecord, type SyncStore } from '../syncFields'
import { sendingRecords } from './sendingRecords'

interface Counts {
  pending: number
  synced: number
  withError: number
  /** Cases that are open on the server but not there in full. */
  phase2Pending: number
  stuck4xx: number
  needsAttention: number
  oldestPendingAt: string | null
}

export interface PendingCountRow extends Counts {
  key: SyncStore
  label: string
}

const NO_COUNTS: Counts = {
  pending: 0,
  synced: 0,
  withError: 0,
  phase2Pending: 0,
  stuck4xx: 0,
  needsAttention: 0,
  oldestPendingAt: null,
}

/** Scanned passes have a row, aggregated submissions and contacts have none. */
const COUNTED_STORES: [SyncStore, label: string][] = [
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
  for (const [key, label] of COUNTED_STORES) rows.push({ key, label, ...(await countsOf(key)) })
  return rows
}

async function countsOf(store: SyncStore): Promise<Counts> {
  try {
    return await countStore(store)
  } catch (error) {
    debugLine(`getPendingCounts ${store}`, errorText(error))
    return NO_COUNTS
  }
}

const countStore = untilWritten(async (store: SyncStore) => {
  const counts = { ...NO_COUNTS }
  for (const record of await sendingRecords(store)) addTo(counts, record)
  // Only cases are sent in two phases.
  if (store !== STORES.SECONDARY_SCREENINGS) counts.phase2Pending = 0
  return counts
})

type CountedRecord = SyncRecord & { screened_at?: string | null }

function addTo(counts: Counts, record: CountedRecord) {
  if (isSettled(record)) return
  if (isSent(record)) {
    counts.synced += 1
  } else {
    counts.pending += 1
    const since = record.created_at || record.updated_at || record.screened_at
    const oldest = counts.oldestPendingAt
    if (since && (!oldest || since < oldest)) counts.oldestPendingAt = since
  }
  if (record.last_sync_error) counts.withError += 1
  if ((record._4xx_streak ?? 0) >= CLIENT_ERROR_STREAK_MIN) counts.stuck4xx += 1
  if (record.needs_attention) counts.needsAttention += 1
  if (needsPhase2(record)) counts.phase2Pending += 1
}

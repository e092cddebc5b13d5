import { computed, shallowRef } from 'vue'
import { alertOutbox, waitingAlertOperations } from './alertOutbox'
import { dbGetAllByIndex } from './database/operations'
import { isSent } from './database/serverCopies'
import { STORES } from './database/stores'
import { untilWritten } from './database/untilWritten'
import { isReportDraft } from './kinds/others'
import { sumOf } from './numbers'
import { DASHBOARD_CACHE_PREFIX } from './storageKeys'
import { isSettled, SYNC_NOW_STORES, type SyncStore, sendingRecords } from './sync'
import { earliest, parseSqlTimestamp } from './time/timestamps'
import { trimmedText } from './values'

/** What this phone has yet to send, of every post and every user. */
export interface WaitingWork {
  total: number
  /** Changes of accounts, which only the Users screen sends. */
  accounts: number
  /** Refused records that somebody has settled: they stay on this phone and wait for nothing. */
  settled: number
  /** Since when the oldest waits, in epoch milliseconds; 0 when nothing does. */
  oldestAt: number
}

const counted = shallowRef<WaitingWork | null>(null)

/**
 * As of the last `countWaitingWork`, and null before the first. Nothing may say that all is sent while
 * `total` is above 0.
 */
export const waitingWork = computed<WaitingWork | null>(() => {
  if (!counted.value) return null
  const { total, oldestAt } = counted.value
  const queuedAt = parseSqlTimestamp(alertOutbox.value[0]?.queued_at)
  return {
    ...counted.value,
    total: total + waitingAlertOperations.value,
    oldestAt: firstOf([oldestAt, queuedAt]),
  }
})

/** A 0 stands for no time. */
function firstOf(times: readonly number[]) {
  const known = times.filter(Boolean)
  return known.length ? Math.min(...known) : 0
}

function waitingSince(times: readonly (string | null | undefined)[]) {
  return { count: times.length, oldestAt: parseSqlTimestamp(earliest(times)) }
}

/** Referrals go with their screening: they wait, but nobody sends one by itself. */
const RECORD_STORES: readonly SyncStore[] = [...SYNC_NOW_STORES, STORES.NOTIFICATIONS]

const unsentRecords = untilWritten(async (store: SyncStore) => {
  const records = await sendingRecords(store)
  const unsent = records.filter(record => !isSent(record) && !isReportDraft(record))
  const waiting = unsent.filter(record => !isSettled(record))
  return {
    ...waitingSince(waiting.map(({ created_at, updated_at }) => created_at || updated_at)),
    settled: unsent.length - waiting.length,
  }
})

const changedAccounts = untilWritten(async (store: typeof STORES.USERS_LOCAL) => {
  const rows = await dbGetAllByIndex(store, 'sync_status', 'UNSYNCED')
  const accounts = rows.filter(row => !row.client_uuid.startsWith(DASHBOARD_CACHE_PREFIX))
  return waitingSince(accounts.map(({ updated_at }) => trimmedText(updated_at)))
})

async function countAll(): Promise<WaitingWork> {
  const accounts = await changedAccounts(STORES.USERS_LOCAL)
  const records = await Promise.all(RECORD_STORES.map(unsentRecords))
  const kinds = [accounts, ...records]
  return {
    total: sumOf(kinds, ({ count }) => count),
    accounts: accounts.count,
    settled: sumOf(records, ({ settled }) => settled),
    oldestAt: firstOf(kinds.map(kind => kind.oldestAt)),
  }
}

/** Costs next to nothing while nobody writes. */
export async function countWaitingWork() {
  try {
    counted.value = await countAll()
  } catch {
    // A store that cannot be read may hold anything, so what was known stays.
  }
}

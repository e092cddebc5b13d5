/*
 * Builds the queue of referrals for the post in the session, each joined with its screening, and
 * keeps an opened referral up to date. The whole queue is read and sorted, but only the rows on
 * view get their screenings looked up; the others wait in queueRest until more are asked for.
 * Loading starts again with the first rows, while renewing keeps as many as are already shown.
 * Work that ends late is checked against the state before it is written.
 */
import { readSession } from '@/records/access/session'
import { dbGet, dbGetAllByIndex } from '@/records/database/operations'
import { allRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { compareByTimeDesc } from '@/records/time/timeText'
import { followReferrals } from '@/screening/secondary/queue/followReferrals'
import type { CaptureState, QueuedReferral } from '../captureState'
import { withServerId } from './recordsTab'
import { useTabList } from './useTabList'

/** A phone can hold the referrals of years, and draws no more than these in no time. */
const ROWS_AT_ONCE = 50
const PRIORITY_ORDER = ['CRITICAL', 'HIGH', 'NORMAL']
const byTime = compareByTimeDesc('created_at')

/** Who needs it most is seen first. */
function compareQueued(a: ReferralNotification, b: ReferralNotification) {
  // The zeros only satisfy the type checker, as two referrals give two ranks. A priority that is
  // not listed gets rank 3 and comes after NORMAL.
  const [rankA = 0, rankB = 0] = [a, b].map(({ priority }) => {
    const rank = PRIORITY_ORDER.indexOf(priority)
    return rank < 0 ? PRIORITY_ORDER.length : rank
  })
  // Equal ranks give 0, so the time decides, the newest first.
  return rankA - rankB || byTime(a, b)
}

/** Referrals from the server can name their screening by its number there instead of its UUID. */
async function screeningsByServerId(poeCode: string, ids: ReadonlySet<string>) {
  const found = new Map<string, PrimaryScreeningRecord>()
  for await (const slice of allRecords(STORES.PRIMARY_SCREENINGS)) {
    for (const record of slice) {
      // The referral holds the number as text, so 77 has to become "77" to match.
      const id = String(record.id)
      if (record.poe_code === poeCode && ids.has(id) && !found.has(id)) found.set(id, record)
    }
  }
  return found
}

async function withScreenings(
  referrals: ReferralNotification[],
  poeCode: string,
): Promise<QueuedReferral[]> {
  const rows = await Promise.all(
    referrals.map(async referral => {
      const { primary_screening_id: id } = referral
      const read = dbGet(STORES.PRIMARY_SCREENINGS, id)
      // A failed read counts as no screening, so one bad reference does not cost the whole queue.
      return { ...withServerId(referral), primary: await read.catch(() => null) }
    }),
  )
  const serverIds = rows
    .filter(({ primary }) => !primary)
    .map(referral => String(referral.primary_screening_id))
    .filter(id => /^\d+$/.test(id))
  // The search by number goes through all stored screenings, so it is skipped unless a row without
  // a screening has a reference made only of digits.
  if (serverIds.length === 0) return rows
  const search = screeningsByServerId(poeCode, new Set(serverIds))
  // If the search fails, the rows are still shown, just without those screenings.
  const found = await search.catch(() => new Map<string, PrimaryScreeningRecord>())
  return rows.map(row => ({
    ...row,
    primary: row.primary ?? found.get(String(row.primary_screening_id)) ?? null,
  }))
}

async function readQueue(poeCode: string, filter: CaptureState['queueFilter'], rowsShown: number) {
  const stored = await dbGetAllByIndex(STORES.NOTIFICATIONS, 'poe_code', poeCode)
  const listed = stored
    .filter(({ status, deleted_at }) => !deleted_at && (filter === 'ALL' || status === filter))
    .sort(compareQueued)
  return {
    queueRows: await withScreenings(listed.slice(0, rowsShown), poeCode),
    queueRest: listed.slice(rowsShown),
  }
}

export function referralsTab(state: CaptureState) {
  const list = useTabList('loadQueue')

  async function showQueue(by: typeof list.replace, rowsShown = ROWS_AT_ONCE) {
    const poeCode = readSession()?.poe_code
    if (!poeCode) return
    await by(
      () => readQueue(poeCode, state.queueFilter, rowsShown),
      queue => Object.assign(state, queue),
    )
  }

  /** The sheet follows its referral, also when that has left the list. */
  async function renewOpened() {
    const { openReferral: opened } = state
    if (!opened) return
    const stored = await dbGet(STORES.NOTIFICATIONS, opened.client_uuid).catch(() => null)
    // The user may have closed the sheet or opened another referral during the read; only the same
    // object may be replaced.
    if (stored && state.openReferral === opened) {
      state.openReferral = { ...withServerId(stored), primary: opened.primary }
    }
  }

  async function showMoreReferrals() {
    // Also serves as a mark: each new list and each added batch puts another array into the state,
    // so a changed reference shows that this one is out of date.
    const { queueRest: rest } = state
    const poeCode = readSession()?.poe_code
    if (!poeCode) return
    const next = await withScreenings(rest.slice(0, ROWS_AT_ONCE), poeCode)
    // Another press or a new list has been faster.
    if (rest !== state.queueRest) return
    state.queueRows.push(...next)
    state.queueRest = rest.slice(ROWS_AT_ONCE)
  }

  return {
    queueLoading: list.loading,
    loadQueue() {
      // Not awaited, so the queue from the device is shown without waiting for it.
      void followReferrals()
      return showQueue(list.replace)
    },
    async renewQueue() {
      // Keeps the rows on view: with 121 shown, 121 are read again instead of 50.
      const rowsShown = Math.max(ROWS_AT_ONCE, state.queueRows.length)
      await Promise.all([showQueue(list.renew, rowsShown), renewOpened()])
    },
    showMoreReferrals,
  }
}

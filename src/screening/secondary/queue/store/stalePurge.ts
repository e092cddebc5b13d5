import { serverNowIso } from '@/records/time/clock'
import type { ReferralFacts } from '../../serverReferral'
import { CASCADE_STORES, type CascadeTransaction, markWithCases } from './cascade'
import { inBatches } from './inBatches'
import { type Outline, outlineOf, REFERRALS } from './storedReferrals'

export const STALE_PURGE_SKIP = {
  NO_PULL: 'no-pull',
  BAD_INPUT: 'bad-input',
  PARTIAL: 'partial',
} as const

/** The server's queue as one pull saw it. */
export interface Snapshot {
  items: readonly ReferralFacts[] | null
  total: number
  complete: boolean
}

function absentFrom(items: readonly ReferralFacts[]) {
  const uuids = new Set(items.map(item => item.client_uuid))
  const ids = new Set(items.map(item => Number(item.id)))
  return (row: Outline) =>
    !row.deleted_at &&
    row.sync_status !== 'UNSYNCED' &&
    Boolean(row.synced_at) &&
    !uuids.has(row.client_uuid) &&
    !(row.id && ids.has(Number(row.id)))
}

/** Which rows the server once had and has no more. Only a whole snapshot can tell. */
export function planStalePurge({ items, total, complete }: Snapshot, rows: readonly Outline[]) {
  const skip = (reason: string) => ({ run: false, reason, stale: [] })
  if (!complete) return skip(STALE_PURGE_SKIP.NO_PULL)
  if (!items) return skip(STALE_PURGE_SKIP.BAD_INPUT)
  // Rows shift between pages: one that came twice means that another was missed.
  if (total > new Set(items.map(item => item.client_uuid)).size)
    return skip(STALE_PURGE_SKIP.PARTIAL)
  return { run: true, reason: null, stale: rows.filter(absentFrom(items)) }
}

/**
 * Soft-deletes the stale referrals with their cases, and gives their uuids. `rowsBefore` is the store before the first
 * request left: a referral that was delivered since may rightly be missing from the answer.
 */
export async function purgeStaleAgainstServer(snapshot: Snapshot, rowsBefore: readonly Outline[]) {
  const items = snapshot.items ?? []
  const { reason, stale } = planStalePurge(snapshot, rowsBefore)
  if (reason === STALE_PURGE_SKIP.PARTIAL) {
    console.info(
      `[NQ] purgeStaleAgainstServer: partial pull (${items.length}/${snapshot.total}) — skipping stale purge`,
    )
  }

  const now = serverNowIso()
  const isStale = absentFrom(items)
  async function purge(tx: CascadeTransaction, { client_uuid }: Outline) {
    const stored = await tx.get(REFERRALS, client_uuid)
    if (!stored || !isStale(outlineOf(stored))) return []
    const marked = await markWithCases(tx, stored, { deleted_at: now, updated_at: now })
    return [{ client_uuid, ...marked }]
  }
  const warn = (error: unknown) => console.warn('[NQ] purgeStaleAgainstServer error', error)

  const purged: { client_uuid: string; cases: number; children: number }[] = []
  for await (const batch of inBatches(CASCADE_STORES, stale, purge, warn))
    purged.push(...batch.flat())
  const uuids = purged.map(({ client_uuid }) => client_uuid)
  if (purged.length === 0) return uuids
  const sum = (field: 'cases' | 'children') => purged.reduce((all, one) => all + one[field], 0)
  console.info(
    `[NQ] purgeStaleAgainstServer: soft-deleted ${purged.length} notification(s), ${sum('cases')} secondary case(s), ${sum('children')} child row(s) absent from server snapshot (n=${items.length})`,
  )
  return uuids
}

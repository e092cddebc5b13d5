/*
 * Mends the stored referrals in three passes: restore, remove foreign rows, remove duplicates.
 * Each pass picks its rows from the light outlines of the whole store, then reads and rewrites the
 * full records in batches. A pass that fails logs its error and gives the number mended so far, so
 * the next one still runs. Rows are marked as deleted and stay in the store, which is what lets a
 * later restore find them.
 */
import type { SessionUser } from '@/records/access/session'
import type { ReferralNotification } from '@/records/kinds/referral'
import { nextVersion } from '@/records/recordEnvelope'
import { serverNowIso } from '@/records/time/clock'
import { parseTimestamp } from '@/records/time/timestamps'
import { CASCADE_STORES, type CascadeTransaction, markWithCases } from './cascade'
import { inBatches } from './inBatches'
import { isCountedFor, isOfUsersCountry } from './scope'
import { type Outline, REFERRALS, readOutlines } from './storedReferrals'

/**
 * Restores the deleted rows of the user's country, deletes those of other countries, and keeps one
 * referral for each primary screening. Where nothing is amiss, all three share one pass of the store.
 */
export async function repairReferrals(user: SessionUser) {
  // Restoring comes first, because it can bring back two referrals of one screening that were
  // deleted at the same moment; the search for duplicates then leaves one.
  await selfHealCountryDeletes(user)
  await purgeForeignCountryRecords(user)
  await purgeGhostDuplicates(user)
}

/** Mends the rows that `choose` picks and tells how many; the first failure ends it. */
async function repair(
  name: string,
  choose: (rows: readonly Outline[]) => Outline[],
  mend: (tx: CascadeTransaction, stored: ReferralNotification, now: string) => unknown,
): Promise<number> {
  async function mendStored(tx: CascadeTransaction, { client_uuid }: Outline) {
    // The outline may be out of date by now, so the full row is read inside the transaction that
    // changes it.
    const stored = await tx.get(REFERRALS, client_uuid)
    if (stored) await mend(tx, stored, serverNowIso())
  }
  // Throwing from the failure handler ends the batch loop. If the 250th of 450 rows fails, the
  // first batch of 200 is counted; the 49 rows before it in the second batch are committed singly
  // but not counted.
  function stop(error: unknown) {
    throw error
  }

  let mended = 0
  try {
    const rows = choose(await readOutlines())
    for await (const batch of inBatches(CASCADE_STORES, rows, mendStored, stop))
      mended += batch.length
  } catch (error) {
    console.warn(`[NQ] ${name}`, error)
  }
  return mended
}

async function selfHealCountryDeletes(user: SessionUser) {
  const restored = await repair(
    'repair',
    rows => deletedLast(rows).filter(row => isOfUsersCountry(row, user)),
    (tx, stored, now) => markWithCases(tx, stored, { deleted_at: null, updated_at: now }),
  )
  if (!restored) return
  console.info(
    `[NQ] self-heal restored ${restored} record(s) wrongly soft-deleted by country-alias mismatch`,
  )
}

/** The deleted rows, but for a duplicate that lost: restored, it would take the winner's place. */
function deletedLast(rows: readonly Outline[]) {
  const deleted = rows.filter(row => row.deleted_at)
  if (deleted.length === 0) return []
  // A live row counts as living forever, so a screening that has a live referral gets no deleted
  // one back. Of two referrals deleted at 10:00 and 12:00, only the later is restored.
  const livedUntil = (row: Outline) =>
    row.deleted_at ? parseTimestamp(row.deleted_at) : Number.POSITIVE_INFINITY
  const longest = new Map<string, number>()
  for (const row of rows) {
    if (!row.isReferral || !row.screening) continue
    longest.set(row.screening, Math.max(longest.get(row.screening) ?? 0, livedUntil(row)))
  }
  // A row without a screening has no entry in the map and is compared with 0, so it does not
  // compete with other rows.
  return deleted.filter(row => livedUntil(row) >= (longest.get(row.screening) ?? 0))
}

/**
 * Rows that name no country are left alone, since nothing shows that they are foreign.
 */
async function purgeForeignCountryRecords(user: SessionUser) {
  const removed = await repair(
    'purgeForeignCountryRecords',
    rows => rows.filter(row => !row.deleted_at && row.country_code && !isOfUsersCountry(row, user)),
    (tx, stored, now) => tx.put(REFERRALS, { ...stored, deleted_at: now, updated_at: now }),
  )
  if (!removed) return
  console.info(`[NQ] purgeForeignCountryRecords: removed ${removed} explicit-foreign record(s)`)
}

async function purgeGhostDuplicates(user: SessionUser) {
  const removed = await repair(
    'purgeGhostDuplicates',
    rows => ghostsAmong(rows.filter(row => isCountedFor(row, user))),
    (tx, stored, now) =>
      tx.putServerCopy(REFERRALS, {
        ...stored,
        deleted_at: now,
        updated_at: now,
        record_version: nextVersion(stored.record_version),
      }),
  )
  if (removed) console.info(`[NQ] purgeGhostDuplicates: removed ${removed} ghost duplicate(s)`)
}

/** All referrals of a primary screening but the first of the highest score. */
function ghostsAmong(rows: readonly Outline[]) {
  // Each filled field weighs as much as two versions. Two fields at version 1 score 5, as does one
  // field at version 3; no fields at version 6 score 6 and win.
  const score = ({ filled, version }: Outline) => 2 * filled + version
  const live = rows.filter(row => row.isReferral && !row.deleted_at && row.screening)
  const best = new Map<string, Outline>()
  for (const row of live) {
    const held = best.get(row.screening)
    // On a tie the row that comes first in key order stays, so repeated passes choose the same
    // one.
    if (!held || score(row) > score(held)) best.set(row.screening, row)
  }
  return live.filter(row => best.get(row.screening) !== row)
}

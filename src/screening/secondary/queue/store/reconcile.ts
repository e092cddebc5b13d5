/*
 * Closes open referrals on the phone once their case is filed and the server has it. Each run
 * reads the unclosed referrals of the user's post, looks up their cases and writes the closings in
 * one transaction, then passes the changed rows to the list on screen. A commit count remembered
 * between runs lets a call return early when neither store has been written to. Errors are logged
 * and do not reach the caller.
 */
import { commitsTo } from '@/records/database/commits'
import { STORES } from '@/records/database/stores'
import { type Transaction, transact } from '@/records/database/transact'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { isCaseFiled } from '@/records/serverCase'
import { serverNowIso } from '@/records/time/clock'
import { caseKeysOf } from '../../referralCase'
import type { QueueContext } from '../queueList'
import { REFERRALS, readUnclosed } from './storedReferrals'

const CASES = STORES.SECONDARY_SCREENINGS

/** When a case was filed, if it tells. */
export const filedAt = (filed: Pick<SecondaryCase, 'dispositioned_at' | 'closed_at'>) =>
  filed.dispositioned_at || filed.closed_at || null

/**
 * A filed case with unsent edits does not count: with record version 4 and last synced version 3
 * the referral stays open. A missing version counts as 0.
 */
function isFiledAndSent(found: SecondaryCase) {
  const { sync_status, last_synced_record_version, record_version } = found
  const isUpToDate = (last_synced_record_version ?? 0) >= (record_version ?? 0)
  return isCaseFiled(found) && sync_status === 'SYNCED' && isUpToDate
}

/** Only a copy from the server names its referral by the server's id. */
async function closeIfFiled(
  tx: Transaction<typeof REFERRALS | typeof CASES>,
  { client_uuid, id, server_id }: ReferralNotification,
) {
  const cases: SecondaryCase[] = []
  for (const key of caseKeysOf({ client_uuid: '', id: id ?? server_id })) {
    cases.push(...(await tx.getAllByIndex(CASES, 'notification_id', key)))
  }
  // The first case that is not deleted decides; the ones after it are not looked at.
  const found = cases.find(({ deleted_at }) => !deleted_at)
  if (!found || !isFiledAndSent(found)) return null
  // The referral was read before this transaction began. Reading it again keeps fields written
  // since, and leaves alone a row that has been closed or removed meanwhile.
  const stored = await tx.get(REFERRALS, client_uuid)
  if (!stored || stored.status === 'CLOSED') return null
  const now = serverNowIso()
  return tx.put(REFERRALS, {
    ...stored,
    status: 'CLOSED',
    closed_at: filedAt(found) ?? now,
    updated_at: now,
  })
}

/** Makes the operation that closes the post's referrals whose case is filed on the server. */
export function createReconciler({ user, list }: QueueContext) {
  let commitsSeen: number | null = null

  return async function reconcileStaleNotifications() {
    // Taken before the rows are read, so a write during the run makes the next call look again.
    const commits = commitsTo(REFERRALS) + commitsTo(CASES)
    if (!user.poe_code || commits === commitsSeen) return
    try {
      const unclosed = (await readUnclosed()).filter(row => row.poe_code === user.poe_code)
      const results = await transact([REFERRALS, CASES], async tx => {
        const each: (ReferralNotification | null)[] = []
        for (const referral of unclosed) each.push(await closeIfFiled(tx, referral))
        return each
      })
      // Set only after the transaction succeeds; after a failure the next call tries again even if
      // nothing was written.
      commitsSeen = commits
      const closed = results.filter(referral => referral !== null)
      if (closed.length === 0) return
      // Rows the list does not hold are closed in the store but not added to the screen.
      list.mergeIntoList(closed.filter(({ client_uuid }) => list.find(client_uuid)))
      const plural = closed.length === 1 ? '' : 's'
      console.info(`[NQ] Reconciled ${closed.length} stale notification${plural}`)
    } catch (error) {
      console.warn('[NQ] reconcileStaleNotifications error', error)
    }
  }
}

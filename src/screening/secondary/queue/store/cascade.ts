import { STORES } from '@/records/database/stores'
import type { Transaction } from '@/records/database/transact'
import type { ReferralNotification } from '@/records/kinds/referral'
import { CASE_CHILD_STORES } from '@/records/serverCase'
import { caseKeysOf } from '../../referralCase'
import { REFERRALS } from './storedReferrals'

const CASES = STORES.SECONDARY_SCREENINGS
export const CASCADE_STORES = [REFERRALS, CASES, ...CASE_CHILD_STORES]
export type CascadeTransaction = Transaction<(typeof CASCADE_STORES)[number]>

/**
 * Deletes a referral with its cases and their rows, or with null restores it. Only those go along
 * that are in the referral's own state: not deleted, or deleted at the same moment.
 */
export async function markWithCases(
  tx: CascadeTransaction,
  referral: ReferralNotification,
  marks: { deleted_at: string | null; updated_at: string },
) {
  const goesAlong = ({ deleted_at }: { deleted_at?: string | null }) =>
    (deleted_at || null) === (referral.deleted_at || null)
  const marked = { cases: 0, children: 0 }

  tx.put(REFERRALS, { ...referral, ...marks })
  const lookUps = caseKeysOf(referral).map(key => tx.getAllByIndex(CASES, 'notification_id', key))
  for (const caseRecord of (await Promise.all(lookUps)).flat().filter(goesAlong)) {
    tx.put(CASES, { ...caseRecord, ...marks })
    marked.cases += 1
    for (const store of CASE_CHILD_STORES) {
      const rows = await tx.getAllByIndex(store, 'secondary_screening_id', caseRecord.client_uuid)
      for (const row of rows.filter(goesAlong)) {
        tx.put(store, { ...row, ...marks })
        marked.children += 1
      }
    }
  }
  return marked
}

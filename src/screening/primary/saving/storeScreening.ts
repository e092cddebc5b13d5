/*
 * Stores a screening and returns what was stored, with the referral attached if there is one. A
 * failed write rejects, which the caller has to handle.
 */
import type { AuthSession } from '@/records/access/session'
import { dbAtomicWrite, dbPut } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { SavedScreening } from '../captureState'
import { buildReferral } from './referralRecord'

/** Writes a screening, and with it the referral of a traveller with symptoms: both or neither. */
export async function storeScreening(
  screening: PrimaryScreeningRecord,
  user: AuthSession,
): Promise<SavedScreening> {
  if (!screening.symptoms_present) {
    await dbPut(STORES.PRIMARY_SCREENINGS, screening)
    return screening
  }
  // A copy, so the caller's record keeps referral_created 0 if the write fails. The referral is
  // built from the marked copy.
  const referred: PrimaryScreeningRecord = { ...screening, referral_created: 1 }
  const notification = buildReferral(referred, user)
  await dbAtomicWrite([
    { store: STORES.PRIMARY_SCREENINGS, record: referred },
    { store: STORES.NOTIFICATIONS, record: notification },
  ])
  return { ...referred, notification }
}

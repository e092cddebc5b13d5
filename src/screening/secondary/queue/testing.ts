/*
 * Sets up referrals for the queue's tests on either side of the line, and reads back what the
 * phone holds. One helper acts as another phone by writing to the server's state, so its referral
 * reaches this phone only through a pull. The other writes straight into the phone's own store, as
 * if the rows had been pulled earlier. Both take the post from the session, which must exist
 * before they are called.
 */
import { readSession } from '@/records/access/session'
import { dbGet, dbPutBatch } from '@/records/database/operations'
import type { ReferralNotification } from '@/records/kinds/referral'
import { getPendingCounts } from '@/records/sync'
import { minutesAgo } from '@/records/sync/testing'
import type { AppServer } from '../../../../app-server/appServer'
import { openCase } from '../../../../app-server/rows/cases'
import { refer } from '../../../../app-server/rows/referrals'
import { insertRow } from '../../../../app-server/state'
import { referralFromServer } from '../serverReferral'

/** A traveller whom another phone of the post has referred. */
export function referElsewhere({ state }: AppServer, name: string, celsius = 37, waited = 0) {
  const screening = insertRow(state, 'primary_screenings', {
    client_uuid: `screening-${name}`,
    captured_by_user_id: 2,
    captured_at: minutesAgo(waited),
    poe_code: readSession()?.poe_code ?? '',
    traveler_full_name: name,
    gender: 'FEMALE',
    temperature_value: celsius,
  })
  // The wait is given in minutes: 30 puts the referral 1,800,000 ms before now.
  const referral = refer(state, screening, Date.now() - waited * 60_000)
  // The case is opened only when the test calls this, so a test can choose the moment at which the
  // other officer begins.
  const begin = () =>
    openCase(state, screening, { client_uuid: `case-${name}`, opened_by_user_id: 2 })
  return { screening, referral, begin }
}

/** Keeps sent referrals of the user's post; each has a screening of its own unless it names one. */
export function keepReferrals(...rows: ({ client_uuid: string } & Record<string, unknown>)[]) {
  const user = readSession()
  const referrals = rows.map(row => {
    const { client_uuid } = row
    const facts = { client_uuid, primary_screening_id: `of-${client_uuid}`, country_code: 'QV' }
    // The caller's fields come last and win, so a test can make a row closed or unsynced. Unless
    // given, the name equals the uuid, which lets tests find rows by it.
    return { ...referralFromServer(facts, user), traveler_full_name: client_uuid, ...row }
  })
  return dbPutBatch('notifications', referrals)
}

export async function storedReferral(uuid: string): Promise<ReferralNotification> {
  const referral = await dbGet('notifications', uuid)
  // Fails here with the uuid, instead of later on a field of a missing row.
  if (!referral) throw new Error(`No referral ${uuid}`)
  return referral
}

export async function referralCounts() {
  return (await getPendingCounts()).find(({ key }) => key === 'notifications')
}

export const pendingReferrals = async () => (await referralCounts())?.pending

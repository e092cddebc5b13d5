import { allRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import type { AuthSession } from '@/records/session'
import { isCountedRecord, isFlagSet, looseText } from '@/records/values'

export type MyActivity = typeof NO_ACTIVITY

const NO_ACTIVITY = { screenings_total: 0, symptomatic: 0, referrals: 0, active_days: 0 }

/** What the user has screened, of the screenings on this phone. A store that cannot be read has none. */
export async function loadMyActivity(user: AuthSession): Promise<MyActivity> {
  try {
    return await countScreenings(String(user.id))
  } catch (error) {
    logger.warn('[Profile] loadMyActivity', { extra: { error: errorText(error) } })
    return NO_ACTIVITY
  }
}

async function countScreenings(userId: string) {
  const activity = { ...NO_ACTIVITY }
  const days = new Set<string>()
  for await (const slice of allRecords(STORES.PRIMARY_SCREENINGS)) {
    for (const screening of slice.filter(isCountedRecord)) {
      // The server's copies name their officer in the first field, the phone's own in the second.
      const officer = screening.captured_by_user_id ?? screening.created_by_user_id
      if (looseText(officer) !== userId) continue
      activity.screenings_total++
      if (isFlagSet(screening.symptoms_present)) activity.symptomatic++
      if (isFlagSet(screening.referral_created)) activity.referrals++
      if (screening.captured_at) days.add(looseText(screening.captured_at).slice(0, 10))
    }
  }
  return { ...activity, active_days: days.size }
}

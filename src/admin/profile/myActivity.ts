import type { AuthSession } from '@/records/access/session'
import { keptRows } from '@/records/database/keptRows'
import { STORES } from '@/records/database/stores'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { isCountedRecord, isFlagSet, isReferredScreening, looseText } from '@/records/values'

export type MyActivity = Awaited<ReturnType<typeof countScreenings>>

/** What the user has screened, of the screenings on this phone; null when they cannot be read. */
export async function loadMyActivity(user: AuthSession): Promise<MyActivity | null> {
  try {
    return await countScreenings(String(user.id))
  } catch (error) {
    logger.warn('[Profile] loadMyActivity', { extra: { error: errorText(error) } })
    return null
  }
}

const readScreenings = keptRows(STORES.PRIMARY_SCREENINGS, screening => {
  if (!isCountedRecord(screening)) return null
  return {
    // The server's copies name their officer in the first field, the phone's own in the second.
    officer: looseText(screening.captured_by_user_id ?? screening.created_by_user_id),
    isSymptomatic: isFlagSet(screening.symptoms_present),
    isReferred: isReferredScreening(screening),
    day: looseText(screening.captured_at).slice(0, 10),
  }
})

async function countScreenings(userId: string) {
  const own = (await readScreenings()).filter(({ officer }) => officer === userId)
  return {
    screenings_total: own.length,
    symptomatic: own.filter(row => row.isSymptomatic).length,
    referrals: own.filter(row => row.isReferred).length,
    active_days: new Set(own.map(row => row.day).filter(Boolean)).size,
  }
}

import type { SessionUser } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { readCount } from '@/records/values'
import { isCachedFor, SUMMARY_CACHE } from '@/shell/home/homeCache'

/** What waits in the user's area, as the home page last heard of it; 0 where it was not told. */
export interface WelcomeCounts {
  /** False while the home page has heard nothing for this user: the counts then mean nothing. */
  isKnown: boolean
  pending: number
  openReferrals: number
  criticalReferrals: number
  activeCases: number
  openAlerts: number
  criticalAlerts: number
}

export function readWelcomeCounts(user: SessionUser): WelcomeCounts {
  const summary = readSummary(user)
  const count = (part: string, field: string) => {
    const figures = summary?.[part]
    return (isRecord(figures) && readCount(figures[field])) || 0
  }
  return {
    isKnown: summary !== null,
    pending: count('sync_health', 'grand_total_unsynced'),
    openReferrals: count('referral_queue', 'open'),
    criticalReferrals: count('referral_queue', 'open_critical'),
    activeCases: count('secondary_cases', 'active'),
    openAlerts: count('alerts', 'open'),
    criticalAlerts: count('alerts', 'open_critical'),
  }
}

/** Old figures are better than none here, but another user's are not. */
function readSummary(user: SessionUser): Record<string, unknown> | null {
  const entry = parseJson(deviceStorage.get(SUMMARY_CACHE.key))
  if (!isRecord(entry)) return null
  if (!isRecord(entry.d)) return entry
  return isCachedFor(entry, { user_id: String(user.id ?? ''), scope: '' }) ? entry.d : null
}

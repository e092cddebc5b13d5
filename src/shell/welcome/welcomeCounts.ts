import type { SessionUser } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { readCount } from '@/records/values'
import { isCachedFor, SUMMARY_CACHE } from '@/shell/home/homeCache'

/** What waits in the user's area, as the home page last heard of it; 0 where it was not told. */
export interface WelcomeCounts {
  /** Whether the home page has heard them for this user in the last minutes. */
  isFresh: boolean
  pending: number
  openReferrals: number
  criticalReferrals: number
  activeCases: number
  openAlerts: number
  criticalAlerts: number
}

const FRESH_MS = 5 * 60_000

export function readWelcomeCounts(user: SessionUser): WelcomeCounts {
  const { summary, ageMs } = readSummary(user)
  const count = (part: string, field: string) => {
    const figures = summary?.[part]
    return (isRecord(figures) && readCount(figures[field])) || 0
  }
  return {
    isFresh: ageMs >= 0 && ageMs < FRESH_MS,
    pending: count('sync_health', 'grand_total_unsynced'),
    openReferrals: count('referral_queue', 'open'),
    criticalReferrals: count('referral_queue', 'open_critical'),
    activeCases: count('secondary_cases', 'active'),
    openAlerts: count('alerts', 'open'),
    criticalAlerts: count('alerts', 'open_critical'),
  }
}

/** Of what needs attention, old figures are better than none; another user's are not. */
function readSummary(user: SessionUser) {
  const unknown = { summary: null, ageMs: Number.NaN }
  const entry = parseJson(deviceStorage.get(SUMMARY_CACHE.key))
  if (!isRecord(entry)) return unknown
  if (!isRecord(entry.d)) return { ...unknown, summary: entry }
  const isOwn = isCachedFor(entry, { user_id: String(user.id ?? ''), scope: '' })
  return isOwn ? { summary: entry.d, ageMs: Date.now() - Number(entry.ts) } : unknown
}

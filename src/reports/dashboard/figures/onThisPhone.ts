import type { AuthSession } from '@/records/access/session'
import { dbCountByIndex, dbGet, dbPut } from '@/records/database/operations'
import { isSameCopy } from '@/records/database/serverCopies'
import { STORES } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import { DASHBOARD_CACHE_PREFIX } from '@/records/storageKeys'
import { isFlagSet, trimmedText } from '@/records/values'
import type { PeriodRange } from '../../periodRange'
import { type DashboardDatasets, type PhoneCounts, readDatasets } from './datasets'

/** The last complete load of one user and period. */
interface DashboardCopy {
  datasets: DashboardDatasets
  trendCapped: boolean
}

interface DashboardCacheEntry {
  client_uuid: string
  synced_at: string
  data: DashboardDatasets & { trendCapped: boolean }
}

export function copyKey(user: AuthSession, { from, to }: PeriodRange) {
  return [DASHBOARD_CACHE_PREFIX, user.id || 'anon', from, to].join(':')
}

/** A copy that the server confirms is not written again: by key and time of writing, when it did. */
const confirmedAt = new Map<string, string>()

/** A copy that cannot be read is as good as none. */
export async function readCopy(key: string) {
  const entry = await dbGet(STORES.USERS_LOCAL, key).catch(() => null)
  if (!entry || !isRecord(entry.data)) return null
  return {
    datasets: readDatasets(entry.data),
    trendCapped: isFlagSet(entry.data.trendCapped),
    savedAt: confirmedAt.get(key + entry.synced_at) ?? (trimmedText(entry.synced_at) || null),
  }
}

/** Gives the time of the copy, or null when it could not be written. */
export async function writeCopy(key: string, { datasets, trendCapped }: DashboardCopy) {
  const synced_at = new Date().toISOString()
  try {
    const entry: DashboardCacheEntry = {
      client_uuid: key,
      synced_at,
      data: { ...datasets, trendCapped },
    }
    const stored = await dbGet(STORES.USERS_LOCAL, key).catch(() => null)
    if (stored && isSameCopy(stored, entry, [])) confirmedAt.set(key + stored.synced_at, synced_at)
    else await dbPut(STORES.USERS_LOCAL, entry)
    return synced_at
  } catch (error) {
    console.debug('[SD] saveToCache', errorText(error))
    return null
  }
}

export async function countUnsent(): Promise<PhoneCounts> {
  // A store that cannot be counted must not keep the server's figures off the screen.
  const countOf = (status: string) =>
    dbCountByIndex(STORES.PRIMARY_SCREENINGS, 'sync_status', status).catch(() => 0)
  const [waiting, failed] = await Promise.all([countOf('UNSYNCED'), countOf('FAILED')])
  return { unsent: waiting + failed, failed }
}

import type { AuthSession } from '@/records/access/session'
import { dbCount } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { deviceStorage } from '@/records/keyValueStorage'
import { sumOf } from '@/records/numbers'
import {
  CASE_PULL_MARKER_KEY,
  lastServerSyncKey,
  QUEUE_PULL_MARKER_KEY,
  REFERRALS_FOLLOWED_KEY,
} from '@/records/storageKeys'
import { SUMMARY_CACHE, TREND_CACHE } from '@/shell/home/homeCache'

const DEVICE_STORE_COUNT_STORES = [
  STORES.PRIMARY_SCREENINGS,
  STORES.SECONDARY_SCREENINGS,
  STORES.NOTIFICATIONS,
  STORES.ALERTS,
  STORES.AGGREGATED_SUBMISSIONS,
]

/** The home page's figures and the lists' marks of their last pull, also of earlier versions. */
const CLEARABLE_CACHE_KEYS = [
  SUMMARY_CACHE.key,
  TREND_CACHE.key,
  'cmd_summary_v2',
  'cmd_trend_v2',
  lastServerSyncKey,
  CASE_PULL_MARKER_KEY,
  QUEUE_PULL_MARKER_KEY,
  REFERRALS_FOLLOWED_KEY,
  'pr_last_server_sync',
  'ssr_last_server_sync',
  'nq_last_sync',
]

/** A store that cannot be counted adds nothing. */
export async function countLocalRecords() {
  const counts = DEVICE_STORE_COUNT_STORES.map(store => dbCount(store).catch(() => 0))
  return sumOf(await Promise.all(counts), count => count)
}

/** Touches no record and no draft. False when the phone refused. */
export function removeCaches(user: AuthSession) {
  return CLEARABLE_CACHE_KEYS.every(key =>
    deviceStorage.remove(typeof key === 'string' ? key : key(user.id)),
  )
}

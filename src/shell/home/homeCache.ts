import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'

export const SUMMARY_CACHE = { key: 'cmd_summary_v3', ttl: 4 * 60 * 60_000 }
/** Told when newer figures of the home page lie on the phone. */
export const HOME_CACHED_EVENT = 'home-figures-cached'

export const TREND_CACHE = { key: 'cmd_trend_v3', ttl: 60 * 60_000 }

/** Whose figures, and of which part of the country. */
export interface HomeAudience {
  user_id: string
  /** The scope query, empty for all that the user may see. */
  scope: string
}

export interface HomeCacheEntry extends HomeAudience {
  /** Time of writing and lifetime, in milliseconds. */
  ts: number
  ttl: number
  d: unknown
}

/** Whether cached figures may be shown to this audience. Older installations did not note whose. */
export function isCachedFor(entry: Record<string, unknown>, { user_id, scope }: HomeAudience) {
  return (entry.user_id ?? user_id) === user_id && (entry.scope ?? scope) === scope
}

/** The cached value, or null when there is none that is fresh and meant for this audience. */
export function readHomeCache(key: string, audience: HomeAudience): unknown {
  const entry = parseJson(deviceStorage.get(key))
  if (!isRecord(entry) || !isCachedFor(entry, audience)) return null
  const age = Date.now() - Number(entry.ts)
  // Written after the present: the clock was set back, and nobody knows how old the figures are.
  const isFresh = age >= 0 && age <= Number(entry.ttl)
  return isFresh ? entry.d : null
}

export function writeHomeCache(cache: typeof SUMMARY_CACHE, audience: HomeAudience, d: unknown) {
  const entry: HomeCacheEntry = { ts: Date.now(), ttl: cache.ttl, d, ...audience }
  if (deviceStorage.set(cache.key, JSON.stringify(entry))) emitAppEvent(HOME_CACHED_EVENT)
}

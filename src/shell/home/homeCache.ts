import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { serverToday } from '@/records/time/calendar'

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

/** Figures of the server, and when it told them. */
export interface Told<T> {
  at: number
  figures: T
}

/** What is older than a copy may get is nothing. */
export function isCurrent({ at }: Told<unknown>, now: number, ttl = SUMMARY_CACHE.ttl) {
  return now - at <= ttl
}

/** Figures of a day, and of the week up to it, end with that day. */
export function isOfToday(told: Told<unknown>, now: number) {
  return isCurrent(told, now) && serverToday(told.at) === serverToday(now)
}

/** The cached figures, or null when there are none that are current and meant for this audience. */
export function readHomeCache(key: string, audience: HomeAudience): Told<unknown> | null {
  const entry = parseJson(deviceStorage.get(key))
  if (!isRecord(entry) || !isCachedFor(entry, audience)) return null
  const told = { at: Number(entry.ts), figures: entry.d }
  const now = Date.now()
  // Written after the present: the clock was set back, and nobody knows how old the figures are.
  return told.at <= now && isCurrent(told, now, Number(entry.ttl)) ? told : null
}

export function writeHomeCache(cache: typeof SUMMARY_CACHE, audience: HomeAudience, d: unknown) {
  const entry: HomeCacheEntry = { ts: Date.now(), ttl: cache.ttl, d, ...audience }
  if (deviceStorage.set(cache.key, JSON.stringify(entry))) emitAppEvent(HOME_CACHED_EVENT)
}

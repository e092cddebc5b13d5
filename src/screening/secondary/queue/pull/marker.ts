import { deviceStorage } from '@/records/keyValueStorage'
import { QUEUE_PULL_MARKER_KEY } from '@/records/storageKeys'
import { DAY_MS } from '@/records/time/calendar'
import { serverNowMs } from '@/records/time/clock'
import { parseDate, sqlTimestampNow } from '@/records/time/timestamps'
import type { ServerPage } from './serverPage'

const LAST_REFRESH_KEY = 'qu_nq_ui_last_sync'
const OLDEST_MS = 7 * DAY_MS
const FURTHEST_AHEAD_MS = 5 * 60_000

const timeOf = (value: unknown) => parseDate(value)?.getTime() ?? 0

export function forgetQueueMarker() {
  deviceStorage.remove(QUEUE_PULL_MARKER_KEY)
}

/** The time of a marker; null when it is too old, or lies ahead. */
export function trustedMarker(stored: unknown): number | null {
  const marker = timeOf(stored)
  const age = serverNowMs() - marker
  return age <= OLDEST_MS && age >= -FURTHEST_AHEAD_MS ? marker : null
}

/** Up to when the queue was pulled. A marker that cannot be trusted is thrown away. */
export function readQueueMarker(): number | null {
  const marker = trustedMarker(deviceStorage.get(QUEUE_PULL_MARKER_KEY))
  if (marker === null) forgetQueueMarker()
  return marker
}

/** The newest change among the rows, else the server's time; without either the marker stays. */
export function saveQueueMarker({ items, serverTimeMs }: ServerPage) {
  const changes = items.map(item => timeOf(item.updated_at ?? item.created_at))
  const marker = Math.max(0, ...changes) || serverTimeMs
  if (marker) deviceStorage.set(QUEUE_PULL_MARKER_KEY, new Date(marker).toISOString())
}

/** When the server last told of the phone's referrals; null when it never did. */
export const readLastRefresh = () => deviceStorage.get(LAST_REFRESH_KEY)

export function stampQueueRefresh() {
  const now = sqlTimestampNow()
  deviceStorage.set(LAST_REFRESH_KEY, now)
  return now
}

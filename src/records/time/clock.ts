import { deviceStorage } from '../keyValueStorage'
import { parseDate } from './timestamps'

const SKEW_KEY = 'qv_server_skew_ms'
/** Read for phones that have not learned the offset since; never written. */
const LEGACY_SKEW_KEY = 'qu_server_skew_ms'
const MAX_SKEW_MS = 10 * 365 * 24 * 60 * 60_000
/** A header tells whole seconds and travels a while: less than this is no difference. */
const MIN_SKEW_MS = 1500

/** Server time minus device time; null until the stored value has been read. */
let skewMs: number | null = null

function isPlausible(skew: number) {
  return Number.isFinite(skew) && Math.abs(skew) <= MAX_SKEW_MS
}

function storedSkewMs() {
  for (const key of [SKEW_KEY, LEGACY_SKEW_KEY]) {
    const text = deviceStorage.get(key)
    if (text && isPlausible(Number(text))) return Number(text)
  }
  return 0
}

export function getServerSkewMs(): number {
  skewMs ??= storedSkewMs()
  return skewMs
}

/**
 * Learns the offset from a date that the server has written since it was asked, and gives the one that
 * holds now. On a slow line an answer is long on its way: a known offset that it allows stays.
 */
export function updateServerSkew(
  serverDate: unknown,
  receivedAtMs = Date.now(),
  askedAtMs = receivedAtMs,
): number {
  const writtenAtMs = parseDate(serverDate)?.getTime() ?? Number.NaN
  const [least, most] = [writtenAtMs - receivedAtMs, writtenAtMs - askedAtMs]
  if (!isPlausible(least)) return getServerSkewMs()
  const skew = Math.min(Math.max(getServerSkewMs(), least), most)
  skewMs = Math.abs(skew) < MIN_SKEW_MS ? 0 : skew
  deviceStorage.set(SKEW_KEY, String(skewMs))
  return skewMs
}

/** The server's clock, for times that are compared with the server's; new records use the device's. */
export function serverNowMs() {
  return Date.now() + getServerSkewMs()
}

export function serverNowIso() {
  return new Date(serverNowMs()).toISOString()
}

/*
 * Turns the updater's raw state into the words and tones that describe software updates to the
 * user. The plain functions read the state at the moment they are called, while useUpdateFacts
 * gives computed values that follow the updater and a ticking clock, so that the age of the last
 * check keeps growing on screen.
 */
import { computed } from 'vue'
import { buildSettings } from '@/buildSettings'
import { formatDate, formatTime } from '@/records/time/timeText'
import { t, tf } from '@/shell/language/translate'
import { useClock } from '@/shell/screen/useClock'
import { BUILTIN, type OtaState } from '@/shell/updates/otaState'
import { updater } from './updater'

const CLOCK_MS = 20_000

const RESULT_TEXTS: Record<NonNullable<OtaState['lastResult']>, string> = {
  available: 'New version available',
  downloaded: 'Downloaded, ready to apply',
  no_new: 'Up to date',
  failed: 'Last attempt failed',
  applied: 'Up to date',
  blocked: 'Blocked by server',
  breaking: 'Native app upgrade required',
  unsupported: 'Not supported on this platform',
}

/** The update service's address may be a path on the site that serves the application. */
export function updateHost() {
  const { updateServer } = buildSettings
  if (!updateServer) return t('Not configured')
  try {
    // A bare path such as /ota resolves against the page and gives the application's own host.
    return new URL(updateServer, location.href).host
  } catch {
    return updateServer
  }
}

export function formatLastCheck(lastCheckAt: string | null, now: number) {
  if (!lastCheckAt) return t('Never')
  const at = Date.parse(lastCheckAt)
  // A time that cannot be parsed is shown as it was stored.
  if (Number.isNaN(at)) return lastCheckAt
  const seconds = (now - at) / 1000
  // The limits are exclusive: 59 seconds is still just now, 60 is 1 min ago, 3600 is 1 h ago and
  // 86400 gives the date. A time ahead of the clock is negative and also reads as just now.
  if (seconds < 60) return t('Just now')
  if (seconds < 3600) return tf('{n} min ago', { n: Math.floor(seconds / 60) })
  if (seconds < 86_400) return tf('{n} h ago', { n: Math.floor(seconds / 3600) })
  return `${formatDate(at)} ${formatTime(at)}`
}

export function updateStatusText() {
  if (!updater.isNative) return t('Not native (web preview)')
  // The order decides when several flags are set: applying hides downloading, which hides
  // checking.
  if (updater.isApplying) return t('Applying…')
  if (updater.isDownloading) return t('Downloading…')
  if (updater.isChecking) return t('Checking…')
  return updater.lastResult ? t(RESULT_TEXTS[updater.lastResult]) : t('Idle')
}

export const isBadResult = (result: OtaState['lastResult']) =>
  result === 'failed' || result === 'breaking'

export function resultTone(result: OtaState['lastResult']) {
  if (isBadResult(result)) return 'danger'
  // Blocked, unsupported, up to date, applied and null get no tone.
  return result === 'available' || result === 'downloaded' ? 'success' : undefined
}

/** What runs on this phone, and when it last asked for something newer. */
export function useUpdateFacts() {
  const now = useClock(CLOCK_MS)
  const ownChannel = buildSettings.environment === 'training' ? 'training' : 'production'
  return {
    bundle: computed(() => updater.currentBundle?.version ?? BUILTIN),
    channel: computed(() => updater.channel ?? ownChannel),
    lastCheck: computed(() => formatLastCheck(updater.lastCheckAt, now.value)),
  }
}

/*
 * Turns the updater's answers and errors into one outcome for the caller and a matching record in
 * the shared update state. checkNow() first rules out devices and builds that cannot ask, then
 * askService() makes the request and readAnswer() sorts the reply. An available bundle goes
 * straight on to fetchUpdate().
 */
import type { LatestVersion } from '@capgo/capacitor-updater'
import { buildSettings } from '@/buildSettings'
import { errorText } from '@/records/logger/errorText'
import { fetchUpdate } from './fetchUpdate'
import { type OtaState, ota, otaNow, readKnownBundle, remember } from './otaState'
import { requireUpdater } from './updaterPlugin'

const NOT_A_PHONE = 'OTA updates require the native app (not available in web preview)'
const NO_NEWS = /no_new_version|no new version|up_to_date|up to date/i

export type CheckOutcome =
  | { ok: true; latest: Partial<LatestVersion> }
  | { ok: false; reason: 'unsupported' | 'transport'; error: string }

let running: Promise<CheckOutcome> | null = null

/** Asks the update service for the newest bundle; callers at the same time share one answer. */
export async function checkNow(): Promise<CheckOutcome> {
  if (!otaNow.isNative) return unsupported(NOT_A_PHONE)
  // The updater crashes on an iPhone when it is asked without an address.
  if (!buildSettings.updateServer) return unsupported('Not configured')
  // Cleared on success and failure alike, so that a later call asks anew instead of getting the
  // old answer.
  running ??= askService().finally(() => {
    running = null
    otaNow.isChecking = false
  })
  return running
}

function unsupported(error: string): CheckOutcome {
  ota.lastResult = 'unsupported'
  ota.lastError = error
  return { ok: false, reason: 'unsupported', error }
}

async function askService(): Promise<CheckOutcome> {
  otaNow.isChecking = true
  ota.lastCheckAt = new Date().toISOString()
  ota.lastError = null
  try {
    const { CapacitorUpdater } = await requireUpdater()
    const latest = await CapacitorUpdater.getLatest()
    remember(readAnswer(latest))
    // Reads the verdict that remember() has just stored, so the order matters. The download is not
    // awaited: the check answers while it goes on.
    if (ota.lastResult === 'available') void fetchUpdate(CapacitorUpdater, latest)
    return { ok: true, latest }
  } catch (error) {
    const message = errorText(error)
    // The updater can also report "nothing new" by throwing; that counts as a successful check.
    if (NO_NEWS.test(message)) {
      remember({ lastResult: 'no_new', lastError: null })
      return { ok: true, latest: { kind: 'up_to_date' } }
    }
    remember({ lastResult: 'failed', lastError: message || 'Update check failed' })
    return { ok: false, reason: 'transport', error: message }
  }
}

function readAnswer(latest: LatestVersion): Partial<OtaState> {
  const { kind, error, message } = latest
  if (kind === 'up_to_date' || error === 'no_new_version_available') return { lastResult: 'no_new' }
  if (kind === 'blocked') {
    return { lastResult: 'blocked', lastError: error || message || 'Update blocked by server' }
  }
  // Must come before the next test: a bundle with an address but no session key is recorded as
  // failed and so is not fetched.
  if (latest.url && !latest.sessionKey) {
    return { lastResult: 'failed', lastError: `v${latest.version} is not signed` }
  }
  if (latest.url) return { lastResult: 'available', latestKnown: readKnownBundle(latest) }
  return { lastResult: error ? 'failed' : 'no_new', lastError: message || null }
}

import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import { syncEngineState } from '@/records/sync'
import { findUpdate } from './downloadedBundle'
import { ota, otaNow, remember } from './otaState'
import { requireUpdater } from './updaterPlugin'
import { isSafeToApplyUpdate, type UpdateMoment } from './updateSafety'

const MARK_KEY = 'qw_poe_ota_auto_apply_v1'
const RETRY_AFTER_MS = 3_600_000

export type ApplyOutcome =
  | { ok: true }
  | { ok: false; reason?: 'not_native' | 'not_safe' | 'nothing_to_apply'; error?: string }

/** Switches to the downloaded bundle, unless the guard has a last word against it. */
export async function applyDownloadedBundle(guard = () => true): Promise<ApplyOutcome> {
  if (!otaNow.isNative) return { ok: false, reason: 'not_native' }
  otaNow.isApplying = true
  try {
    const { CapacitorUpdater } = await requireUpdater()
    const update = await findUpdate(CapacitorUpdater)
    if (!update) {
      remember({ isDownloaded: false })
      return { ok: false, reason: 'nothing_to_apply' }
    }
    if (!guard()) return { ok: false, reason: 'not_safe' }
    // Named only now: the updater switches to the next bundle whenever the phone is put away.
    if (update.id) await CapacitorUpdater.next({ id: update.id })
    await CapacitorUpdater.reload()
    return { ok: true }
  } catch (error) {
    const message = errorText(error) || 'Reload failed'
    ota.lastError = message
    return { ok: false, error: message }
  } finally {
    otaNow.isApplying = false
  }
}

/** Switches to a downloaded bundle when nobody is at work; true when the switch began. */
export async function autoApplyUpdate(moment: UpdateMoment): Promise<boolean> {
  if (!otaNow.isNative || otaNow.isApplying || !ota.isDownloaded) return false
  if (!isSafeToApplyUpdate(moment) || isSending()) return false
  const version = ota.latestKnown?.version || 'unknown'
  if (wasTriedLately(version)) return false

  const { ok } = await applyDownloadedBundle(() => {
    if (!isSafeToApplyUpdate(moment)) return false
    const mark = { version, at: Date.now(), reason: moment }
    deviceStorage.set(MARK_KEY, JSON.stringify(mark))
    return true
  })
  return ok
}

function isSending() {
  try {
    const { flushing, inFlight } = syncEngineState()
    return flushing || inFlight > 0
  } catch {
    return true
  }
}

/** A bundle that does not start would otherwise be tried every two minutes. */
function wasTriedLately(version: string) {
  const mark = parseJson(deviceStorage.get(MARK_KEY))
  if (!isRecord(mark) || mark.version !== version) return false
  const age = Date.now() - Number(mark.at)
  return age >= 0 && age < RETRY_AFTER_MS
}

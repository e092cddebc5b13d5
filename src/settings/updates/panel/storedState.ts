import { isRecord } from '@/records/guards'
import { OTA_STATE_KEY } from '@/shell/updates/otaState'

/** What the updater left in the storage, or null. Read directly: a refusal or a broken text throws. */
export function readStoredState() {
  const text = localStorage.getItem(OTA_STATE_KEY)
  if (!text) return null
  const state: unknown = JSON.parse(text)
  const { lastCheckAt, currentBundle } = isRecord(state) ? state : {}
  const version = (isRecord(currentBundle) && currentBundle.version) || null
  return { length: text.length, lastCheckAt, version }
}

import { APP_CONFIG } from './appConfig'
import { deviceStorage } from './keyValueStorage'

export type Platform = 'ANDROID' | 'IOS' | 'WEB'

/** Holds the id for this run when the phone refuses to store it. */
let unstoredId: string | null = null

/** This installation's id: made once, never replaced. The server's signing secret belongs to it. */
export function getDeviceId(): string {
  const stored = deviceStorage.get(APP_CONFIG.DEVICE_ID_KEY)
  if (stored) return stored
  const id = unstoredId ?? makeDeviceId()
  unstoredId = deviceStorage.set(APP_CONFIG.DEVICE_ID_KEY, id) ? null : id
  return id
}

/** The id that records carry, if there is one yet; this never makes one. */
export function knownDeviceId() {
  return deviceStorage.get(APP_CONFIG.DEVICE_ID_KEY) ?? deviceStorage.get('qu_poe_device_id')
}

function makeDeviceId() {
  const random = Math.random().toString(36).slice(2, 8)
  return `HALVERN-${Date.now().toString(36)}-${random}`.toUpperCase()
}

export function detectPlatform(): Platform {
  if (/android/i.test(navigator.userAgent)) return 'ANDROID'
  if (/ipad|iphone|ipod/i.test(navigator.userAgent)) return 'IOS'
  return 'WEB'
}

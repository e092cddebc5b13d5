import { Capacitor } from '@capacitor/core'
import { deviceStorage } from '@/records/keyValueStorage'
import { dismissIosInstallHint, isIos, isStandalone, shouldShowIosInstallHint } from './pwa'

const DOWNLOAD_HINT_DISMISSED_KEY = 'poe.nonios_hint_dismissed_at'
const DOWNLOAD_HINT_REST_MS = 14 * 86_400_000

declare global {
  /** Set by the page of a site where the browser build is what people are meant to use. */
  var __POE_PWA_BUILD: unknown
}

/** How to get more than a browser tab: put it on the home screen, or download the application. */
export type InstallHint = 'home-screen' | 'download'

export function chooseInstallHint(): InstallHint | null {
  if (Capacitor.isNativePlatform() || isStandalone() || globalThis.__POE_PWA_BUILD) return null
  if (isIos()) return shouldShowIosInstallHint() ? 'home-screen' : null
  const dismissedAt = Number(deviceStorage.get(DOWNLOAD_HINT_DISMISSED_KEY))
  const rests = dismissedAt > 0 && Date.now() - dismissedAt <= DOWNLOAD_HINT_REST_MS
  return rests ? null : 'download'
}

export function dismissInstallHint(hint: InstallHint) {
  if (hint === 'home-screen') dismissIosInstallHint()
  else deviceStorage.set(DOWNLOAD_HINT_DISMISSED_KEY, String(Date.now()))
}

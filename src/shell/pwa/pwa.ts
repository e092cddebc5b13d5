import { Capacitor } from '@capacitor/core'
import { emitAppEvent } from '@/records/appEvents'
import { deviceStorage } from '@/records/keyValueStorage'

const IOS_HINT_DISMISSED_KEY = 'poe.pwa.ios_hint_dismissed'

/** Not part of the standards yet. */
interface InstallOffer extends Event {
  prompt(): Promise<unknown>
}

declare global {
  interface WindowEventMap {
    beforeinstallprompt: InstallOffer
  }
  interface Navigator {
    /** Safari's word for a page that was opened from the home screen. */
    readonly standalone?: boolean
  }
}

const hasPage = typeof document !== 'undefined'
let started = false
let installOffer: InstallOffer | null = null

/** The browser's offer to install the application, for a button that takes it up. */
export const pendingInstallOffer = () => installOffer

/**
 * Gives the browser build what a phone has from its store package: an offer to install, and a copy
 * for opening without a network. Never throws: the application works without both.
 */
export function initPwa() {
  if (started || !hasPage || Capacitor.isNativePlatform()) return
  started = true
  window.addEventListener('beforeinstallprompt', offer => {
    offer.preventDefault()
    installOffer = offer
    emitAppEvent('poe:install-available')
  })
  window.addEventListener('appinstalled', () => {
    installOffer = null
    emitAppEvent('poe:installed')
  })
  // The development server has no worker to give.
  if (import.meta.env.DEV || !window.isSecureContext || !('serviceWorker' in navigator)) return
  if (document.readyState === 'complete') void registerWorker()
  else window.addEventListener('load', registerWorker, { once: true })
}

async function registerWorker() {
  const scope = import.meta.env.BASE_URL
  try {
    await navigator.serviceWorker.register(`${scope}sw.js`, { scope })
  } catch {
    // The application then needs the network to open.
  }
}

export function isIos() {
  if (!hasPage) return false
  const { userAgent, maxTouchPoints } = navigator
  // An iPad calls itself a Macintosh, but no Macintosh has a touch screen.
  return /iphone|ipad|ipod/i.test(userAgent) || (/macintosh/i.test(userAgent) && maxTouchPoints > 1)
}

/** Whether the page runs as an installed application, without the browser around it. */
export function isStandalone() {
  if (!hasPage) return false
  return (
    navigator.standalone === true ||
    ['standalone', 'fullscreen'].some(mode => matchMedia(`(display-mode: ${mode})`).matches)
  )
}

export function shouldShowIosInstallHint() {
  return hasPage && deviceStorage.get(IOS_HINT_DISMISSED_KEY) !== '1'
}

export function dismissIosInstallHint() {
  deviceStorage.set(IOS_HINT_DISMISSED_KEY, '1')
}

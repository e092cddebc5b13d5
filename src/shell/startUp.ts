import { Capacitor } from '@capacitor/core'
import { watch } from 'vue'
import { loadRouteLocation, type Router } from 'vue-router'
import { waitingAlertOperations } from '@/records/alertOutbox'
import { onAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import { startSyncEngine } from '@/records/sync'
import { watchUnsentPrefs } from '@/settings/alertChannels/notificationPrefs'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { castrelToast } from '@/shell/widgets/toasts'
import { initPwa } from './pwa/pwa'
import { currentUser } from './signIn/currentUser'

const FIRST_SCREEN_MS = 2000

/** A screen that does not load gives way to the home page, which came with the application. */
export async function openFirstScreen(router: Router) {
  await router.isReady().catch(() => router.replace('/home'))
}

/** What follows once the first screen is up. Each step may fail without the next. */
export function onRouterReady(router: Router) {
  void confirmBundle()
  startSync()
  router.afterEach((_to, _from, failure) => {
    if (!failure) void askForSending()
  })
  router.onError(tellThatNothingOpened)
  void installNotifier()
  onAppEvent('app-menu:opened', followReferrals)
  onAppEvent('app:deep-link', link => void followDeepLink(router, link))
  initPwa()
  watchUnsentPrefs()
  sendAlertOutbox()
  // The sign-in form leaves the phone idle; a screen has its own data to fetch and draw first.
  setTimeout(() => fetchEarlyScreens(router), currentUser.value ? FIRST_SCREEN_MS : 0)
}

async function askForSending() {
  try {
    await globalThis.__SYNC_NOW__?.('router-after-each')
  } catch {
    // The move has happened, and the engine's own timer tries again.
  }
}

/** No service worker keeps the files on a first visit: these come while there is a network. */
async function fetchEarlyScreens(router: Router) {
  for (const { path, meta } of router.getRoutes()) {
    // One by one, or the screen would stall. A missing file is told of when its screen is opened.
    if (meta.early) await loadRouteLocation(router.resolve(path)).catch(() => {})
  }
}

/** Without this word the updater takes the new bundle for broken and returns to the last one. */
async function confirmBundle() {
  if (!Capacitor.isNativePlatform()) return
  try {
    const { CapacitorUpdater } = await import('@capgo/capacitor-updater')
    await CapacitorUpdater.notifyAppReady()
  } catch (error) {
    console.warn('[ota] ready notice failed:', errorText(error))
  }
}

function startSync() {
  try {
    startSyncEngine()
  } catch (error) {
    console.warn('[sync-engine] start failed:', errorText(error))
  }
}

/**
 * Writes on alerts that an earlier run left: the file that sends them goes on by itself. It may be
 * missing on a first visit, and comes with the network.
 */
function sendAlertOutbox() {
  watch(
    [() => waitingAlertOperations.value > 0, isOnline],
    ([isWaiting]) => isWaiting && import('@/alerts/lifecycle/outbox/flush').catch(() => {}),
    { immediate: true },
  )
}

/** Screens load when they are first opened, and a browser may be unable to fetch one. */
function tellThatNothingOpened() {
  const message = t('Check your network connection and try again.')
  void castrelToast(message, 'warning', { duration: 3500, position: 'bottom' })
}

/** The menu counts the phone's copy of the referrals. */
async function followReferrals() {
  // Without a network there is nothing to follow.
  const queue = await import('@/screening/secondary/queue/followReferrals').catch(() => null)
  await queue?.followReferrals()
}

async function installNotifier() {
  // Whoever raises a notice loads the file again.
  const notifier = await import('@/alerts/notices/alertNotifier').catch(() => null)
  try {
    await notifier?.install()
  } catch (error) {
    console.warn('[alert-notifier] install failed:', errorText(error))
  }
}

/** Notices on the phone name the screen that they are about. */
async function followDeepLink(router: Router, link: unknown) {
  const route = isRecord(link) ? link.route : undefined
  if (typeof route !== 'string' || !route.startsWith('/')) return
  try {
    await router.push(route)
  } catch (error) {
    console.warn('[deep-link] push failed:', errorText(error))
  }
}

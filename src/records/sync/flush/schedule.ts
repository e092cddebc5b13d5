import { HTTP_TIMEOUT_MS } from '../attempt/serverCalls'
import { engineState, isServerPaused, mayBeOnline } from '../engineState'
import { debugLine } from '../syncEvents'
import { flushAll } from './flush'
import { kick } from './kick'

declare global {
  /** Asks for a flush soon. Missing until the engine has started. */
  var __SYNC_NOW__: ((reason?: string) => void) | undefined
  /** Flushes at once. Missing until the engine has started. */
  var __SYNC_FLUSH__: ((reason?: string) => ReturnType<typeof flushAll>) | undefined
}

const BOOT_KICK_DELAY_MS = 1500
const POLL_MS_VISIBLE = 5000
const POLL_MS_HIDDEN = 15_000
/** A connection that has just come back is often not usable yet. */
const NET_UP_KICK_DELAYS_MS = [250, 2500, 8000]

let poll: ReturnType<typeof setInterval> | undefined

/** Lets the engine flush by itself from now on: after events that promise success, and regularly. */
export function startSyncEngine() {
  if (engineState.started) return
  engineState.started = true
  if (typeof window === 'undefined') return

  setTimeout(() => kick('boot'), BOOT_KICK_DELAY_MS)
  installPoll()
  document.addEventListener('visibilitychange', () => {
    installPoll()
    if (document.visibilityState === 'visible') kick('visibility')
  })
  window.addEventListener('online', () => kickRepeatedly('online'))
  window.addEventListener('focus', () => kick('focus'))
  window.addEventListener('pageshow', () => kick('pageshow'))
  // Without the plugins, the events of the web view still drive the engine.
  listenToApp().catch(() => {})
  listenToNetwork().catch(() => {})

  globalThis.__SYNC_NOW__ = (reason = 'global-kick') => kick(reason)
  globalThis.__SYNC_FLUSH__ = (reason = 'global-flush') => flushAll(reason)
  debugLine('started', { POLL_MS_VISIBLE, POLL_MS_HIDDEN, HTTP_TIMEOUT_MS })
}

function installPoll() {
  clearInterval(poll)
  const isHidden = document.visibilityState === 'hidden'
  const reason = isHidden ? 'heartbeat-hidden' : 'heartbeat-visible'
  poll = setInterval(() => kick(reason), isHidden ? POLL_MS_HIDDEN : POLL_MS_VISIBLE)
}

function kickRepeatedly(reason: string) {
  for (const delay of NET_UP_KICK_DELAYS_MS) setTimeout(() => kick(reason), delay)
}

async function listenToApp() {
  const { App } = await import('@capacitor/app')
  await App.addListener('appStateChange', ({ isActive }) => {
    if (isActive) kick('cap-app-active')
  })
  await App.addListener('resume', () => kick('cap-resume'))
}

async function listenToNetwork() {
  const { Network } = await import('@capacitor/network')
  await Network.addListener('networkStatusChange', ({ connected }) => {
    if (connected) kickRepeatedly('cap-net')
  })
}

/** The engine at this moment, as screens show it. */
export function syncEngineState() {
  const { started, flushing, inFlightPushes, bootRearmDone, lastHeartbeat } = engineState
  const pauseEnd = new Date(engineState.serverPauseUntil).toISOString()
  return {
    started,
    flushing,
    inFlight: inFlightPushes.size,
    pollMsVisible: POLL_MS_VISIBLE,
    pollMsHidden: POLL_MS_HIDDEN,
    bootRearmDone,
    online: mayBeOnline(),
    lastHeartbeat,
    serverPauseUntil: isServerPaused() ? pauseEnd : null,
  }
}

/*
 * Connects the hooks first and then the occasions for an upload: a timer, the return of the
 * network, and the page being hidden for good or shown again. The entry logged last therefore
 * finds all of it in place.
 */
import type { App } from 'vue'
import { hookConsole } from './consoleHook'
import { logger } from './logger'
import { hookNetwork } from './networkHook'
import { hookComponents, hookPageErrors } from './pageHooks'

const UPLOAD_EVERY_MS = 5_000
export const HEARTBEAT_MS = 10 * 60_000

let isInstalled = false

/** Makes the logger listen to the page, its components, the console and the network; once a run. */
export function install(app?: App) {
  if (isInstalled) return
  // Set before the hooks run, so a hook that throws is not installed twice by a later call.
  isInstalled = true
  hookPageErrors()
  if (app) hookComponents(app)
  hookConsole()
  hookNetwork()

  // Nobody waits for the upload; the timer and the events just start it.
  const upload = () => void logger.flush()
  setInterval(upload, UPLOAD_EVERY_MS)
  setInterval(() => logger.info('heartbeat', { source: 'logger.heartbeat' }), HEARTBEAT_MS)
  window.addEventListener('online', upload)
  window.addEventListener('pagehide', upload)
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') upload()
  })
  logger.info('client logger installed', { source: 'logger.install' })
}

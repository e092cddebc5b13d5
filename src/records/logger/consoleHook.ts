import { consoleOutput } from './consoleOutput'
import { logger, logWindowed } from './logger'
import { LOG_WINDOWS } from './logWindows'

/** How the bundle updater signs its console lines, on Android and iOS alike. */
const UPDATER_TAG = 'CapgoUpdater]'
/** What the updater repeats for as long as the phone is offline. @english */
const UPDATER_NOISE = [
  { text: 'network_error', windowKey: 'updater:network_error' },
  { text: 'Failed to send stats', windowKey: 'updater:stats_batch' },
]

/** Logs the errors and warnings that anybody writes to the console, and still writes them there. */
export function hookConsole() {
  let isForwarding = false

  function listen(method: 'error' | 'warn') {
    console[method] = (...parts: unknown[]) => {
      if (!isForwarding) {
        isForwarding = true
        forward(method, parts)
        isForwarding = false
      }
      consoleOutput[method](...parts)
    }
  }

  listen('error')
  listen('warn')
}

function forward(method: 'error' | 'warn', parts: unknown[]) {
  const message = parts.map(describe).join(' ')
  const options = {
    source: `console.${method}`,
    error: parts.find(part => part instanceof Error),
  }
  const noise =
    message.includes(UPDATER_TAG) && UPDATER_NOISE.find(({ text }) => message.includes(text))
  if (noise) logWindowed(noise.windowKey, LOG_WINDOWS.UPDATER_MS, 'WARN', message, options)
  else logger[method](message, options)
}

function describe(part: unknown): string {
  if (typeof part === 'string') return part
  if (part instanceof Error) return `${part.name}: ${part.message}`
  try {
    return JSON.stringify(part) ?? String(part)
  } catch {
    return Object.prototype.toString.call(part)
  }
}

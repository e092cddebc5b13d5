/*
 * Replaces the global `fetch` with a wrapper that hands back the same response or throws the same
 * error again, and logs failures on the way. Statuses from 500 up go through `logServerError` and
 * rejected calls through `logNoAnswer`; other answers leave no entry. The address is cleaned
 * before anything else sees it, so messages and window keys are built from the cleaned form.
 */
import { classifyFetchError } from '../diagnosticCodes'
import { errorText } from './errorText'
import { logger, logWindowed } from './logger'
import { setCorrelationId } from './logRecord'
import { LOG_WINDOWS } from './logWindows'
import { cleanAddress } from './redaction'

const UPLOAD_PATH = '/client-logs'

interface Call {
  method: string
  /** Without keys and tokens. */
  address: string
  startedAt: number
}

/** Logs requests that the server failed on or that got no answer. The caller notices nothing. */
export function hookNetwork() {
  const send = globalThis.fetch
  globalThis.fetch = async (input, options) => {
    const call: Call = {
      method: (options?.method ?? 'GET').toUpperCase(),
      address: cleanAddress(input instanceof Request ? input.url : String(input)),
      startedAt: performance.now(),
    }
    // A failed upload of the log is not logged itself, or every failure would add an entry to the
    // queue that is being uploaded.
    const isUpload = call.address.includes(UPLOAD_PATH)
    try {
      const response = await send(input, options)
      const requestId = response.headers.get('X-Request-Id')
      // Done before the logging below, so the id of a failing response is already set when its
      // entry is made.
      if (requestId) setCorrelationId(requestId)
      if (response.status >= 500 && !isUpload) logServerError(call, response.status)
      return response
    } catch (error) {
      if (!isUpload) logNoAnswer(call, error)
      throw error
    }
  }
}

const elapsedMs = ({ startedAt }: Call) => Math.round(performance.now() - startedAt)

function logServerError(call: Call, status: number) {
  const { method, address } = call
  const key = `5xx:${windowRouteKey(method, address)}`
  logWindowed(key, LOG_WINDOWS.HTTP_5XX_MS, 'ERROR', `HTTP ${status} ${address}`, {
    source: 'fetch',
    extra: { status, ms: elapsedMs(call), method },
  })
}

function logNoAnswer(call: Call, error: unknown) {
  const { method, address } = call
  const online = navigator.onLine !== false
  const message = `Network error: ${errorText(error)} (${address})`
  const extra = { ms: elapsedMs(call), method }
  const failure = classifyFetchError(error, online)
  // A failure that cannot be classified is logged as an error each time, without a window.
  if (!failure) {
    logger.error(message, { source: 'fetch', error, extra })
    return
  }
  const { kind, code } = failure
  // The key holds the kind but no route: while a connection is down, failures on different routes
  // share one window.
  logWindowed(`net:${kind}`, LOG_WINDOWS.OFFLINE_MS, 'WARN', message, {
    source: 'fetch',
    taxonomy: code,
    error,
    extra: { ...extra, kind, online },
  })
}

/** One key for all requests of a kind, whichever record they are about. */
export function windowRouteKey(method: string, address: string): string {
  // `GET` with `/alerts/17/notes?page=2` gives `GET /alerts/:n/notes`. UUIDs go before plain
  // digits, which would otherwise break them up so that the pattern no longer matches.
  const path = address
    .replace(/[?#].*/s, '')
    .replace(/^[a-z][a-z\d+.-]*:\/\/[^/]*/i, '')
    .replace(/[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}/gi, ':id')
    .replace(/\d+/g, ':n')
  return `${method} ${path || '/'}`
}

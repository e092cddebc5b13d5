import { APP_CONFIG } from '../../appConfig'
import { serverNowMs } from '../../clock'
import {
  type Classification,
  classifyFetchError,
  classifyServerResult,
} from '../../diagnosticCodes'
import { isRecord } from '../../guards'
import { errorText } from '../../logger/errorText'
import { logger } from '../../logger/logger'
import { withTimeout } from '../../server/withTimeout'
import { engineState, isOnline } from '../engineState'
import { debugLine, emitSyncEvent } from '../syncEvents'
import type { ServerBody } from '../syncFields'
import { BACKOFF, parseRetryAfter } from './waits'

declare global {
  /** False silences the console lines about failed requests. */
  var __SYNC_VERBOSE__: boolean | undefined
}

export const HTTP_TIMEOUT_MS = APP_CONFIG.SYNC_TIMEOUT_MS

export interface ServerResult {
  /** An HTTP status from 200 to 299, which does not mean that the server took the record. */
  ok: boolean
  /** 0 without an answer. */
  status: number
  body: ServerBody
  classification?: Classification
  retryAfterMs?: number | null
}

export function serverUrl(): string {
  return globalThis.SERVER_URL ?? ''
}

/** The value at the end of a path of field names, or undefined where the path breaks off. */
export function valueAt(value: unknown, ...path: string[]): unknown {
  return path.reduce((at, field) => (isRecord(at) ? at[field] : undefined), value)
}

/** The server took the record: only its own word counts, not the status. */
export function isAccepted({ ok, body }: ServerResult) {
  return ok && body.success === true
}

/** The request itself is at fault. A server that asks for patience (429) says nothing about it. */
export function isClientError(status: number) {
  return status >= 400 && status < 500 && status !== 429
}

const JSON_HEADERS = { 'Content-Type': 'application/json', Accept: 'application/json' }

/** Sends one record. Never fails: what went wrong is in the result, logged and announced. */
export async function postJson(
  url: string,
  body: object,
  timeoutMs: number = HTTP_TIMEOUT_MS,
): Promise<ServerResult> {
  const answer = await request(url, timeoutMs, () => ({
    method: 'POST',
    headers: JSON_HEADERS,
    body: JSON.stringify(body),
  }))
  if (answer.failure !== undefined) return reportNoAnswer(url, body, answer.failure)
  const { ok, status } = answer
  return ok ? { ok, status, body: answer.body } : reportRefusal(url, body, answer)
}

/** Asks the server something. Never fails, logs nothing. */
export async function getJson(
  url: string,
  timeoutMs: number = HTTP_TIMEOUT_MS,
): Promise<ServerResult> {
  const answer = await request(url, timeoutMs, () => ({ headers: { Accept: 'application/json' } }))
  if (answer.failure !== undefined) {
    return { ok: false, status: 0, body: { message: answer.failure } }
  }
  return { ok: answer.ok, status: answer.status, body: answer.body }
}

interface Answer {
  failure?: undefined
  ok: boolean
  status: number
  retryAfter: string | null
  body: ServerBody
}

async function request(
  url: string,
  timeoutMs: number,
  options: () => RequestInit,
): Promise<Answer | { failure: string }> {
  try {
    return await withTimeout(timeoutMs, async signal => {
      const response = await fetch(url, { ...options(), signal })
      const body: unknown = await response.json().catch(() => null)
      return {
        ok: response.ok,
        status: response.status,
        retryAfter: response.headers.get('Retry-After'),
        body: isRecord(body) ? body : {},
      }
    })
  } catch (error) {
    const isTimeout = classifyFetchError(error)?.kind === 'aborted'
    return { failure: isTimeout ? 'timeout' : errorText(error) || 'network' }
  }
}

function reportRefusal(url: string, sent: object, answer: Answer): ServerResult {
  const { status, body } = answer
  const retryAfterMs =
    parseRetryAfter(answer.retryAfter) ??
    parseRetryAfter(body.retry_after ?? valueAt(body, 'error', 'retry_after'))
  if (retryAfterMs !== null && (status === 429 || status === 503)) {
    pauseSending(status, retryAfterMs)
  }

  const message = body.message || 'no message'
  const client_uuid = valueAt(sent, 'client_uuid')
  const validation = valueAt(body, 'error', 'validation_errors') ?? body.error ?? null
  logToConsole(`HTTP ${status} from ${url}`, { url, status, message, client_uuid }, body, sent)
  emitSyncEvent('http-error', { url, status, message, validation, client_uuid })

  const classification = classifyServerResult(status, body)
  logger.report(
    classification.code ?? '',
    `HTTP ${status} from ${pathOf(url)}: ${message}`,
    { status, url, client_uuid, validation, terminal: classification.terminal },
    status >= 500 ? 'ERROR' : 'WARN',
  )
  return { ok: false, status, body, classification, retryAfterMs }
}

function reportNoAnswer(url: string, sent: object, msg: string): ServerResult {
  const client_uuid = valueAt(sent, 'client_uuid')
  logToConsole(`network error to ${url}`, { msg }, {}, sent)
  emitSyncEvent('http-network-error', { url, msg, client_uuid })

  const classification = classifyServerResult(0, null, msg)
  const extra = { url, client_uuid, online: isOnline() }
  logger.reportWindowed(classification.code ?? '', `${msg} to ${pathOf(url)}`, extra, 'WARN')
  return { ok: false, status: 0, body: { message: msg }, classification }
}

/** One answer stops all sending; a later, shorter wait does not shorten it. */
function pauseSending(status: number, retryAfterMs: number) {
  const wait_ms = Math.min(retryAfterMs, BACKOFF.RETRY_AFTER_CAP_MS)
  engineState.serverPauseUntil = Math.max(engineState.serverPauseUntil, serverNowMs() + wait_ms)
  emitSyncEvent('server-asked-to-wait', { status, wait_ms })
}

/** Names fields, never values: the bodies hold travellers' data and pass tokens. */
function logToConsole(text: string, summary: object, answered: object, sent: object) {
  if (globalThis.__SYNC_VERBOSE__ === false) return
  debugLine(text, summary, { answered: Object.keys(answered), sent: Object.keys(sent) })
}

function pathOf(url: string) {
  return url.replace(serverUrl(), '')
}

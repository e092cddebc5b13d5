import { APP_CONFIG } from '../../appConfig'
import { type Classification, classifyServerResult, TAXONOMY_CODES } from '../../diagnosticCodes'
import { isRecord } from '../../guards'
import { logger } from '../../logger/logger'
import {
  type JsonAnswer,
  type Query,
  type RequestOptions,
  requestJson,
} from '../../server/requestJson'
import { serverNowMs } from '../../time/clock'
import { engineState, isServerPaused, mayBeOnline } from '../engineState'
import { debugLine, emitSyncEvent } from '../syncEvents'
import type { ServerBody } from '../syncFields'
import { BACKOFF, parseRetryAfter } from './waits'

declare global {
  /** False silences the console lines about failed requests. */
  var __SYNC_VERBOSE__: boolean | undefined
}

export const HTTP_TIMEOUT_MS = APP_CONFIG.SYNC_TIMEOUT_MS
const LONGEST_TIMEOUT_MS = 30_000
/** An answer that comes so soon shows that the line is a good one again. */
export const QUICK_ANSWER_MS = 2000

export interface ServerResult {
  /** An HTTP status from 200 to 299, which does not mean that the server took the record. */
  ok: boolean
  /** 0 without an answer. */
  status: number
  body: ServerBody
  classification?: Classification
  retryAfterMs?: number | null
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

/** The server does not take the record as things stand there. */
export function isConflict({ status, classification }: ServerResult) {
  return status === 409 && classification?.code !== TAXONOMY_CODES.ENV_MISMATCH
}

/** Sends one record. Never fails: what went wrong is in the result, logged and announced. */
export async function postJson(
  path: string,
  body: object,
  timeoutMs: number = HTTP_TIMEOUT_MS,
  method: 'POST' | 'PATCH' = 'POST',
): Promise<ServerResult> {
  const answer = await ask(path, timeoutMs, { method, body })
  if (answer.failure) return reportNoAnswer(path, body, failureMessage(answer))
  return answer.ok ? resultOf(answer) : reportRefusal(path, body, answer)
}

/** Sends a change to a record that the server has. Otherwise as `postJson`. */
export function patchJson(path: string, body: object): Promise<ServerResult> {
  return postJson(path, body, HTTP_TIMEOUT_MS, 'PATCH')
}

/** Asks the server something. Never fails, logs nothing. */
export async function getJson(
  path: string,
  query: Query = {},
  timeoutMs: number = HTTP_TIMEOUT_MS,
): Promise<ServerResult> {
  const answer = await ask(path, timeoutMs, { query })
  const result = resultOf(answer)
  if (result.ok) return result
  const { status, body } = result
  const classification = classifyServerResult(status, body, failureMessage(answer))
  return { ...result, classification, retryAfterMs: heedRetryAfter(answer, result) }
}

/** Listens twice as long after each time-out: on a slow line every answer takes its time. */
async function ask(path: string, usualMs: number, options: RequestOptions): Promise<JsonAnswer> {
  const timeoutMs = Math.max(usualMs, engineState.listenMs)
  const askedAt = Date.now()
  const answer = await requestJson(path, { ...options, timeoutMs })
  if (answer.failure === 'timeout') {
    engineState.listenMs = Math.min(2 * timeoutMs, LONGEST_TIMEOUT_MS)
  } else if (!answer.failure) {
    if (Date.now() - askedAt <= QUICK_ANSWER_MS) engineState.listenMs = 0
    for (const waitOn of onAnswer) waitOn()
  }
  return answer
}

/** Those start the time of a person's wait anew. */
const onAnswer = new Set<() => void>()

/**
 * For a person who waits: what the work gives, or null once the server has been silent for
 * `HTTP_TIMEOUT_MS`. The work itself goes on.
 */
export async function whileServerTalks<T>(work: Promise<T>): Promise<T | null> {
  let timer: ReturnType<typeof setTimeout> | undefined
  let waitOn = () => {}
  const silence = new Promise<null>(resolve => {
    waitOn = () => {
      clearTimeout(timer)
      timer = setTimeout(() => resolve(null), HTTP_TIMEOUT_MS)
    }
  })
  waitOn()
  onAnswer.add(waitOn)
  try {
    return await Promise.race([work, silence])
  } finally {
    onAnswer.delete(waitOn)
    clearTimeout(timer)
  }
}

function resultOf(answer: JsonAnswer): ServerResult {
  const { ok, status, body, failure } = answer
  return { ok, status, body: failure ? { message: failureMessage(answer) } : (body ?? {}) }
}

/** "timeout" only when the engine's own time ran out. */
function failureMessage({ failure, failureText }: JsonAnswer) {
  return failure === 'timeout' ? failure : failureText || 'network'
}

function reportRefusal(path: string, sent: object, answer: JsonAnswer): ServerResult {
  const url = urlOf(path)
  const result = resultOf(answer)
  const { status, body } = result
  const retryAfterMs = heedRetryAfter(answer, result)

  const message = body.message || 'no message'
  const client_uuid = valueAt(sent, 'client_uuid')
  const validation = valueAt(body, 'error', 'validation_errors') ?? body.error ?? null
  logToConsole(`HTTP ${status} from ${url}`, { url, status, message, client_uuid }, body, sent)
  emitSyncEvent('http-error', { url, status, message, validation, client_uuid })

  const classification = classifyServerResult(status, body)
  logger.report(
    classification.code ?? '',
    `HTTP ${status} from ${path}: ${message}`,
    { status, url, client_uuid, validation, terminal: classification.terminal },
    status >= 500 ? 'ERROR' : 'WARN',
  )
  return { ok: false, status, body, classification, retryAfterMs }
}

function reportNoAnswer(path: string, sent: object, msg: string): ServerResult {
  const url = urlOf(path)
  const client_uuid = valueAt(sent, 'client_uuid')
  logToConsole(`network error to ${url}`, { msg }, {}, sent)
  emitSyncEvent('http-network-error', { url, msg, client_uuid })

  const classification = classifyServerResult(0, null, msg)
  const extra = { url, client_uuid, online: mayBeOnline() }
  logger.reportWindowed(classification.code ?? '', `${msg} to ${path}`, extra, 'WARN')
  return { ok: false, status: 0, body: { message: msg }, classification }
}

/** How long the server asks to be left alone, if it does. */
function heedRetryAfter({ headers }: JsonAnswer, { status, body }: ServerResult) {
  const retryAfterMs =
    parseRetryAfter(headers.get('Retry-After')) ??
    parseRetryAfter(body.retry_after ?? valueAt(body, 'error', 'retry_after'))
  if (retryAfterMs !== null && (status === 429 || status === 503)) {
    pauseSending(status, retryAfterMs)
  }
  return retryAfterMs
}

/** One answer stops all sending; a later, shorter wait does not shorten it. */
function pauseSending(status: number, retryAfterMs: number) {
  const wait_ms = Math.min(retryAfterMs, BACKOFF.RETRY_AFTER_CAP_MS)
  const runningUntil = isServerPaused() ? engineState.serverPauseUntil : 0
  engineState.serverPauseUntil = Math.max(runningUntil, serverNowMs() + wait_ms)
  emitSyncEvent('server-asked-to-wait', { status, wait_ms })
}

/** Names fields, never values: the bodies hold travellers' data and pass tokens. */
function logToConsole(text: string, summary: object, answered: object, sent: object) {
  if (globalThis.__SYNC_VERBOSE__ === false) return
  debugLine(text, summary, { answered: Object.keys(answered), sent: Object.keys(sent) })
}

function urlOf(path: string) {
  return `${globalThis.SERVER_URL ?? ''}${path}`
}

import { APP_CONFIG } from '../appConfig'
import { isRecord } from '../guards'
import { parseJson } from '../keyValueStorage'
import { errorText } from '../logger/errorText'
import { trimmedText } from '../values'

export type JsonObject = Record<string, unknown>

/** Values that are missing or empty are left out. */
export type Query = Record<string, string | number | boolean | null | undefined>

export interface RequestOptions {
  /** GET, or POST when there is a body. */
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  query?: Query
  /** Goes out as JSON. */
  body?: unknown
  headers?: Record<string, string>
  /** For the whole exchange: 8 s unless given, no limit with null. */
  timeoutMs?: number | null
  signal?: AbortSignal
  /** The request may outlive the page. */
  keepalive?: boolean
  credentials?: RequestCredentials
}

/** Why no answer came: our own time limit, the caller's signal, or anything else. */
export type RequestFailure = 'timeout' | 'aborted' | 'network'

export interface JsonAnswer {
  /** A status from 200 to 299, which a public network's sign-in page has too. */
  ok: boolean
  /** The server says that it succeeded. Only this means saved, sent or nothing found. */
  accepted: boolean
  /** 0 without an answer, or when it broke off. */
  status: number
  statusText: string
  headers: Headers
  /** Null when the answer is no JSON object. */
  body: JsonObject | null
  /** The `data` of an accepted answer. */
  data: unknown
  /** The server's `message`; empty without one. */
  message: string
  failure: RequestFailure | null
  /** The platform's own words for a `network` failure; empty otherwise. */
  failureText: string
}

/**
 * Asks the app server, and never throws: what went wrong is in the answer. `path` begins with "/"
 * and may hold a query of its own; a whole address is taken as it stands.
 */
export async function requestJson(path: string, options: RequestOptions = {}): Promise<JsonAnswer> {
  const { timeoutMs = APP_CONFIG.SYNC_TIMEOUT_MS, signal } = options
  if (signal?.aborted) return noAnswer('aborted')

  const controller = new AbortController()
  const abort = () => controller.abort()
  const timer = timeoutMs === null ? undefined : setTimeout(abort, timeoutMs)
  signal?.addEventListener('abort', abort)
  try {
    const init = { ...requestInit(options), signal: controller.signal }
    return await readAnswer(await fetch(addressOf(path, options.query), init), init.method)
  } catch (error) {
    if (signal?.aborted) return noAnswer('aborted')
    return controller.signal.aborted ? noAnswer('timeout') : noAnswer('network', errorText(error))
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}

/** For the few paths whose answers need no `success`: a 2xx JSON object that does not deny it. */
export function isUnrefused({ ok, accepted, body }: JsonAnswer): boolean {
  return accepted || (ok && body !== null && body.success !== false)
}

/** The server itself has spoken, if only to refuse: no sign-in page, nor a server too busy to tell. */
export function isServersWord({ accepted, body, status }: JsonAnswer): boolean {
  return accepted || (body !== null && status < 500 && status !== 408 && status !== 429)
}

function addressOf(path: string, query: Query = {}): string {
  const base = (globalThis.SERVER_URL ?? '').replace(/\/+$/, '')
  const address = /^https?:/i.test(path) ? path : base + path
  const pairs = Object.entries(query)
    .filter(([, value]) => (value ?? '') !== '')
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  if (pairs.length === 0) return address
  return `${address}${address.includes('?') ? '&' : '?'}${pairs.join('&')}`
}

function requestInit({ method, body, headers, keepalive, credentials }: RequestOptions) {
  const hasBody = body !== undefined
  return {
    method: method ?? (hasBody ? 'POST' : 'GET'),
    headers: {
      Accept: 'application/json',
      ...(hasBody && { 'Content-Type': 'application/json' }),
      ...headers,
    },
    body: hasBody ? JSON.stringify(body) : undefined,
    keepalive,
    credentials,
  }
}

async function readAnswer(response: Response, method: string): Promise<JsonAnswer> {
  const { ok, status, statusText, headers } = response
  const text = await response.text()
  const parsed = parseJson(text)
  const body = isRecord(parsed) ? parsed : null
  const isRightlyEmpty = status === 204 || (method === 'DELETE' && text.trim() === '')
  const accepted = ok && (body?.success === true || isRightlyEmpty)
  return {
    ok,
    accepted,
    status,
    statusText,
    headers,
    body,
    data: accepted ? body?.data : undefined,
    message: trimmedText(body?.message),
    failure: null,
    failureText: '',
  }
}

function noAnswer(failure: RequestFailure, failureText = ''): JsonAnswer {
  return {
    ok: false,
    accepted: false,
    status: 0,
    statusText: '',
    headers: new Headers(),
    body: null,
    data: undefined,
    message: '',
    failure,
    failureText,
  }
}

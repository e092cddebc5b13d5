/*
 * Turns one log call into a flat entry, joining the caller's options with the user, the device,
 * the address and the breadcrumbs as they stand at that moment. Messages, stacks and addresses are
 * cleaned here, before the entry reaches storage. The correlation id and the session id are kept
 * in the module between calls, so entries share them.
 */
import { Capacitor } from '@capacitor/core'
import { readSession } from '../access/session'
import { APP_CONFIG } from '../appConfig'
import type { Platform } from '../device'
import { knownDeviceId } from '../device'
import { isRecord } from '../guards'
import { sessionStore } from '../keyValueStorage'
import { newClientUuid } from '../recordEnvelope'
import { type Breadcrumb, currentTrail } from './breadcrumbs'
import { errorText } from './errorText'
import { loadNativeInfo, withNativeInfo } from './nativeInfo'
import { capAndRedact, capText, cleanAddress, safeSerialise } from './redaction'

export const LOG_LEVELS = ['TRACE', 'DEBUG', 'INFO', 'WARN', 'ERROR', 'FATAL'] as const
export type LogLevel = (typeof LOG_LEVELS)[number]

export interface LogOptions {
  /** A diagnostic code. */
  taxonomy?: string | null
  source?: string | null
  error?: unknown
  stack?: string | null
  lineno?: number | null
  colno?: number | null
  extra?: unknown
}

/** One entry, as it waits on the phone and as the server gets it. */
export interface ClientLogRecord {
  taxonomy: string | null
  correlation_id: string | null
  /**
   * Also the handle by which the logger finds a queued entry again to count repeats on it.
   */
  client_uuid: string
  level: LogLevel
  message: string | null
  source: string | null
  lineno: number | null
  colno: number | null
  stack: string | null
  error_name: string | null
  error_message: string | null
  user_id: number | string | null
  role_key: string | null
  poe_code: string | null
  session_id: string
  device_id: string | null
  app_version: string
  platform: Platform
  user_agent: string | null
  url: string | null
  route: string | null
  /**
   * Only an explicit false from the browser counts as offline.
   */
  online: boolean
  breadcrumbs: Breadcrumb[]
  /** JSON text, unless it had to be cut. */
  extra: string | null
  /**
   * The time at which the entry was built, however long it then waits for its upload.
   */
  occurred_at: string
}

const SESSION_KEY = 'qu_poe_client_log_session'
/**
 * A platform that is not listed here is recorded as WEB.
 */
const PLATFORMS = new Map<string, Platform>([
  ['android', 'ANDROID'],
  ['ios', 'IOS'],
])

/**
 * Null until a first request id is set. After that each entry carries the latest one, even if it
 * is about something else.
 */
let correlationId: string | null = null
let sessionId: string | null = null

/** Ties later entries to the request that the server answered last. */
export function setCorrelationId(requestId: string) {
  correlationId = requestId
}

/** Stays the same while the web view lives, reloads of the page included. */
function logSessionId() {
  // Storage is asked only while the variable is null; later calls use the id in memory.
  sessionId ??= sessionStore.get(SESSION_KEY)
  if (!sessionId) {
    sessionId = newClientUuid()
    // The variable already holds the id, so entries of this page share it whether or not the write
    // succeeds.
    sessionStore.set(SESSION_KEY, sessionId)
  }
  return sessionId
}

/**
 * An explicit taxonomy wins over one inside extra, and an explicit stack over the error's own;
 * null counts as not given in both cases.
 */
export function buildLogRecord(
  level: LogLevel,
  message: unknown,
  { taxonomy, source, error, stack, lineno, colno, extra }: LogOptions = {},
): ClientLogRecord {
  // Not awaited, because the entry must be ready when this function returns. An early entry can't
  // count on the information having loaded.
  void loadNativeInfo()
  const user = readSession()
  // Only a real Error gives a name and a stack. A thrown string such as 'no id' still fills
  // error_message, while an empty string or 0 leaves it null.
  const thrown = error instanceof Error ? error : null
  const allExtra = withNativeInfo(extra) ?? undefined
  return {
    taxonomy: capText(taxonomy ?? (isRecord(extra) ? extra.taxonomy : null), 60),
    correlation_id: correlationId,
    client_uuid: newClientUuid(),
    level,
    message: capAndRedact(message),
    source: source ? capText(cleanAddress(source), 500) : null,
    lineno: lineno ?? null,
    colno: colno ?? null,
    stack: capAndRedact(stack ?? thrown?.stack),
    error_name: capText(thrown?.name, 120),
    error_message: error ? capAndRedact(errorText(error), 1000) : null,
    user_id: user?.id ?? null,
    role_key: user?.role_key ?? null,
    poe_code: user?.poe_code ?? null,
    session_id: logSessionId(),
    device_id: knownDeviceId(),
    app_version: APP_CONFIG.VERSION,
    platform: PLATFORMS.get(Capacitor.getPlatform()) ?? 'WEB',
    user_agent: capText(navigator.userAgent, 500),
    url: capText(cleanAddress(location.href), 1000),
    route: cleanAddress(location.hash || location.pathname),
    online: navigator.onLine !== false,
    breadcrumbs: currentTrail(),
    extra: capText(safeSerialise(allExtra), 4000),
    occurred_at: new Date().toISOString(),
  }
}

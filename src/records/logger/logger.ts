import { isRecord } from '../guards'
import { parseJson } from '../keyValueStorage'
import { leaveBreadcrumb } from './breadcrumbs'
import { consoleOutput } from './consoleOutput'
import { errorText } from './errorText'
import { readLogQueue, writeLogQueue } from './logQueue'
import { buildLogRecord, type ClientLogRecord, type LogLevel, type LogOptions } from './logRecord'
import { createLogWindowStore, LOG_WINDOWS } from './logWindows'
import { nativeInfo } from './nativeInfo'
import { flushClientLogs } from './upload'

type WindowedOptions = LogOptions & { extra?: object | null }

const windows = createLogWindowStore()

/** Diagnostics must never stop the work that they report on. */
function neverThrow(log: () => void) {
  try {
    log()
  } catch (error) {
    consoleOutput.warn('[clientLogger] internal error while logging:', errorText(error))
  }
}

function enqueue(entry: ClientLogRecord) {
  writeLogQueue([...readLogQueue(), entry])
  if (entry.level === 'ERROR' || entry.level === 'FATAL') void flushClientLogs()
}

function log(level: LogLevel, message: unknown, options?: LogOptions) {
  neverThrow(() => enqueue(buildLogRecord(level, message, options)))
}

/** Logs what may repeat a lot: within a window, repeats are counted on its first entry. */
export function logWindowed(
  windowKey: string,
  windowMs: number,
  level: LogLevel,
  message: string,
  options: WindowedOptions,
) {
  neverThrow(() => {
    const admission = windows.admit(windowKey, windowMs, Date.now())
    if (admission.kind === 'repeat') {
      const isCounted = countRepeats(admission.uuid, admission.seen - 1)
      if (isCounted) windows.folded(windowKey)
      return
    }
    const { carried } = admission
    const extra = {
      ...options.extra,
      window_s: Math.round(windowMs / 1000),
      ...(carried > 0 && { repeats_previous_window: carried }),
    }
    const entry = buildLogRecord(level, message, { ...options, extra })
    windows.bind(windowKey, entry.client_uuid)
    enqueue(entry)
  })
}

/** False when the entry has left the phone, or its extra data was cut and is no JSON any more. */
function countRepeats(uuid: string | null, repeats: number): boolean {
  const queue = readLogQueue()
  const entry = queue.find(({ client_uuid }) => client_uuid === uuid)
  const extra = parseJson(entry?.extra)
  if (!entry || !isRecord(extra)) return false
  entry.extra = JSON.stringify({ ...extra, repeats })
  writeLogQueue(queue)
  return true
}

const atLevel = (level: LogLevel) => (message: string, options?: LogOptions) =>
  log(level, message, options)

/** Collects diagnostics on the phone and uploads them. Nothing here throws or makes anyone wait. */
export const logger = {
  trace: atLevel('TRACE'),
  debug: atLevel('DEBUG'),
  info: atLevel('INFO'),
  warn: atLevel('WARN'),
  error: atLevel('ERROR'),
  fatal: atLevel('FATAL'),

  /** Reports an event under its diagnostic code. */
  report(code: string, message: string, extra: unknown = null, level: LogLevel = 'ERROR') {
    log(level, message, { taxonomy: code, source: `report:${code}`, extra })
  },

  /** Like `report`, with repeats of the code folded into one entry a window. */
  reportWindowed(
    code: string,
    message: string,
    extra: object | null = null,
    level: LogLevel = 'WARN',
    windowMs: number = LOG_WINDOWS.OFFLINE_MS,
  ) {
    const source = `report:${code}`
    logWindowed(source, windowMs, level, message, { taxonomy: code, source, extra })
  },

  /** Reports how long a step of a flow took. */
  timing(flow: string, step: string, ms: number, extra: object | null = null) {
    const rounded = Math.round(ms)
    log('INFO', `timing ${flow}/${step} ${rounded}ms`, {
      taxonomy: 'FLOW_TIMING',
      source: 'timing',
      extra: { flow, step, ms: rounded, ...extra },
    })
  },

  /** Notes a step that later entries carry with them. */
  breadcrumb(category: string, message: string, data?: unknown) {
    neverThrow(() => leaveBreadcrumb(category, message, data))
  },

  flush: flushClientLogs,
  pendingCount: () => readLogQueue().length,
  nativeInfo,
}

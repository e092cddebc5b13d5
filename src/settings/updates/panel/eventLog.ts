import { shallowRef } from 'vue'

export const LOG_LEVELS = ['ok', 'error', 'info', 'warn'] as const
export type LogLevel = (typeof LOG_LEVELS)[number]

type LogSource =
  | 'panel'
  | 'composable'
  | 'circuit'
  | 'retry'
  | 'poll'
  | 'apply'
  | 'probe'
  | 'fs'
  | 'suite'
  | 'export'
  | 'reset'
  | 'copy'

export interface OtaEventLogEntry {
  /** Counts on when the log is cleared. */
  seq: number
  /** The phone's own time of day, to the millisecond. */
  ts: string
  level: LogLevel
  src: LogSource
  msg: string
}

export type LogEvent = (level: LogLevel, src: LogSource, msg: string) => void

const MOST_ENTRIES = 500

function timeOfDay(now = new Date()) {
  return `${now.toTimeString().slice(0, 8)}.${String(now.getMilliseconds()).padStart(3, '0')}`
}

/** What happened while the panel was open, in English: it goes to the release engineer. */
export function useEventLog() {
  const entries = shallowRef<readonly OtaEventLogEntry[]>([])
  let seq = 0

  const logEvent: LogEvent = (level, src, msg) => {
    seq += 1
    entries.value = [...entries.value, { seq, ts: timeOfDay(), level, src, msg }].slice(
      -MOST_ENTRIES,
    )
  }

  return { entries, logEvent, clear: () => (entries.value = []) }
}

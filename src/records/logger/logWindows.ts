import { isRecord } from '../guards'
import { deviceStorage, parseJson } from '../keyValueStorage'

/** How long repeats of one kind are folded into its first entry. */
export const LOG_WINDOWS = {
  OFFLINE_MS: 10 * 60_000,
  HTTP_5XX_MS: 60_000,
  UPDATER_MS: 10 * 60_000,
} as const

export interface LogWindow {
  start: number
  /** The entry that stands for all occurrences in the window. */
  uuid: string | null
  /** Occurrences, the first included. */
  seen: number
  /** Occurrences that no entry tells of yet. */
  unreported: number
}

type Admission =
  { kind: 'open'; carried: number } | { kind: 'repeat'; seen: number; uuid: string | null }

const WINDOWS_KEY = 'qu_poe_client_log_windows'
const MAX_WINDOWS = 200

function isLogWindow(value: unknown): value is LogWindow {
  return isRecord(value) && typeof value.start === 'number' && typeof value.seen === 'number'
}

/**
 * The open windows by key. They live in persistent storage, which other instances of the
 * application share; a phone that refuses a write is served from memory until it takes one again.
 */
export function createLogWindowStore() {
  let unsaved: Map<string, LogWindow> | null = null

  function read() {
    if (unsaved) return unsaved
    const stored = parseJson(deviceStorage.get(WINDOWS_KEY))
    const windows = new Map<string, LogWindow>()
    for (const [key, window] of Object.entries(isRecord(stored) ? stored : {})) {
      if (isLogWindow(window)) windows.set(key, window)
    }
    return windows
  }

  function write(windows: Map<string, LogWindow>) {
    const text = JSON.stringify(Object.fromEntries(windows))
    unsaved = deviceStorage.set(WINDOWS_KEY, text) ? null : windows
  }

  function change(key: string, update: Partial<LogWindow>) {
    const windows = read()
    const window = windows.get(key)
    if (window) write(windows.set(key, { ...window, ...update }))
  }

  return {
    /** Counts one more occurrence and tells whether it opens a window or repeats an entry. */
    admit(key: string, lengthMs: number, now: number): Admission {
      const windows = read()
      const window = windows.get(key)
      if (window && now >= window.start && now - window.start < lengthMs) {
        const seen = window.seen + 1
        write(windows.set(key, { ...window, seen, unreported: window.unreported + 1 }))
        return { kind: 'repeat', seen, uuid: window.uuid }
      }
      windows.set(key, { start: now, uuid: null, seen: 1, unreported: 0 })
      write(latest(windows))
      return { kind: 'open', carried: window?.unreported ?? 0 }
    },

    bind(key: string, uuid: string) {
      change(key, { uuid })
    },

    /** The repeats so far stand on the queued entry. */
    folded(key: string) {
      change(key, { unreported: 0 })
    },
  }
}

function latest(windows: Map<string, LogWindow>) {
  if (windows.size <= MAX_WINDOWS) return windows
  return new Map([...windows].sort(([, a], [, b]) => b.start - a.start).slice(0, MAX_WINDOWS))
}

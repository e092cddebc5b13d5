/*
 * Keeps the officer's scans of the day in device storage, the list under one key and the counter
 * under another. A new scan updates and saves both, while a quick repeat rewrites the list alone.
 * The keys are built from user and day at each access, so `load` has to run after either changes,
 * or the entries in memory are saved under the new key.
 */
import { computed, shallowRef } from 'vue'
import { readSession } from '@/records/access/session'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { list, number, row, texts } from '@/records/rowReader'
import { serverToday } from '@/records/time/calendar'

const HISTORY_MAX = 200
/** A pass that comes again within this time is still the same scan. */
const HISTORY_REPEAT_MS = 60_000
const DAY_OF_KEY = /^scan\.(?:history|shift)\.v1\..+\.(\d{4}-\d{2}-\d{2})$/

const readEntry = row({
  t: value => number(value) ?? 0,
  ...texts('ref', 'verdict', 'kind'),
  repeat: Boolean,
})
const readCounter = row({ n: number, first: number })

export type ScanHistoryEntry = ReturnType<typeof readEntry>
export type ShiftHistory = ReturnType<typeof createShiftHistory>

/** The count goes on when the list is full. */
interface ShiftCounter {
  n: number
  first: number
}

const userAndDay = () => `${readSession()?.id ?? 'anon'}.${serverToday()}`
const historyKey = () => `scan.history.v1.${userAndDay()}`
const shiftKey = () => `scan.shift.v1.${userAndDay()}`

const loadHistory = () => list(readEntry)(parseJson(deviceStorage.get(historyKey())))

function loadShiftCounter(): ShiftCounter {
  const { n, first } = readCounter(parseJson(deviceStorage.get(shiftKey())))
  return n === null ? { n: 0, first: 0 } : { n, first: first ?? 0 }
}

/** Nobody reads them again, and they would fill the storage that the sign-in needs. */
function removeEarlierDays() {
  const today = serverToday()
  for (const key of deviceStorage.keys()) {
    const day = DAY_OF_KEY.exec(key)?.[1]
    // ISO dates sort as text, so 2025-12-31 comes before 2026-03-02. Keys of other users go too.
    if (day && day < today) deviceStorage.remove(key)
  }
}

/** The passes that this officer has scanned today, newest first. */
export function createShiftHistory() {
  const entries = shallowRef(loadHistory())
  const counter = shallowRef(loadShiftCounter())

  // With a lost counter and 5 entries in the list, the count is still 5.
  const count = computed(() => Math.max(counter.value.n, entries.value.length))
  const startedAt = computed(() => {
    // Zero stands for no known time and would otherwise win as the minimum.
    const times = [counter.value.first, entries.value.at(-1)?.t ?? 0].filter(Boolean)
    return times.length > 0 ? Math.min(...times) : null
  })

  function load() {
    removeEarlierDays()
    entries.value = loadHistory()
    counter.value = loadShiftCounter()
  }

  function recordHistory(ref: string, verdict: string, kind: string, repeat: boolean) {
    const now = Date.now()
    const [newest, ...older] = entries.value
    if (newest?.ref === ref && now - newest.t < HISTORY_REPEAT_MS) {
      // The time moves on with each repeat, so passes at 0, 50 and 100 s stay one entry.
      entries.value = [{ ...newest, t: now, verdict, kind }, ...older]
    } else {
      // This must come before the new entry is added, or the list's length could count the scan
      // twice.
      counter.value = { n: count.value + 1, first: startedAt.value ?? now }
      deviceStorage.set(shiftKey(), JSON.stringify(counter.value))
      const entry = { t: now, ref, verdict, kind, repeat }
      entries.value = [entry, ...entries.value].slice(0, HISTORY_MAX)
    }
    deviceStorage.set(historyKey(), JSON.stringify(entries.value))
  }

  function earlierScan(ref: string) {
    return entries.value.find(
      entry => entry.ref === ref && Date.now() - entry.t > HISTORY_REPEAT_MS,
    )
  }

  return { entries, count, startedAt, load, recordHistory, earlierScan }
}

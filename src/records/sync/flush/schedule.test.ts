/*
 * Drives the sync engine with a faked clock, page visibility and connection, and compares the
 * reasons of the flushes that result. The flush handed in before each test only notes its reason,
 * so nothing is sent. A helper moves the clock and returns the reasons noted meanwhile, which
 * makes the order of the steps within a test matter.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { engineState } from '../engineState'
import { startPhone } from '../testing'
import { kick, kickRuns } from './kick'
import { startSyncEngine, syncEngineState } from './schedule'

const DEBOUNCE_MS = 350

let reasons: string[]
let visibility: DocumentVisibilityState

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
  })
  for (const level of ['log', 'debug'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
  visibility = 'visible'
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() => visibility)
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => visibility === 'hidden')
  startPhone()
  reasons = []
  // Loading `schedule` also loads the module that hands in the real `flushAll`; this call replaces
  // it.
  kickRuns(async reason => {
    reasons.push(reason)
  })
})
afterEach(() => {
  vi.useRealTimers()
})

/** The reasons of the flushes of the next milliseconds, and of the kick at their end. */
async function flushesWithin(ms: number) {
  reasons = []
  // The extra 350 ms let a kick at the very end of the span reach its flush: `flushesWithin(1500)`
  // moves the clock by 1850.
  await vi.advanceTimersByTimeAsync(ms + DEBOUNCE_MS)
  return reasons
}

function show(state: DocumentVisibilityState) {
  visibility = state
  document.dispatchEvent(new Event('visibilitychange'))
}

it('flushes after the start, regularly, and whenever it may succeed again', async () => {
  startSyncEngine()
  // Must have no effect, because `started` is already set.
  startSyncEngine()
  expect(await flushesWithin(1500)).toEqual(['boot'])
  // The poll has run since the start: it kicks at 5000 and flushes at 5350. The span ends at 7200,
  // before the next kick at 10 000.
  expect(await flushesWithin(5000)).toEqual(['heartbeat-visible'])

  show('hidden')
  // Hiding the page restarts the poll, so its 15 seconds count from here. 14 350 ms bring nothing;
  // 15 700 ms, after the next line, bring one flush.
  expect(await flushesWithin(14_000)).toEqual([])
  expect(await flushesWithin(1000)).toEqual(['heartbeat-hidden'])
  show('visible')
  expect(await flushesWithin(0)).toEqual(['visibility'])

  const connection = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  kick('offline')
  expect(await flushesWithin(10_000)).toEqual([])
  connection.mockReturnValue(true)
  // Hidden, the poll is 15 seconds away and adds no reason between the kicks at 250, 2500 and 8000
  // ms after `online`. These lie further apart than the debounce, so each makes its own flush.
  show('hidden')
  window.dispatchEvent(new Event('online'))
  expect(await flushesWithin(250)).toEqual(['online'])
  expect(await flushesWithin(8000)).toEqual(['online', 'online'])
})

it('makes one flush of a burst, and survives one that fails', async () => {
  kickRuns(async reason => {
    reasons.push(reason)
    throw new Error('The database is gone')
  })
  kick('first')
  kick('second')
  expect(await flushesWithin(0)).toEqual(['first'])
  // The timer is forgotten before the flush runs, so the failure of the first does not block this
  // kick.
  kick('third')
  expect(await flushesWithin(0)).toEqual(['third'])
})

it('tells how it stands', async () => {
  engineState.serverPauseUntil = Date.now() + 60_000
  const until = new Date(engineState.serverPauseUntil).toISOString()
  expect(syncEngineState()).toMatchObject({ flushing: false, inFlight: 0, serverPauseUntil: until })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(syncEngineState().serverPauseUntil).toBe(null)
  // With the clock five hours back, the noted end lies far ahead again, and still no pause may be
  // reported.
  vi.setSystemTime(Date.now() - 5 * 3_600_000)
  expect(syncEngineState().serverPauseUntil).toBe(null)
})

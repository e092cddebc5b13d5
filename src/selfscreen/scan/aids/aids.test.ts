/*
 * Exercises the shift history, the booth reading and the read-aloud switch through their factory
 * functions, without mounting a component. Several tests create a second instance to see what the
 * first one left in localStorage. Storage, user and clock are set anew before each test, because
 * the history keys depend on the officer and the day.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { actAs } from '@/shell/testing'
import { castrelToast } from '@/shell/widgets/toasts'
import { createBooth } from './boothTemperature'
import { createReadAloud } from './readAloud'
import { createShiftHistory } from './shiftHistory'

vi.mock('@/shell/widgets/toasts')

/** On the server's calendar this is the 2nd already. */
const NIGHT = Date.parse('2026-03-01T22:30:00Z')

beforeEach(() => {
  localStorage.clear()
  actAs('screener')
  vi.useFakeTimers({ now: NIGHT })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// At 59 s the first entry is too young to count as earlier, and the second pass replaces it. 61 s
// later that replacement is old enough. The start stays at NIGHT because the counter keeps it,
// although the entry's own time has moved.
test('a pass that comes again within a minute is one scan, and later a repeat', () => {
  const history = createShiftHistory()
  history.recordHistory('A', 'Failed', 'bad', false)
  vi.advanceTimersByTime(59_000)
  expect(history.earlierScan('A')).toBeUndefined()
  history.recordHistory('A', 'Recorded', 'cleared', false)
  vi.advanceTimersByTime(61_000)
  expect(history.earlierScan('A')?.verdict).toBe('Recorded')
  expect([history.count.value, history.startedAt.value]).toEqual([1, NIGHT])
})

test('each officer has a count of their own, which goes on when the list is full', () => {
  const history = createShiftHistory()
  for (let n = 1; n <= 250; n += 1) history.recordHistory(`P${n}`, 'Recorded', 'cleared', false)
  const { count, entries } = createShiftHistory()
  expect([count.value, entries.value.length, entries.value[0]?.ref]).toEqual([250, 200, 'P250'])
  actAs('primary')
  expect(createShiftHistory().count.value).toBe(0)
})

// The setting has no date in its key, so it stays. `today` is written in sorted order to match the
// sorted keys.
test('earlier days are removed, and a damaged history is an empty one', () => {
  const today = ['scan.history.v1.1.2026-03-02', 'scan.shift.v1.2.2026-03-02', 'scan.tts.v1']
  const earlier = ['scan.history.v1.2.2026-03-01', 'scan.shift.v1.anon.2025-12-31']
  for (const key of [...today, ...earlier]) localStorage.setItem(key, '{')
  const history = createShiftHistory()
  history.load()
  expect(Object.keys(localStorage).sort()).toEqual(today)
  expect(history.entries.value).toEqual([])
})

// 120 °F is about 48.9 °C, above the limit of 45. Parsing stops at the space after "36,8".
test.each([
  ['98.6', 'F', '98.6 °F'],
  ['36,8 or so', 'C', '36.8 °C'],
  ['120', 'F', /^Outside/],
  ['29.9', 'C', /^Outside/],
  ['warm', 'C', /^Enter a number/],
] as const)('the booth reading %s °%s', (typed, unit, outcome) => {
  const booth = createBooth()
  booth.typed.value = typed
  booth.unit.value = unit
  booth.applyBoothTemperature()
  expect(booth.text.value || vi.mocked(castrelToast).mock.lastCall?.[0]).toMatch(outcome)
})

test('results are read aloud only once that is switched on', () => {
  const spoken: string[] = []
  // `new String(text)` gives an object, which the template literal below turns back into plain
  // text.
  vi.stubGlobal('SpeechSynthesisUtterance', String)
  vi.stubGlobal('speechSynthesis', { cancel() {}, speak: (text: object) => spoken.push(`${text}`) })
  createReadAloud().speakResult('First')
  createReadAloud().toggleReadAloud()
  createReadAloud().speakResult('Second')
  expect(spoken).toEqual(['Reading results aloud', 'Second'])
})

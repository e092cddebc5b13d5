/*
 * Checks how the offset between server and phone is learned from server dates, bounded by the
 * request's travel time, and kept in local storage. Each test starts with empty storage and a
 * clock fixed at `NOW`, then imports the module afresh, so only what was stored outlives a
 * restart.
 */
import { beforeEach, expect, test, vi } from 'vitest'

const NOW = Date.parse('2024-03-01T08:00:00Z')

/** A fresh run of the application on the same phone. */
async function restart() {
  // The offset is cached in a module variable; without the reset, the import would return the same
  // module and storage would not be read again.
  vi.resetModules()
  return import('./clock')
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: NOW })
})

test('the server date corrects the clock, also after a restart', async () => {
  const clock = await restart()
  expect(clock.serverNowIso()).toBe('2024-03-01T08:00:00.000Z')
  expect(clock.updateServerSkew('Fri, 01 Mar 2024 07:59:57 GMT')).toBe(-3000)
  expect(clock.serverNowIso()).toBe('2024-03-01T07:59:57.000Z')
  expect((await restart()).getServerSkewMs()).toBe(-3000)
})

test('a small difference counts as none, and what is no plausible date changes nothing', async () => {
  const clock = await restart()
  clock.updateServerSkew('2024-03-01 08:01:00')
  expect(clock.updateServerSkew('soon')).toBe(60_000)
  // Eleven years ahead exceeds the limit of ten, so the known minute stays.
  expect(clock.updateServerSkew('2035-03-01 08:00:00')).toBe(60_000)
  expect(localStorage.getItem('qv_server_skew_ms')).toBe('60000')
  expect(clock.updateServerSkew('2024-03-01 08:00:01.2')).toBe(0)
  expect(localStorage.getItem('qv_server_skew_ms')).toBe('0')
})

test('an answer that was long on its way leaves a known difference alone, unless it rules it out', async () => {
  const clock = await restart()
  const answerAfter = (seconds: number, date: string) =>
    clock.updateServerSkew(`2024-03-01 ${date}`, NOW, NOW - seconds * 1000)
  expect(answerAfter(0, '08:01:00')).toBe(60_000)
  // Asked 25 s ago, the date allows 50,000 to 75,000 ms, and 60,000 lies within.
  expect(answerAfter(25, '08:00:50')).toBe(60_000)
  // Here the range is -10,000 to 15,000 ms, so 60,000 is cut to its upper end.
  expect(answerAfter(25, '07:59:50')).toBe(15_000)
  expect(answerAfter(25, '08:00:40')).toBe(40_000)
})

// A stored "0" is a learned offset and beats the older key.
test.each([
  [null, '5000', 5000],
  ['much', '5000', 5000],
  ['0', '5000', 0],
  ['9e99', null, 0],
])('stored %s, formerly %s: the difference is %i ms', async (current, legacy, skew) => {
  if (current !== null) localStorage.setItem('qv_server_skew_ms', current)
  if (legacy !== null) localStorage.setItem('qu_server_skew_ms', legacy)
  expect((await restart()).getServerSkewMs()).toBe(skew)
})

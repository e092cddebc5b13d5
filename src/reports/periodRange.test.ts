// @vitest-environment node
import { expect, test } from 'vitest'
import { type CustomPeriod, periodRange } from './periodRange'

/** Still 6 March in UTC, and already the 7th on the server's calendar. */
const now = Date.parse('2026-03-06T23:30:00Z')

// Both ends count, so seven days up to the 7th begin on the 1st. The key "constructor" would be
// found on a plain object; in the Map it is unknown and means 30 days.
test.each([
  ['today', '2026-03-07', '2026-03-07'],
  ['7d', '2026-03-01', '2026-03-07'],
  ['30d', '2026-02-06', '2026-03-07'],
  ['constructor', '2026-02-06', '2026-03-07'],
  ['all', '2000-01-01', '2026-03-07'],
  ['this_month', '2026-03-01', '2026-03-07'],
  ['last_month', '2026-02-01', '2026-02-28'],
  ['this_year', '2026-01-01', '2026-03-07'],
])('%s runs from %s to %s', (key, from, to) => {
  expect(periodRange(key, { now })).toEqual({ from, to })
})

// Month -1 of 2026 is carried over by Date.UTC into December 2025.
test('in January the last month lies in the year before', () => {
  const range = periodRange('last_month', { now: Date.parse('2026-01-15T10:00:00Z') })
  expect(range).toEqual({ from: '2025-12-01', to: '2025-12-31' })
})

// Month 0 is January and must not pass for a missing month. Reversed ends are swapped, and
// half-typed dates fall back to all time up to today.
test.each<[CustomPeriod, string, string]>([
  [{ month: 0 }, '2026-01-01', '2026-01-31'],
  [{ month: 1, year: 2024 }, '2024-02-01', '2024-02-29'],
  [{ year: 2024, from: '2026-03-01' }, '2024-01-01', '2024-12-31'],
  [{ date: '2026-02-10', month: 11 }, '2026-02-10', '2026-02-10'],
  [{ from: '2026-03-10', to: '2026-03-01' }, '2026-03-01', '2026-03-10'],
  [{ date: '2026-0', from: '20260-03-01' }, '2000-01-01', '2026-03-07'],
])('the custom period %o runs from %s to %s', (custom, from, to) => {
  expect(periodRange('custom', { now, custom })).toEqual({ from, to })
})

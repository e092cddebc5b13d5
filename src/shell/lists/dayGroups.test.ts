/*
 * Checks how a day is written, with and without weekday and year, while the clock is held at noon
 * on 5 March 2026.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { dayLabel } from './dayGroups'

afterEach(() => void vi.useRealTimers())

test.each([
  [{}, 2026, /^3 Mar$/],
  [{}, 2025, /^3 Mar 2025$/],
  [{ weekday: true, year: true }, 2026, /^Tuesday,? 03 Mar 2026$/],
  [{ weekday: true, year: false }, 2025, /^Monday,? 03 Mar$/],
])('a day in the form %j of %i reads %s', (form, year, label) => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 12) })
  expect(dayLabel(new Date(year, 2, 3), form)).toMatch(label)
})

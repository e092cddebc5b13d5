// @vitest-environment node
import { expect, test } from 'vitest'
import * as calendar from './calendar'

// Device times are read as UTC and the server is two hours ahead, so 22:00 opens its next day.
// 1e18 is more milliseconds than a `Date` can hold and counts as unreadable.
test.each([
  ['2026-03-06 21:59:59', 'device', '2026-03-06', 23],
  ['2026-03-06 22:00:00', 'device', '2026-03-07', 0],
  ['2026-03-06 23:30:00', 'server', '2026-03-06', 23],
  [Date.UTC(2025, 11, 31, 22), 'device', '2026-01-01', 0],
  ['soon', 'device', '', null],
  [1e18, 'device', '', null],
] as const)('%s of the %s lies on the server day "%s" at hour %s', (time, mode, day, hour) => {
  expect(calendar.serverDateKey(time, mode)).toBe(day)
  expect(calendar.serverHour(time, mode)).toBe(hour)
})

test('days are counted over the ends of months and years', () => {
  expect(calendar.addDays('2024-03-01', -1)).toBe('2024-02-29')
  // February 2026 has 28 days, so day 31 rolls over to 3 March.
  expect(calendar.addDays('2026-02-31', 0)).toBe('2026-03-03')
  // The key parses to NaN, and `toISOString` throws on an invalid date.
  expect(() => calendar.addDays('today', 1)).toThrow()
  expect(calendar.daysInclusive('2025-12-31', '2026-01-01')).toBe(2)
  expect(calendar.serverDayStartMs('2026-03-07')).toBe(Date.parse('2026-03-06T22:00:00Z'))
  expect(calendar.serverDayEndMs('2026-03-07')).toBe(Date.parse('2026-03-07T21:59:59.999Z'))
})

test('a date key is a real day and nothing more', () => {
  // A key must equal its own normalised form, so the leading space fails.
  const values = ['2026-03-07', '2026-02-31', ' 2026-03-07', '2026-03-07 10:00', '', null]
  expect(values.filter(calendar.isDateKey)).toEqual(['2026-03-07'])
})

// @vitest-environment node
import { beforeEach, expect, test, vi } from 'vitest'
import * as timeText from './timeText'

const NOW = Date.parse('2026-03-07T21:30:00Z')

// 00:30 on the next day where the phone is, 23:30 on the server's clock.
beforeEach(() => {
  // Nairobi is three hours ahead of UTC and the server two, so a mix-up of phone, server and UTC
  // shows in the results.
  vi.stubEnv('TZ', 'Africa/Nairobi')
  vi.useFakeTimers({ now: NOW })
})

test('a time is written by the calendar and the clock of the phone', () => {
  const { formatDateTime, formatDayMonthTime, formatDate, formatDayMonth, formatTime } = timeText
  expect(formatDateTime('2026-03-07 21:30:00')).toBe('08 Mar 2026, 00:30')
  // 21:30 on the server is 19:30 UTC, which the phone shows as 22:30.
  expect(formatDayMonthTime('2026-03-07 21:30:00', 'server')).toBe('07 Mar, 22:30')
  expect(formatTime('2026-03-07 09:05', 'wall')).toBe('09:05')
  expect(formatDate('2026-09-07')).toBe('07 Sept 2026')
  expect(formatDayMonth('soon')).toBe('')
  expect(timeText.localDateKey('2026-03-07 21:30:00')).toBe('2026-03-08')
  expect(timeText.localDateKey(null)).toBe('')
  // 21:00 UTC is midnight in Nairobi, the first minute of the phone's today; 20:59 still belongs
  // to yesterday.
  expect(timeText.isToday('2026-03-07 21:00')).toBe(true)
  expect(timeText.isToday('2026-03-07 20:59')).toBe(false)
  expect(timeText.isToday('')).toBe(false)
})

// Minutes, hours and days are all rounded down: 59 seconds are 0 minutes, and 1439 minutes are 23
// hours. A time to come has negative minutes and reads "Just now".
test.each([
  ['2026-03-07 21:40:00', -10, 'Just now'],
  ['2026-03-07 21:29:01', 0, 'Just now'],
  ['2026-03-07 20:31:00', 59, '59m ago'],
  ['2026-03-06 21:31:00', 1439, '23h ago'],
  ['2026-03-05 21:30:00', 2880, '2d ago'],
  ['soon', null, ''],
])('%s was %s minutes ago: "%s"', (value, minutes, text) => {
  expect(timeText.minutesSince(value)).toBe(minutes)
  expect(timeText.timeAgo(value)).toBe(text)
})

test('a span has whole minutes, each end read by its own clock', () => {
  const { minutesBetween } = timeText
  // 10:00 on the server is 08:00 UTC, so 30 minutes and 59 seconds pass, cut to 30.
  expect(minutesBetween('2026-03-07 10:00', 'server', '2026-03-07 08:30:59', 'device')).toBe(30)
  // Without a mode of its own the end takes that of the start. Half a minute backwards rounds down
  // to -1, not to 0.
  expect(minutesBetween('2026-03-07 10:00:30', 'server', '2026-03-07 10:00:00')).toBe(-1)
  expect(minutesBetween('2026-03-07 10:00', 'server', '')).toBe(null)
})

test('records are limited to a range and the newest come first', () => {
  const within = (value: string, from?: number, to?: number) =>
    timeText.isWithinRange(value, 'device', from, to)
  // Both limits equal the time itself, which shows that each end is included.
  expect(within('2026-03-07 21:30', NOW, NOW)).toBe(true)
  expect(within('2026-03-07 21:30', NOW + 1)).toBe(false)
  expect(within('2026-03-07 21:30', undefined, NOW - 1)).toBe(false)
  expect(within('soon')).toBe(false)
  // 11:30+01:00 is 10:30 UTC, half an hour after the 10:00 read as UTC. The missing time counts as
  // 0 and so sorts last.
  const rows = [{ at: null }, { at: '2026-03-01 10:00' }, { at: '2026-03-01T11:30+01:00' }]
  expect(rows.toSorted(timeText.compareByTimeDesc('at')).map(row => row.at)).toEqual([
    '2026-03-01T11:30+01:00',
    '2026-03-01 10:00',
    null,
  ])
})

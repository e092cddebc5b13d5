/*
 * Checks the wording of waits and ages at the points where one unit gives way to the next.
 * `waitText` and `eventAge` get plain minutes, the other two get pairs of epoch milliseconds.
 */
import { expect, test } from 'vitest'
import { eventAge, feedAge, updatedLine, waitText } from './timeWords'

const MINUTE = 60_000
const eightOClock = new Date(2026, 2, 1, 8, 5).getTime()

test('tells how long the oldest record waits', () => {
  const texts = [0, 59, 60, 61, 1439, 1500].map(waitText)
  expect(texts).toEqual([
    'under a minute',
    '59 min',
    '1 h 0 min',
    '1 h 1 min',
    '23 h 59 min',
    '1 d 1 h',
  ])
})

test('tells when the page was brought up to date', () => {
  const after = (minutes: number) => eightOClock + minutes * MINUTE
  expect(updatedLine(0, eightOClock, true)).toBe('Loading…')
  expect(updatedLine(0, eightOClock, false)).toBe('Offline — showing what this device last saw')
  // 0.9 minutes are cut down to 0, and a 0 leaves out the "min ago" part.
  expect(updatedLine(eightOClock, after(0.9), true)).toBe('Updated 08:05')
  expect(updatedLine(eightOClock, after(1), true)).toBe('Updated 08:05 · 1 min ago')
  expect(updatedLine(eightOClock, after(75), false)).toBe('Updated 08:05 · 75 min ago · offline')
})

test('tells the age of the activity list and of each event', () => {
  // A time before the loading counts as 0 minutes, and hours are cut, not rounded: 150 minutes are
  // 2.5 hours and read 2h.
  const ages = [-1, 0.5, 59, 60, 150].map(age => feedAge(eightOClock, eightOClock + age * MINUTE))
  expect(ages).toEqual([
    'Updated just now',
    'Updated just now',
    'Updated 59m ago',
    'Updated 1h ago',
    'Updated 2h ago',
  ])
  expect(feedAge(0, eightOClock)).toBe('')
  expect([null, 0, 59, 60, 1439, 1440].map(eventAge)).toEqual(['', 'now', '59m', '1h', '23h', '1d'])
})

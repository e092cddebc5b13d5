// @vitest-environment node
import { expect, test } from 'vitest'
import { percentChange, percentOf } from '@/records/numbers'
import { addDays, serverToday } from '@/records/time/calendar'
import { bucketBars, buildHourChart, describeTrend } from './chartBars'

const times = (count: number, value: number) => Array.from({ length: count }, () => value)

// Halves go up towards positive infinity: 57.5 gives 58 and 12.5 gives 13, but -12.5 gives -12.
// toEqual tells 0 from -0, so the change of -0.1% must come out as plain 0.
test('shares round a half upward and never to minus nought', () => {
  expect([percentOf(23, 40), percentOf(1, 8), percentOf(1, 0)]).toEqual([58, 13, 0])
  expect([percentChange(7, 8), percentChange(999, 1000), percentChange(5, 0)]).toEqual([
    -12,
    0,
    null,
  ])
})

test('bars are grouped from the newest item, which is highlighted even when empty', () => {
  const bars = bucketBars(
    [...times(28, 2), ...times(3, 0)].map((value, n) => ({ label: `${n}`, value })),
  )
  // At most 14 bars for 31 items means ceil(31 / 14) = 3 items each, leaving one item for the
  // oldest bar.
  expect(bars).toHaveLength(11)
  // A full bar sums to 6, so this lone 2 is 33% of the highest.
  expect(bars[0]).toEqual({ from: '0', to: '0', value: 2, pct: 33, hi: false })
  expect(bars[10]).toEqual({ from: '28', to: '30', value: 0, pct: 0, hi: true })
})

// Equal days name the earliest as busiest. From 14 days on only the last two weeks count, so the
// leading 99 is ignored: 42 against 35 is up 20%.
test.each([
  [[], 'No screenings in this period.'],
  [[0], 'No screenings in the 1 day shown.'],
  [[3, 1200, 1200], '2,403 screened over 3 days. Busiest day 2 Sep 2026 with 1,200.'],
  [[...times(7, 0), ...times(7, 2)], '14 screened, none in the 7 days before. 7 with symptoms.'],
  [times(14, 2), 'Last 7 days: 14 screened, the same as the 7 days before.'],
  [[99, ...times(7, 5), ...times(7, 6)], '42 screened, up 20% on the 7 days before.'],
  [[...times(7, 8), ...times(7, 7)], '49 screened, down 12% on the 7 days before.'],
])('the trend %j reads "%s"', (totals, caption) => {
  const days = totals.map((total, n) => ({ date: addDays('2026-09-01', n), total, symptomatic: 1 }))
  expect(describeTrend(days)).toContain(caption)
})

// Six whole days are compared, 180 against 240 in the second case. If the earlier six are empty
// but the later are not, full weeks decide: 64 against 40 is up 60%.
test.each([
  [[...times(13, 40), 4], '244 screened, the same as the 7 days before.'],
  [[...times(7, 40), ...times(6, 30), 4], '184 screened, down 25% on the 7 days before.'],
  [[...times(13, 0), 4], '4 screened, none in the 7 days before.'],
  [[...times(6, 0), 40, ...times(6, 0), 4], '4 screened, the same as the 7 days before.'],
  [[...times(6, 0), 40, ...times(6, 10), 4], '64 screened, up 60% on the 7 days before.'],
])('while the last of the days %j goes on, "%s"', (totals, caption) => {
  // Makes the last day today, which triggers the partial-day rule.
  const first = addDays(serverToday(), 1 - totals.length)
  const days = totals.map((total, n) => ({ date: addDays(first, n), total, symptomatic: 1 }))
  expect(describeTrend(days)).toContain(caption)
})

// On a tie the earlier block wins. Hours 22 and 23 together beat the single peak of 40 at hour 3,
// and the end label wraps to 00:00.
test.each([
  [{}, 'No screenings to place by hour.'],
  [{ 6: 4, 14: 4 }, 'Busiest 06:00–08:00, with 4 of 8 screenings (50%).'],
  [{ 1: 35, 3: 40, 22: 20, 23: 25 }, 'Busiest 22:00–00:00, with 45 of 120 screenings (38%).'],
])('the hours %j read "%s"', (counts, caption) => {
  // Hours not listed stay holes in the array and count as 0.
  expect(buildHourChart(Object.assign([], counts)).caption).toBe(caption)
})

// @vitest-environment node
import { expect, test } from 'vitest'
import { areaPath, polyline, sparkPoints } from '@/shell/widgets/figures/sparkLine'
import { symptomaticRing, TREND_BOX, WEEK_BOX } from './charts'

test('draws a line from left to right with the highest value at the top', () => {
  // The inset of 4 leaves 32 of the 40 units of height, so 5 out of 10 lies 16 above the base at
  // 36, which is 20.
  expect(polyline(sparkPoints([0, 5, 10], TREND_BOX))).toBe('4.0,36.0 150.0,20.0 296.0,4.0')
  // With no value above 0 the line stays on the base, 28 less the inset of 3.
  expect(polyline(sparkPoints([0, 0], WEEK_BOX))).toBe('3.0,25.0 97.0,25.0')
  expect(polyline(sparkPoints([7], WEEK_BOX))).toBe('3.0,3.0')
  expect(areaPath(sparkPoints([0, 2], WEEK_BOX), WEEK_BOX)).toBe(
    'M3.0 28L3.0 25.0L97.0 3.0L97.0 28Z',
  )
  expect(areaPath([], WEEK_BOX)).toBe('')
})

// 9 of 200 is 4.5 percent and rounds to 5, just enough for blue. A share above 100 is not capped.
test.each([
  { screened: 0, symptomatic: 3, percent: 0, colour: '#34D399' },
  { screened: 200, symptomatic: 9, percent: 5, colour: '#60A5FA' },
  { screened: 100, symptomatic: 15, percent: 15, colour: '#F59E0B' },
  { screened: 100, symptomatic: 30, percent: 30, colour: '#EF4444' },
  { screened: 2, symptomatic: 5, percent: 250, colour: '#EF4444' },
])('rings $symptomatic of $screened travellers', ({ screened, symptomatic, ...expected }) => {
  expect(symptomaticRing(screened, symptomatic)).toEqual(expected)
})

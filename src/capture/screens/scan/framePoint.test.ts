// @vitest-environment node
import { expect, it } from 'vitest'
import { framePoint } from './framePoint'

// Filling the view, the upright frame is 800 high: 0.5 - 200 / 800 = 0.25. The wide one is 200
// high, and -0.5 is clamped to 0.
it.each([
  ['a native preview', null, { x: 0.25, y: 0 }],
  ['an upright frame, whose ends are cut', { width: 1000, height: 2000 }, { x: 0.25, y: 0.25 }],
  ['a wide frame, above which is nothing', { width: 2000, height: 1000 }, { x: 0.25, y: 0 }],
])('finds a tap at the top of the view in %s', (_, frame, expected) => {
  expect(framePoint({ x: 100, y: 0 }, { width: 400, height: 400 }, frame)).toEqual(expected)
})

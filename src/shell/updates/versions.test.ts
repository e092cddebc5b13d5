// @vitest-environment node
import { expect, it } from 'vitest'
import { compareVersions } from './versions'

// '2' beats '1.9.9' at the first part; 'builtin' holds no number and so counts as 0.
it.each([
  ['1.0.9', '1.0.15', -1],
  ['1.0', '1.0.0', 0],
  ['2', '1.9.9', 1],
  ['1.0.0.1', '1', 1],
  ['builtin', '1.0.0', -1],
])('ranks %s against %s as %i', (a, b, rank) => {
  expect(compareVersions(a, b)).toBe(rank)
})

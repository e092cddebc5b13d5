/*
 * Checks that the band follows the exact rate: 9.6 is shown as 10 but stays normal, and a missing
 * rate counts as 0.
 */
import { expect, test } from 'vitest'
import { explainSymptomaticRate } from './kpiThresholds'

test.each([
  [9.6, 'Of every 100 travellers, about 10 had symptoms — within normal range.'],
  [10, /about 10 had symptoms — slightly above normal/],
  [20, /about 20 had symptoms — investigate/],
  [undefined, /about 0 had symptoms — within/],
])('a rate of %s is explained by its band, not by the rounded number', (rate, sentence) => {
  expect(explainSymptomaticRate(rate)).toMatch(sentence)
})

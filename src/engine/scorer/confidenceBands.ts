import type { ConfidenceBand } from '../data/engineSettings'
import type { ConfidenceBandName } from './types'

/** The first band that the score reaches; the bands stand highest first. */
export function bandForScore(
  bands: readonly Pick<ConfidenceBand, 'band' | 'min_score'>[],
  score: number,
): ConfidenceBandName {
  return (bands.find(({ min_score }) => score >= min_score) ?? bands.at(-1))?.band ?? 'minimal'
}

import { tierRank } from '../data/priorityTiers'
import type { ScoredDiagnosis } from './types'

const PROBABILITY_LIKE_CAP = 57

/** The highest score first, then the graver tier. Sorts are stable: equal rows keep their order. */
export function compareByScoreAndTier(a: ScoredDiagnosis, b: ScoredDiagnosis): number {
  return b.final_score - a.final_score || tierRank(a.priority_tier) - tierRank(b.priority_tier)
}

/** As `compareByScoreAndTier`, then the row with more matched hallmarks. */
export function compareDiagnoses(a: ScoredDiagnosis, b: ScoredDiagnosis): number {
  return compareByScoreAndTier(a, b) || b.matched_hallmarks.length - a.matched_hallmarks.length
}

export function totalScore(rows: readonly ScoredDiagnosis[]): number {
  return rows.reduce((total, row) => total + row.final_score, 0)
}

/** Gives each row its share in `total`, capped and with one decimal. */
export function assignProbabilityLikePercent(
  rows: readonly ScoredDiagnosis[],
  total = totalScore(rows),
) {
  for (const row of rows) {
    const share = total > 0 && row.final_score > 0 ? (100 * row.final_score) / total : 0
    row.probability_like_percent = Math.round(Math.min(share, PROBABILITY_LIKE_CAP) * 10) / 10
  }
}

import type { ScoreBreakdown } from '../scorer/types'

/** The breakdown of a score to which nothing has contributed yet. */
export const NO_POINTS: Readonly<ScoreBreakdown> = {
  gate_score: 0,
  symptom_score: 0,
  exposure_score: 0,
  syndrome_bonus: 0,
  outbreak_bonus: 0,
  vaccination_modifier: 0,
  onset_modifier: 0,
  absent_hallmark_penalty: 0,
  contradiction_penalty: 0,
  override_boost: 0,
}

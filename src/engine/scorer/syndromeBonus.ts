/*
 * Wraps a scorer so that its top rows also reflect the syndrome, which is derived from the
 * findings alone and not from the scores. Rows are changed in place, so a row that also stands in
 * `all_reportable` shows the new score there, while the order of that list stays.
 */
import { ENGINE_TO_WHO_SYNDROME } from '../data/whoSyndromes'
import type { ScoreDiseases } from './operations'
import { compareByScoreAndTier } from './ranking'
import type { ScoringCatalogue } from './types'
import { deriveWHOSyndrome } from './whoSyndrome'

const DEFAULT_SYNDROME_BONUS = 8
const MAX_SCORE = 100

/**
 * Raises the top diseases that belong to the traveller's WHO syndrome, except those that the VHF
 * bleeding gate holds down. Bands and percentages are left for the layer around this one.
 */
export function applySyndromeBonus(
  catalogue: ScoringCatalogue,
  scoreDiseases: ScoreDiseases,
): ScoreDiseases {
  return (present, absent, exposures, options) => {
    const classification = deriveWHOSyndrome(present, options?.clinical_context)
    const { syndrome } = classification
    const result = scoreDiseases(present, absent, exposures, options)
    // A setting of 0 also falls back to 8.
    const bonus = catalogue.engine.formula.syndrome_bonus_match || DEFAULT_SYNDROME_BONUS

    for (const row of result.top_diagnoses) {
      if (row.score_breakdown.vhf_bleeding_gate !== undefined) continue
      const record = catalogue.diseases.find(({ id }) => id === row.disease_id)
      const whoSyndromes = record?.syndromes.map(id => ENGINE_TO_WHO_SYNDROME[id])
      const matched = whoSyndromes?.find(code => code === syndrome)
      if (!matched) continue
      row.score_breakdown.syndrome_bonus = bonus
      // A row at 96 ends at 100, though its breakdown still records the full 8.
      row.final_score = Math.min(MAX_SCORE, row.final_score + bonus)
      row.syndrome_matched = matched
    }
    // Has to follow the loop: 45 raised to 53 overtakes an unmatched 50.
    result.top_diagnoses.sort(compareByScoreAndTier)

    return {
      ...result,
      derived_syndrome: syndrome,
      syndrome_confidence: classification.confidence,
      syndrome_reasoning: classification.reasoning,
    }
  }
}

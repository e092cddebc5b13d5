import { isFeverSign } from './fever'
import { compareDiagnoses } from './ranking'
import type { DiseaseScoreResult, ScoredDiagnosis } from './types'

const MALARIA = 'malaria_uncomplicated'

/** A fever after a stay where malaria is endemic is malaria until a test says otherwise. */
export function mustTestForMalaria(
  present: readonly string[],
  outbreakContext: readonly string[],
): boolean {
  return present.some(isFeverSign) && outbreakContext.includes(MALARIA)
}

/** Whether malaria is left in the ranking. Its severe form needs a sign of danger and does not do. */
export function ranksMalaria(rows: readonly ScoredDiagnosis[]): boolean {
  return rows.some(row => row.disease_id === MALARIA && row.final_score > 0)
}

export function isMalaria({ disease_id }: ScoredDiagnosis): boolean {
  return disease_id === MALARIA || disease_id === 'malaria_severe'
}

/**
 * Lets malaria compete for the top rows with its final score: where much else is endemic, graver
 * diseases take all of them before calibration lowers those again.
 */
export function withMalariaInTopRows(result: DiseaseScoreResult): DiseaseScoreResult {
  const { top_diagnoses, all_reportable } = result
  const malaria = all_reportable.find(row => row.disease_id === MALARIA)
  if (!malaria || top_diagnoses.includes(malaria)) return result
  return { ...result, top_diagnoses: [...top_diagnoses, malaria].sort(compareDiagnoses) }
}

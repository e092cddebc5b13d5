import { dedupeBy } from '@/records/lists'
import { IDSR_AHF_DISEASES } from '../rules/ihrEscalationRules'
import { assignProbabilityLikePercent } from '../scorer/ranking'
import type { ScoredDiagnosis } from '../scorer/types'

const SHOWN_DIAGNOSES = 3

/**
 * The diseases that the officer sees: the ranked ones, then reserves for the places still free. What
 * a red flag points to, or the officer declared, comes in however many others score more. Scores are
 * made to fall from row to row, so that the order is never in doubt.
 */
export function chooseShownDiagnoses(
  ranked: readonly ScoredDiagnosis[],
  reserves: readonly ScoredDiagnosis[],
  redFlagDiseases: ReadonlySet<string>,
): ScoredDiagnosis[] {
  const candidates = dedupeBy([...ranked, ...reserves], placeOf)
  const isCertain = ({ disease_id, _officer_forced }: ScoredDiagnosis) =>
    _officer_forced || redFlagDiseases.has(disease_id)
  const chosen = [
    ...candidates.filter(isCertain),
    ...candidates.filter(row => !isCertain(row)),
  ].slice(0, SHOWN_DIAGNOSES)
  const shown = candidates.filter(row => chosen.includes(row))

  let ceiling = Infinity
  for (const row of shown) {
    row.final_score = Math.max(0, Math.min(row.final_score, ceiling))
    ceiling = row.final_score - 1
  }
  assignProbabilityLikePercent(shown)
  return shown
}

/** The acute haemorrhagic fevers call for the same care, so they share one place. */
function placeOf({ disease_id }: ScoredDiagnosis): string {
  return IDSR_AHF_DISEASES.includes(disease_id) ? 'acute haemorrhagic fever' : disease_id
}

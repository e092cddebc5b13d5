import { dedupeBy } from '@/records/lists'
import { CALIBRATION } from '../data/calibration'
import { IDSR_AHF_DISEASES } from '../rules/ihrEscalationRules'
import { assignProbabilityLikePercent } from '../scorer/ranking'
import type { ScoredDiagnosis } from '../scorer/types'

const SHOWN_DIAGNOSES = 3

interface Candidates {
  /** The diseases that rank, the top rows first. */
  ranked: readonly ScoredDiagnosis[]
  /** The diseases for the places that these leave free. */
  reserves: readonly ScoredDiagnosis[]
  redFlagDiseases: ReadonlySet<string>
  urgentDiseases: ReadonlySet<string>
}

/**
 * The diseases that the officer sees: what is urgent or was declared, then the ranked ones by their
 * score, then reserves. Scores are made to fall from row to row, so that the order is never in doubt.
 */
export function chooseShownDiagnoses(candidates: Candidates): ScoredDiagnosis[] {
  const { ranked, reserves, redFlagDiseases, urgentDiseases } = candidates
  const claimOf = (row: ScoredDiagnosis) => {
    if (row._officer_forced || urgentDiseases.has(row.disease_id)) return Number.MAX_VALUE
    return ranked.includes(row) ? row.final_score : -1
  }
  const rows = dedupeBy([...ranked, ...reserves], placeOf)
  const chosen = [...rows].sort((a, b) => claimOf(b) - claimOf(a)).slice(0, SHOWN_DIAGNOSES)
  const shown = withRedFlagFirst(
    rows.filter(row => chosen.includes(row)),
    redFlagDiseases,
  )

  let ceiling = Infinity
  for (const row of shown) {
    row.final_score = Math.max(0, Math.min(row.final_score, ceiling))
    ceiling = row.final_score - 1
  }
  assignProbabilityLikePercent(shown)
  return shown
}

/**
 * A red flag's disease leads if only a cap holds its score down: the cap asks for more findings, but
 * a paralysis or a stiff neck with fever does not wait for them.
 */
function withRedFlagFirst(
  rows: readonly ScoredDiagnosis[],
  redFlagDiseases: ReadonlySet<string>,
): ScoredDiagnosis[] {
  const highest = Math.max(...rows.map(row => (row._officer_forced ? Infinity : row.final_score)))
  const leads = ({ disease_id, calibration_adjustments: adjustments }: ScoredDiagnosis) =>
    redFlagDiseases.has(disease_id) &&
    (adjustments?.supports.total ?? 0) >= CALIBRATION.min_supports_for_top_rank &&
    (adjustments?.promotion_cap_before ?? 0) >= highest
  return [...rows.filter(leads), ...rows.filter(row => !leads(row))]
}

/** The acute haemorrhagic fevers call for the same care, so they share one place. */
function placeOf({ disease_id }: ScoredDiagnosis): string {
  return IDSR_AHF_DISEASES.includes(disease_id) ? 'acute haemorrhagic fever' : disease_id
}

import { dedupeBy } from '@/records/lists'
import type { DiagnosisAlertLevel } from '../../diseaseRecord'
import { IDSR_AHF_DISEASES } from '../../rules/ihrEscalationRules'
import { assignProbabilityLikePercent } from '../../scorer/ranking'
import type { DiseaseScoreResult, ScoredDiagnosis } from '../../scorer/types'
import type { Ranking } from './ranking'
import { claimsOnPlaces } from './reservedPlaces'

const SHOWN_DIAGNOSES = 3

const GRAVITY: Record<DiagnosisAlertLevel, number> = { low: 0, medium: 1, high: 2, critical: 3 }

/**
 * The diseases that the officer sees: the admitted top rows, topped up with the other reportable
 * diseases and then with the top rows that a rash set aside. Only a reserved place changes that.
 */
export function chooseShownDiagnoses(
  admitted: DiseaseScoreResult,
  ranking: Ranking,
): ScoredDiagnosis[] {
  const byRank = [
    ...admitted.top_diagnoses,
    ...admitted.all_reportable,
    ...ranking.scored.top_diagnoses.filter(ranking.gates.isPossible),
  ]
  let shown = dedupeBy(byRank, placeOf).slice(0, SHOWN_DIAGNOSES)

  const held = new Set(shown.filter(row => row._officer_forced).map(placeOf))
  for (const claim of claimsOnPlaces(ranking)) {
    const holder = () => shown.find(row => claim.some(claimed => standsFor(row, claimed)))
    for (const claimant of claim) {
      if (!holder()) shown = withPlaceFor(claimant, shown, held, ranking)
    }
    const row = holder()
    if (row) held.add(placeOf(row))
  }
  return shown
}

const standsFor = (row: ScoredDiagnosis, claimed: ScoredDiagnosis) =>
  placeOf(row) === placeOf(claimed) &&
  (row._officer_forced || row.final_score >= claimed.final_score)

/** Puts a disease in by its score, if a place is free or another disease can give way. */
function withPlaceFor(
  claimant: ScoredDiagnosis,
  shown: ScoredDiagnosis[],
  held: ReadonlySet<string>,
  ranking: Ranking,
): ScoredDiagnosis[] {
  const others = shown.filter(row => placeOf(row) !== placeOf(claimant))
  const leaving =
    others.length < SHOWN_DIAGNOSES ? null : whoGivesWay(claimant, others, held, ranking)
  if (leaving === undefined) return shown

  const { isSkinOnly, isAdmitted } = ranking.gates
  const staysAhead = (row: ScoredDiagnosis) =>
    row._officer_forced ||
    row.final_score >= claimant.final_score ||
    (isSkinOnly && isAdmitted(row) && !isAdmitted(claimant))
  const staying = others.filter(row => row !== leaving)
  const index = staying.findLastIndex(staysAhead) + 1
  return [...staying.slice(0, index), claimant, ...staying.slice(index)]
}

/**
 * The last disease that has no points or none of its required signs; else the last that is no graver
 * than the claimant and does not lead.
 */
function whoGivesWay(
  claimant: ScoredDiagnosis,
  shown: readonly ScoredDiagnosis[],
  held: ReadonlySet<string>,
  { hasRequiredSign, alertLevelOf }: Ranking,
): ScoredDiagnosis | undefined {
  const gravityOf = (row: ScoredDiagnosis) => GRAVITY[alertLevelOf(row)]
  const free = shown.filter(row => !held.has(placeOf(row)))
  return (
    free.findLast(row => row.final_score === 0 || !hasRequiredSign(row)) ??
    free.findLast(row => row !== shown[0] && gravityOf(row) <= gravityOf(claimant))
  )
}

/** Makes the scores fall from row to row, so that the order is never in doubt, and shares them out. */
export function settleScores(shown: readonly ScoredDiagnosis[]) {
  let ceiling = Infinity
  for (const row of shown) {
    row.final_score = Math.max(0, Math.min(row.final_score, ceiling))
    ceiling = row.final_score - 1
  }
  assignProbabilityLikePercent(shown)
}

/** The acute haemorrhagic fevers call for the same care, so they share one place. */
export function placeOf({ disease_id }: ScoredDiagnosis): string {
  return IDSR_AHF_DISEASES.includes(disease_id) ? 'acute haemorrhagic fever' : disease_id
}

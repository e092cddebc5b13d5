import { isWithin } from '../../rules/figures'
import { REPORTABLE_MIN_SCORE } from '../../scorer/globalFlags'
import { SCORE_FALLBACK_MEDIUM } from '../../scorer/ihrRisk'
import type { ScoredDiagnosis } from '../../scorer/types'
import { hasFeverSignal } from '../clinicalSigns'
import type { Ranking } from './ranking'

const MALARIA = ['malaria_uncomplicated', 'malaria_severe']
const HIGH_FEVER_C = 39

/** Diseases of which one is to be shown, else the first that finds a place. */
type Claim = readonly ScoredDiagnosis[]

/**
 * The exceptions to the choice by rank, the most pressing first. Each prevents one plainly wrong
 * answer and claims nothing in any other case.
 */
const RESERVED_PLACES: Record<string, (ranking: Ranking) => Claim[]> = {
  /** A cap holds polio at 19 even in a paralysed traveller, and its protocol would go with its row. */
  RED_FLAG: ranking => redFlagDiseases(ranking).map(diseases => rowsOf(diseases, ranking)),

  /** An officer must not be told to alarm the country for a disease that the screen does not name. */
  CAUSE_OF_ALERT: ({ scored: { top_diagnoses, ihr_risk }, firedRules, gates }) => {
    const isHighByScore = ihr_risk.triggered_rules.length === 0 && ihr_risk.risk_level === 'HIGH'
    const causes = isHighByScore
      ? [top_diagnoses.slice(0, 1)]
      : firedRules.map(rule => rule.causes?.(top_diagnoses) ?? [])
    return causes.map(rows => rows.filter(gates.isPossible))
  },

  /**
   * Each sign marked absent takes points. A thorough examination must not turn cholera with
   * dehydration, or yellow fever with jaundice, into a low risk.
   */
  GRAVE_HALLMARK: ({ scored, recount, alertLevelOf }) => {
    const isAboveLowRisk = (row: ScoredDiagnosis) => row.final_score >= SCORE_FALLBACK_MEDIUM
    if (scored.top_diagnoses.some(isAboveLowRisk)) return []
    const isGrave = (row: ScoredDiagnosis) =>
      ['high', 'critical'].includes(alertLevelOf(row)) &&
      (row.calibration_adjustments?.supports.hallmarks ?? 0) > 0
    return [recount.rows().filter(isAboveLowRisk).filter(isGrave)]
  },

  /** A bite has no sign to score with, yet its row carries the wound washing and the vaccine. */
  ANIMAL_BITE: ranking =>
    ranking.clinicalCase.exposures.includes('dog_bat_animal_bite')
      ? [rowsOf(['dog_bite_rabies_exposure'], ranking)]
      : [],

  /** A fever after a stay where malaria is endemic is malaria until a test says otherwise. */
  MALARIA_TO_TEST: ranking => {
    const { present, vitals } = ranking.clinicalCase
    const isEndemic = ranking.scored.outbreak_context_used.includes('malaria_uncomplicated')
    return isEndemic && hasFeverSignal(present, vitals)
      ? [rowsOf(MALARIA, ranking, ranking.hasRequiredSign)]
      : []
  },

  /** A bubo is one finding, so a cap holds plague at 19, below every common fever. */
  BUBO_WITH_HIGH_FEVER: ({ clinicalCase: { present, vitals }, rows }) =>
    present.includes('swollen_lymph_nodes') &&
    isWithin({ from: HIGH_FEVER_C }, vitals.temperature_c)
      ? [rows.filter(row => row.disease_id === 'bubonic_plague')]
      : [],

  /** Signs marked absent can leave no disease of which the traveller has a required sign. */
  NOTHING_LEFT: ({ engine, rows, recount, hasRequiredSign }) => {
    if (rows.some(hasRequiredSign)) return []
    // A fever is all that yellow fever or Ebola require: they are not named to fill a list.
    const isLikely = (row: ScoredDiagnosis) =>
      row.final_score >= REPORTABLE_MIN_SCORE &&
      hasRequiredSign(row) &&
      !engine.IDSR_PHEIC_DISEASES.includes(row.disease_id)
    return [recount.rows().filter(isLikely).slice(0, 1)]
  },
}

export function claimsOnPlaces(ranking: Ranking): Claim[] {
  return Object.values(RESERVED_PLACES).flatMap(claimsOf => claimsOf(ranking))
}

/** The rows of these diseases; where ruled-out signs have left none, scored without those signs. */
function rowsOf(
  diseases: readonly string[],
  { rows, recount }: Ranking,
  test: (row: ScoredDiagnosis) => boolean = () => true,
): Claim {
  const isWanted = (row: ScoredDiagnosis) => diseases.includes(row.disease_id) && test(row)
  return rows.some(isWanted) ? rows.filter(isWanted) : recount.rows().filter(isWanted)
}

/** For each fired red flag the diseases that it raises most. */
function redFlagDiseases({ engine: { engine }, scored }: Ranking): string[][] {
  const redFlags: readonly string[] = engine.formula.calibration.high_confidence_override_ids
  return engine.triage_overrides
    .filter(({ rule_id }) => redFlags.includes(rule_id) && scored.overrides_fired.includes(rule_id))
    .map(({ effect }) => {
      const boosts = Object.entries(effect.boost_diseases ?? {})
      const highest = Math.max(...boosts.map(([, points]) => points))
      return boosts.filter(([, points]) => points === highest).map(([disease]) => disease)
    })
}

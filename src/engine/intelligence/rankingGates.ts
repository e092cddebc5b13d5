import { pointsFor } from '../diseaseRecord'
import { isFeverSign } from '../scorer/fever'
import type { ScoredDiagnosis, ScoringCatalogue } from '../scorer/types'
import { VHF_FAMILY } from '../scorer/vhfBleedingGate'
import { hasBleedingSign, hasOrganSign, hasSkinLesion } from './clinicalSigns'
import { overlaps } from './codes'

/** What a skin sign without bleeding can point to. */
const SKIN_ONLY_POOL: ReadonlySet<string> = new Set([
  'mpox',
  'measles',
  'rubella',
  'smallpox',
  'anthrax_cutaneous',
  'yaws',
  'leprosy',
  'onchocerciasis',
  'chikungunya',
  'zika',
  'dengue',
  'epidemic_typhus',
])

/** Deaths are declared by an officer, never suspected in a traveller who can be examined. */
const DEATHS: ReadonlySet<string> = new Set([
  'maternal_death',
  'perinatal_death',
  'under_five_death',
])

/**
 * Cholera is recorded as diarrhoea, since the case form does not tell its stools apart; measles can
 * show its rash before cough and red eyes are noted.
 */
const RECORDED_BY_OTHER_SIGNS: ReadonlySet<string> = new Set(['cholera', 'measles'])

interface GateFindings {
  present: readonly string[]
  redFlagDiseases: ReadonlySet<string>
  /** What a disease must score to rank. */
  leastScore: number
}

export interface RankingGates {
  isVhfGateOpen: boolean
  isSkinOnly: boolean
  /** Whether a disease may be named at all. */
  isPossible: (row: ScoredDiagnosis) => boolean
  /** Whether a disease may rank, and not only fill a place that others leave free. */
  isAdmitted: (row: ScoredDiagnosis) => boolean
}

/** The diseases that the traveller's signs let into the answer. */
export function rankingGates(
  catalogue: ScoringCatalogue,
  topRows: readonly ScoredDiagnosis[],
  { present, redFlagDiseases, leastScore }: GateFindings,
): RankingGates {
  const isVhfGateOpen = hasBleedingSign(present)
  const isPossible = (row: ScoredDiagnosis) =>
    row.final_score > 0 &&
    isSuggested(catalogue, row, present) &&
    !DEATHS.has(row.disease_id) &&
    (isVhfGateOpen || !VHF_FAMILY.has(row.disease_id))
  const ranks = (row: ScoredDiagnosis) => isPossible(row) && row.final_score >= leastScore
  const isOfSkin = ({ disease_id }: ScoredDiagnosis) => SKIN_ONLY_POOL.has(disease_id)
  const isSkinOnly =
    hasSkinLesion(present) &&
    !isVhfGateOpen &&
    !hasOrganSign(present) &&
    topRows.some(row => ranks(row) && isOfSkin(row))
  return {
    isVhfGateOpen,
    isSkinOnly,
    isPossible,
    isAdmitted: row =>
      (ranks(row) && (!isSkinOnly || isOfSkin(row))) ||
      (isPossible(row) && redFlagDiseases.has(row.disease_id)),
  }
}

/**
 * Whether the traveller has a sign that the disease requires, and not only suits it by exposures. A
 * fever alone points to a disease only where it is endemic.
 */
function isSuggested(
  { diseases }: ScoringCatalogue,
  { disease_id, score_breakdown }: ScoredDiagnosis,
  present: readonly string[],
): boolean {
  const record = diseases.find(({ id }) => id === disease_id)
  if (record?.category !== 'disease') return true
  const signs = present.filter(code => pointsFor(record.symptom_weights, code) > 0)
  const required = RECORDED_BY_OTHER_SIGNS.has(disease_id) ? signs : record.gates.required_any
  const isFeverAlone = signs.every(isFeverSign)
  const isEndemic = (score_breakdown.outbreak_bonus ?? 0) > 0
  return overlaps(present, required) && (isEndemic || !isFeverAlone)
}

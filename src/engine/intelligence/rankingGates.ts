import type { ScoredDiagnosis } from '../scorer/types'
import { VHF_FAMILY } from '../scorer/vhfBleedingGate'
import { hasBleedingSign, hasSkinLesion } from './clinicalSigns'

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
])

/** Deaths are declared by an officer, never suspected in a traveller who can be examined. */
const DEATHS: ReadonlySet<string> = new Set([
  'maternal_death',
  'perinatal_death',
  'under_five_death',
])

export interface RankingGates {
  isVhfGateOpen: boolean
  isSkinOnly: boolean
  /** Whether a disease may be named at all. */
  isPossible: (row: ScoredDiagnosis) => boolean
  /** Whether a disease may rank, and not only fill a place that others leave free. */
  isAdmitted: (row: ScoredDiagnosis) => boolean
}

/** The diseases that the traveller's signs let into the answer. `leastScore` is for ranking. */
export function rankingGates(
  present: readonly string[],
  redFlagDiseases: ReadonlySet<string>,
  leastScore: number,
): RankingGates {
  const isVhfGateOpen = hasBleedingSign(present)
  const isSkinOnly = hasSkinLesion(present) && !isVhfGateOpen
  const isPossible = ({ disease_id, final_score }: ScoredDiagnosis) =>
    final_score > 0 && !DEATHS.has(disease_id) && (isVhfGateOpen || !VHF_FAMILY.has(disease_id))
  const ranks = ({ disease_id, final_score }: ScoredDiagnosis) =>
    final_score >= leastScore && (!isSkinOnly || SKIN_ONLY_POOL.has(disease_id))
  return {
    isVhfGateOpen,
    isSkinOnly,
    isPossible,
    isAdmitted: row => isPossible(row) && (ranks(row) || redFlagDiseases.has(row.disease_id)),
  }
}

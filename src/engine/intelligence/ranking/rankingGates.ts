import type { ScoredDiagnosis } from '../../scorer/types'
import { VHF_FAMILY } from '../../scorer/vhfBleedingGate'
import { hasBleedingSign, hasSkinLesion } from '../clinicalSigns'
import { overlaps } from '../codes'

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

/** Signs of the brain and the liver: beside them a rash is no longer what matters most. */
const ORGAN_SIGNS = [
  'stiff_neck',
  'altered_consciousness',
  'seizures',
  'encephalitis_signs',
  'jaundice',
]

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

/** The diseases that the traveller's signs let into the answer. */
export function rankingGates(present: readonly string[]): RankingGates {
  const isVhfGateOpen = hasBleedingSign(present)
  const isSkinOnly = hasSkinLesion(present) && !isVhfGateOpen && !overlaps(present, ORGAN_SIGNS)
  const isPossible = ({ disease_id }: ScoredDiagnosis) =>
    !DEATHS.has(disease_id) && (isVhfGateOpen || !VHF_FAMILY.has(disease_id))
  return {
    isVhfGateOpen,
    isSkinOnly,
    isPossible,
    isAdmitted: row => isPossible(row) && (!isSkinOnly || SKIN_ONLY_POOL.has(row.disease_id)),
  }
}

import type { ConfidenceBand } from '../data/engineSettings'
import { bandForScore } from './confidenceBands'
import { isFeverSign } from './fever'
import type { ScoredDiagnosis, VhfGateReason } from './types'

export const VHF_FAMILY: ReadonlySet<string> = new Set([
  'ebola_virus_disease',
  'marburg_virus_disease',
  'lassa_fever',
  'cchf',
  'rift_valley_fever',
  'dengue_severe',
])

const VHF_GATE_BLEEDING_SIGNS: ReadonlySet<string> = new Set([
  'bleeding',
  'bleeding_gums_or_nose',
  'bloody_sputum',
  'bloody_diarrhea',
  'blood_in_vomit',
  'petechial_or_purpuric_rash',
  'bruising_or_ecchymosis',
])

const VHF_GATE_CAP = 18

/** Rules whose flags a closed gate withholds; the points that they gave stay in the rows. */
const VHF_OVERRIDES: ReadonlySet<string> = new Set([
  'override_vhf_red_flag',
  'override_any_haemorrhage_fever_no_exposure',
])

function closedGateReason(present: readonly string[]): VhfGateReason | null {
  const bleeds = present.some(code => VHF_GATE_BLEEDING_SIGNS.has(code))
  const hasFever = present.some(isFeverSign)
  if (bleeds && hasFever) return null
  if (bleeds) return 'no_fever'
  return hasFever ? 'no_bleeding' : 'no_fever_no_bleeding'
}

/**
 * Holds down the haemorrhagic fevers unless the traveller both bleeds and has a fever, whatever the
 * exposures. Returns the fired overrides that still count.
 */
export function applyVhfBleedingGate(
  rows: readonly ScoredDiagnosis[],
  present: readonly string[],
  firedOverrides: string[],
  bands: readonly ConfidenceBand[],
): string[] {
  const reason = closedGateReason(present)
  if (!reason) return firedOverrides
  for (const row of rows) {
    if (!VHF_FAMILY.has(row.disease_id) || row.final_score <= VHF_GATE_CAP) continue
    row.score_breakdown.vhf_bleeding_gate = VHF_GATE_CAP - row.final_score
    row.score_breakdown.vhf_gate_reason = reason
    row.final_score = VHF_GATE_CAP
    row.raw_score = VHF_GATE_CAP
    row.confidence_band = bandForScore(bands, VHF_GATE_CAP)
    row._suppressed = true
  }
  return firedOverrides.filter(rule => !VHF_OVERRIDES.has(rule))
}

import type { EngineSettings } from '../data/engineSettings'
import { IDSR_AHF_DISEASES } from '../rules/ihrEscalationRules'
import { isFeverSign } from '../scorer/fever'
import { isMalaria, mustTestForMalaria } from '../scorer/malaria'
import type { ScoredDiagnosis } from '../scorer/types'
import { hasBleedingSign } from './clinicalSigns'

/** The diseases that the fired red flags point to: of each rule those that it raises most. */
export function findRedFlagDiseases(
  { formula, triage_overrides }: EngineSettings,
  firedOverrides: readonly string[],
): ReadonlySet<string> {
  const redFlags: readonly string[] = formula.calibration.high_confidence_override_ids
  const diseases = triage_overrides
    .filter(({ rule_id }) => redFlags.includes(rule_id) && firedOverrides.includes(rule_id))
    .flatMap(({ effect }) => {
      const boosts = Object.entries(effect.boost_diseases ?? {})
      const highest = Math.max(...boosts.map(([, points]) => points))
      return boosts.filter(([, points]) => points === highest).map(([disease]) => disease)
    })
  return new Set(diseases)
}

/**
 * The diseases that an officer must see, however many others score more: those of the red flags, a
 * haemorrhagic fever when a feverish traveller bleeds, and malaria that has to be tested for.
 */
export function findUrgentDiseases(
  possible: readonly ScoredDiagnosis[],
  present: readonly string[],
  outbreakContext: readonly string[],
  redFlagDiseases: ReadonlySet<string>,
): ReadonlySet<string> {
  const isBleeding = present.some(isFeverSign) && hasBleedingSign(present)
  const malaria = mustTestForMalaria(present, outbreakContext) && possible.find(isMalaria)
  return new Set([
    ...redFlagDiseases,
    ...(isBleeding ? IDSR_AHF_DISEASES : []),
    ...(malaria ? [malaria.disease_id] : []),
  ])
}

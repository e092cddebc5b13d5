import type { EngineSettings } from '../data/engineSettings'

/**
 * The diseases that the fired red flags point to: of each rule those that it raises most. An
 * officer must see them, whatever else the traveller may have.
 */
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

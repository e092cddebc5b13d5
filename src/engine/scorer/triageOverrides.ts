import type { TriageOverrideRule } from '../data/triageOverrides'

const FORCED_LEVELS = ['high', 'critical'] as const

export type ForcedAlertLevel = (typeof FORCED_LEVELS)[number]

export interface TriageOutcome {
  /** The rules that fired, by `rule_id`. */
  fired: string[]
  /** Points that the fired rules give and take, by disease. */
  boosts: ReadonlyMap<string, number>
  /** The highest level that a fired rule forces on every disease. */
  forcedLevel: ForcedAlertLevel | null
}

/** Fires every red flag that the findings raise, before any disease is scored. */
export function evaluateTriageOverrides(
  rules: readonly TriageOverrideRule[],
  present: readonly string[],
  exposures: readonly string[],
): TriageOutcome {
  const fired = rules.filter(rule => !rule.applies_to_tiers && fires(rule, present, exposures))
  const boosts = new Map<string, number>()
  for (const { effect } of fired) {
    addPoints(boosts, effect.boost_diseases, 1)
    addPoints(boosts, effect.penalize_diseases, -1)
  }
  const isForced = (level: ForcedAlertLevel) =>
    fired.some(rule => rule.effect.force_alert_level === level)
  return {
    fired: fired.map(rule => rule.rule_id),
    boosts,
    forcedLevel: FORCED_LEVELS.findLast(isForced) ?? null,
  }
}

function fires(
  { when_all, and_any, when_any }: TriageOverrideRule,
  present: readonly string[],
  exposures: readonly string[],
): boolean {
  const isPresent = (code: string) => present.includes(code)
  if (!when_all?.length) return when_any?.some(isPresent) ?? false
  if (!when_all.every(isPresent)) return false
  return !and_any || and_any.some(code => isPresent(code) || exposures.includes(code))
}

function addPoints(
  totals: Map<string, number>,
  points: Partial<Record<string, number>> = {},
  sign: 1 | -1,
) {
  for (const [disease, value = 0] of Object.entries(points)) {
    totals.set(disease, (totals.get(disease) ?? 0) + sign * value)
  }
}

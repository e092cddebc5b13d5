import { SYNDROME_RULES, type SyndromeRule } from '../rules/syndromeRules'
import type { EngineVitals } from './findings'
import type { SyndromeClassification } from './types'

/** Names the WHO syndrome that the present symptoms meet. */
export function deriveWHOSyndrome(
  present: readonly string[] = [],
  vitals: EngineVitals = {},
): SyndromeClassification {
  const rule = SYNDROME_RULES.find(candidate => holds(candidate, present, vitals))
  if (rule) {
    const { syndrome, confidence, reasoning, priority } = rule
    return {
      syndrome,
      confidence,
      reasoning,
      who_criteria_met: criteriaMet(rule, present),
      rule_id: priority,
    }
  }
  if (present.length === 0) {
    return {
      syndrome: 'NONE',
      confidence: 'HIGH',
      reasoning: 'No symptoms confirmed present. This is a non-case.',
      who_criteria_met: [],
      rule_id: null,
    }
  }
  return {
    syndrome: 'OTHER',
    confidence: 'LOW',
    reasoning:
      'Symptoms present but do not meet any WHO syndrome case definition. Further clinical assessment required.',
    who_criteria_met: [...present],
    rule_id: null,
  }
}

function holds(rule: SyndromeRule, present: readonly string[], vitals: EngineVitals): boolean {
  const isPresent = (code: string) => present.includes(code)
  const anyPresent = (codes?: readonly string[]) => codes?.some(isPresent) ?? true
  return (
    anyPresent(rule.any) &&
    (rule.requires?.every(isPresent) ?? true) &&
    anyPresent(rule.requires_any2) &&
    anyPresent(rule.requires_any_extra) &&
    !rule.absent?.some(isPresent) &&
    (rule.vital_check?.(vitals) ?? true)
  )
}

function criteriaMet(rule: SyndromeRule, present: readonly string[]): string[] {
  const { any = [], requires = [], requires_any2 = [], requires_any_extra = [] } = rule
  const criteria = [...any, ...requires, ...requires_any2, ...requires_any_extra]
  return [...new Set(criteria.filter(code => present.includes(code)))]
}

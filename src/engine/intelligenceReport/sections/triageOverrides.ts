/*
 * Lists the triage rules that fired, one bullet for each id, with the wording looked up in the
 * rule texts. It takes the bare ids instead of the whole facts, and returns null when there are
 * none.
 */
import type { ClinicalIntelligenceSection } from '../types'
import { TRIAGE_RULE_TEXTS } from './triageRuleTexts'

const METHOD =
  'These deterministic safety rules fired before the probabilistic scoring engine ran. They implement mandatory WHO/IHR clinical protocols and bypass the statistical assessment, because some symptom patterns are too dangerous for probabilistic logic alone. Each is backed by WHO, IHR 2005 or peer-reviewed evidence.'

/** The section on the triage rules that fired, in the order in which they did. */
export function describeTriageOverride(
  firedRules: readonly string[],
): ClinicalIntelligenceSection | null {
  if (firedRules.length === 0) return null
  return {
    id: 'triage_overrides',
    title: `TRIAGE OVERRIDE RULES FIRED (${firedRules.length})`,
    level: 'critical',
    body: METHOD,
    bullets: firedRules.map(describeRule),
  }
}

function describeRule(id: string): string {
  const rule = TRIAGE_RULE_TEXTS.get(id)
  // An id without a text still gets a bullet, so the count in the title matches the list.
  if (!rule) return `${id}: Override rule fired — see engine documentation for details.`
  // Four lines joined into a single bullet, so that a rule stays one entry.
  return [
    rule.headline,
    `Trigger: ${rule.trigger}`,
    `Clinical basis: ${rule.basis}`,
    `Authority: ${rule.authority}`,
  ].join('\n')
}

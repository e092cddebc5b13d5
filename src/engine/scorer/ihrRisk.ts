/*
 * Rates a case by asking every escalation rule and merging the ones that fire. The gravest risk,
 * the highest routing and the gravest tier are picked separately, so they may come from different
 * rules. Only when no rule fires does the top score decide the risk, and the routing then stays at
 * the district. An alert is required by a notification flag or by a high or critical risk,
 * whichever way that risk was found.
 */
import type { RiskLevel } from '@/records/kinds/codes'
import {
  type ClinicalPicture,
  IHR_TIER_BY_RULE,
  type IHREscalationRule,
} from '../rules/ihrEscalationRules'
import { higherRisk, higherRouting } from '../rules/levels'
import type { EngineVitals } from './findings'
import type { DiseaseScoreResult, GlobalFlag, IHRRiskAssessment, IHRTier } from './types'

/**
 * Both limits are inclusive: 55 is high, 54 and 35 are medium, 34 is low.
 */
export const SCORE_FALLBACK_HIGH = 55
export const SCORE_FALLBACK_MEDIUM = 35

/** How grave a case is under the IHR, and which level of the health system must hear of it. */
export function computeIHRRiskLevel(
  rules: readonly IHREscalationRule[],
  result: DiseaseScoreResult | null,
  vitals: EngineVitals = {},
  flags: readonly GlobalFlag[] = result?.global_flags ?? [],
  picture: ClinicalPicture = { present: [], exposures: [] },
): IHRRiskAssessment {
  const fired = rules.filter(rule => {
    try {
      return rule.check(result, vitals, flags, picture)
    } catch {
      // One rule that cannot read the result must not cost the case the others.
      return false
    }
  })
  // A null result stays null, meaning that nothing was scored, while a result without rows counts
  // as score 0. Both end as low risk but with different reasoning.
  return assessRisk(fired, result && (result.top_diagnoses[0]?.final_score ?? 0), flags)
}

/** The risk by the fired rules, or without one by the highest score: null when nothing was scored. */
export function assessRisk(
  fired: readonly IHREscalationRule[],
  topScore: number | null,
  flags: readonly GlobalFlag[],
): IHRRiskAssessment {
  // The score is not consulted once a rule has fired, even if it would give a higher risk.
  const { risk, reasoning } = fired.length > 0 ? riskFromRules(fired) : riskFromScore(topScore)
  return {
    risk_level: risk,
    routing_level: fired.map(rule => rule.routing).reduce(higherRouting, 'DISTRICT'),
    ihr_alert_required:
      flags.includes('NEEDS_IHR_NOTIFICATION') ||
      flags.includes('NEEDS_PUBLIC_HEALTH_NOTIFICATION') ||
      risk === 'HIGH' ||
      risk === 'CRITICAL',
    ihr_tier: gravestTier(fired),
    triggered_rules: fired.map(rule => rule.id),
    reasoning,
  }
}

interface Risk {
  risk: RiskLevel
  reasoning: string[]
}

function riskFromRules(fired: readonly IHREscalationRule[]): Risk {
  return {
    risk: fired.map(rule => rule.risk_level).reduce(higherRisk, 'LOW'),
    reasoning: fired.map(rule => rule.reasoning),
  }
}

function riskFromScore(topScore: number | null): Risk {
  if (topScore === null) {
    return { risk: 'LOW', reasoning: ['Risk assessed from clinical probability scores.'] }
  }
  // The higher limit must be tested first, since a score of 60 passes both.
  if (topScore >= SCORE_FALLBACK_HIGH) {
    return { risk: 'HIGH', reasoning: ['Top disease score ≥55 — high clinical probability.'] }
  }
  if (topScore >= SCORE_FALLBACK_MEDIUM) {
    return { risk: 'MEDIUM', reasoning: ['Top disease score ≥35 — moderate probability.'] }
  }
  return {
    risk: 'LOW',
    reasoning: ['Low-probability diagnosis — no WHO alert criteria triggered.'],
  }
}

function gravestTier(fired: readonly IHREscalationRule[]): IHRTier | null {
  // A rule without an entry in the table yields undefined, which matches neither tier. Critical
  // vital signs alone therefore leave the tier null.
  const tiers = fired.map(rule => IHR_TIER_BY_RULE[rule.id])
  if (tiers.includes(1)) return 'TIER_1_ALWAYS_NOTIFIABLE'
  return tiers.includes(2) ? 'TIER_2_ANNEX2' : null
}

import { IDSR_AHF_DISEASES } from '../rules/ihrEscalationRules'
import { type EngineRouting, higherRisk, higherRouting } from '../rules/levels'
import type { ClinicalCase } from '../scorer/enhancedScore'
import { isFeverSign } from '../scorer/fever'
import type { EnhancedScoreResult } from '../scorer/types'
import { overlaps } from './codes'

/** Contact through which the haemorrhagic fevers pass from one person to the next. */
const CONTACT_WITH_THE_SICK_OR_DEAD = [
  'contact_body_fluids',
  'contact_dead_body',
  'funeral_or_burial_exposure',
]

interface Concern {
  /** Stands among the fired escalation rules, and so names the alert of the case. */
  id: string
  isRaised: (answer: EnhancedScoreResult, clinicalCase: ClinicalCase) => boolean
  routing: EngineRouting
  reasoning: string
}

/** What makes an illness grave whatever diseases rank. */
const CONCERNS: Concern[] = [
  {
    // An early haemorrhagic fever: it is not named before the traveller bleeds.
    id: 'FEVER_AFTER_CONTACT',
    isRaised: ({ outbreak_context_used }, { present, exposures }) =>
      present.some(isFeverSign) &&
      overlaps(exposures, CONTACT_WITH_THE_SICK_OR_DEAD) &&
      overlaps(outbreak_context_used, IDSR_AHF_DISEASES),
    routing: 'PHEOC',
    reasoning:
      'Fever after contact with the sick or the dead in an outbreak-prone country — isolate until examined.',
  },
  {
    id: 'EMERGENCY_TRIAGE',
    isRaised: ({ clinical_validation }) => clinical_validation.needs_emergency_triage,
    routing: 'DISTRICT',
    reasoning: 'Emergency triage needed — immediate medical care regardless of diagnosis.',
  },
]

/** Holds the risk of a grave illness at HIGH at least. */
export function withGraveRisk(
  answer: EnhancedScoreResult,
  clinicalCase: ClinicalCase,
): EnhancedScoreResult {
  const assessed = answer.ihr_risk
  const riskLevel = higherRisk(assessed.risk_level, 'HIGH')
  const concerns = CONCERNS.filter(
    ({ isRaised, routing }) =>
      isRaised(answer, clinicalCase) &&
      (riskLevel !== assessed.risk_level ||
        higherRouting(assessed.routing_level, routing) !== assessed.routing_level),
  )
  if (concerns.length === 0) return answer

  const routing = concerns
    .map(concern => concern.routing)
    .reduce(higherRouting, assessed.routing_level)
  // Without a rule the reasoning only says how high the first disease scored.
  const reasoning = assessed.triggered_rules.length > 0 ? assessed.reasoning : []
  return {
    ...answer,
    ihr_risk: {
      ...assessed,
      risk_level: riskLevel,
      routing_level: routing,
      ihr_alert_required: true,
      triggered_rules: [...assessed.triggered_rules, ...concerns.map(concern => concern.id)],
      reasoning: [...reasoning, ...concerns.map(concern => concern.reasoning)],
    },
    suggested_risk_level: riskLevel,
    suggested_routing: routing,
    ihr_notification_required: true,
  }
}

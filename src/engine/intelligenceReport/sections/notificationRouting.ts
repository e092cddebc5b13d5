/*
 * Explains whether the case calls for an IHR notification and where it is routed. The decision
 * itself arrives ready in the facts: this code only looks up the wording for the tier, the routing
 * level and the applied rules. The body gives the decision with its explanation, and the bullets
 * repeat the facts behind it one by one.
 */
import type { EngineRouting } from '../../rules/levels'
import type { IHRTier } from '../../scorer/types'
import type { SectionWriter } from '../reportFacts'

const TIER_TEXTS: Record<IHRTier, string> = {
  TIER_1_ALWAYS_NOTIFIABLE:
    'IHR TIER 1 — ALWAYS NOTIFIABLE: The case is treated as a potential PHEIC, as IHR Annex 2 always asks for smallpox, SARS, influenza of a new human subtype and polio (wild or vaccine-derived). One credible suspected case at a point of entry triggers mandatory WHO notification, whatever its laboratory status.',
  TIER_2_ANNEX2:
    'IHR TIER 2 — ANNEX 2 EPIDEMIC-PRONE: The disease needs assessment with the Annex 2 decision instrument, which asks: (1) Is the public health impact serious? (2) Is the event unusual or unexpected? (3) Is there a significant risk of international spread? (4) Is there a significant risk of travel or trade restrictions? At a point of entry all four count as met for a disease of this tier.',
}

/**
 * Typed by EngineRouting, so each routing level must have a text. The routing paragraph therefore
 * appears even when no notification is required.
 */
const ROUTING_TEXTS: Record<EngineRouting, string> = {
  NATIONAL:
    'NATIONAL routing: for a potential PHEIC or an IHR Tier 1 always-notifiable disease. The National IHR Focal Point must be notified within 24 hours per IHR Article 6. The NATIONAL_ADMIN role in the Castrel system will receive this alert.',
  PHEOC:
    'PHEOC routing: for a Priority 2 IHR Annex 2 disease or a CRITICAL risk. The provincial Public Health Emergency Operations Centre must be notified. PHEOC_OFFICER users in the Castrel system will receive this alert.',
  DISTRICT:
    'DISTRICT routing: for a risk up to HIGH without Tier 1 or Tier 2 notification. The District Surveillance Officer is informed for local investigation and follow-up. DISTRICT_SUPERVISOR users in the Castrel system will receive this alert.',
}

/**
 * A rule without an entry is shown under its own code, so new rules need no change here to appear
 * in the report.
 */
const RULE_TEXTS = new Map([
  [
    'CRITICAL_VITALS',
    'Life-threatening vital signs meeting WHO emergency thresholds regardless of diagnosis.',
  ],
])

export const notificationRouting: SectionWriter = ({
  isNonCase,
  topRow,
  ihrRisk,
  alertLevel,
  routing,
}) => {
  // Without a leading disease there is no section, even if the risk assessment holds a routing
  // level.
  if (isNonCase || !topRow) return null
  const { ihr_alert_required: isRequired, ihr_tier: tier } = ihrRisk
  // The level follows the notification duty and not the risk: a HIGH risk without a required alert
  // is still 'info'. A case without a tier leaves a gap in the body's list, which filter(Boolean)
  // removes before the paragraphs are joined.
  return {
    id: 'ihr_notification',
    title: 'IHR NOTIFICATION & ROUTING DECISION',
    level: isRequired ? 'critical' : 'info',
    body: [
      isRequired
        ? `IHR NOTIFICATION REQUIRED — Route to: ${routing}`
        : 'Standard notification pathway — No IHR emergency notification triggered.',
      tier && TIER_TEXTS[tier],
      ROUTING_TEXTS[routing],
    ]
      .filter(Boolean)
      .join('\n\n'),
    bullets: [
      `Risk Level Assessed: ${alertLevel}`,
      `Routing Level: ${routing}`,
      `IHR Alert Required: ${isRequired ? 'YES' : 'NO'}`,
      `IHR Classification Tier: ${tier ?? 'Standard (No special tier)'}`,
      ...(ihrRisk.triggered_rules ?? []).map(
        rule => `IHR Rule Applied: ${RULE_TEXTS.get(rule) ?? rule}`,
      ),
      ...(ihrRisk.reasoning ?? []).map(line => `Reasoning: ${line}`),
    ],
  }
}

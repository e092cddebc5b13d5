/*
 * Places the assessment within five layers of guidelines and explains how the international risk
 * level came about. Fixed texts alternate with lines about the current case: the duty tied to the
 * leading disease follows the first layer, and its case definition follows the second. The risk
 * description is prepared first, because it supplies both a paragraph and the closing bullets.
 * Without a leading disease or a risk level the matching lines disappear and the fixed framework
 * remains.
 */
import type { PriorityTier } from '../../data/priorityTiers'
import { TEXTBOOK } from '../../reportTexts/wording'
import type { CaseFacts, SectionWriter } from '../caseFacts'
import { diagnosisName, tierLabel } from '../labels'

/**
 * One of these alone is enough for the case definition check below. A fever code that is not
 * listed counts only as an ordinary symptom, which needs a second one beside it.
 */
const FEVERS = ['fever', 'high_fever', 'very_high_fever', 'sudden_onset_fever']

const ANNEX_2 =
  '  IHR 2005 Annex 2 is the legal and operational framework for deciding whether an event may be a Public Health Emergency of International Concern (PHEIC). It asks four questions: (1) Is the public health impact serious? (2) Is the event unusual or unexpected? (3) Is there a significant risk of international spread? (4) Is there a significant risk of travel or trade restrictions? The IHR escalation rules of this system implement this instrument.'

/**
 * Partial on purpose of the lookup: only these two tiers carry a duty, and a disease of another
 * tier gets its classification without one.
 */
const NOTIFICATION_DUTIES: Partial<Record<PriorityTier, string>> = {
  tier_1_ihr_critical:
    '  → PHEIC MANDATORY: A single confirmed case of a Tier 1 disease is a PHEIC by definition under IHR Annex 2. WHO must be told within 24 hours of confirmation.',
  tier_2_ihr_annex2:
    '  → IHR Annex 2 Disease: Notification to the WHO National Focal Point is required and the four-question instrument applies. An event with two or more YES answers must be reported to WHO within 24 hours.',
}

/**
 * The heading starts with a line break to separate the layers. The case definition of the leading
 * disease is placed right after these lines, so they must stay the last ones of their layer.
 */
const IDSR_GUIDELINES = [
  '\nLAYER 2 — WHO AFRO IDSR Technical Guidelines 2021 (3rd Edition):',
  '  The case definitions come from these guidelines, with suspected, probable and confirmed criteria for all Priority 1 and Priority 2 diseases. The engine tests the SUSPECTED level, the lowest and most sensitive of the three.',
]

const SCIENTIFIC_BASIS = [
  `\nLAYER 3 — ${TEXTBOOK}:`,
  "  The engine's symptom weights are calibrated against the textbook's likelihood ratios (LR+ and LR−). A weight of 35 matches an LR+ above 10, a weight of 8 to 12 an LR+ of 2 to 4. The contradiction penalties (negative weights) match LR− values, which lower the post-test probability when the symptom is present.",
  '\nLAYER 4 — GeoSentinel/TropNetEurop Travel Medicine Database:',
  '  Base prevalence in symptomatic returning travellers was calibrated with GeoSentinel data from travel clinics on 6 continents. The gate pass bonus (+12) and the soft-fail penalty (−18) were calibrated against its prevalence ratios.',
  '\nLAYER 5 — CDC Yellow Book 2024 (Geographic Disease Distribution):',
  '  The endemic country registry uses the CDC Yellow Book 2024 risk classifications with WHO and ECDC assessments. Country designations are updated every year.',
]

export const internationalFramework: SectionWriter = facts => {
  const risk = describeRisk(facts)
  // The section is never rated below 'high'; a required alert raises it to 'critical'.
  return {
    id: 'international_framework',
    title: '6. WHO/IHR INTERNATIONAL FRAMEWORK APPLICATION',
    severity: facts.ihrRisk.ihr_alert_required ? 'critical' : 'high',
    paragraphs: [
      'This assessment applies five layers of international public health frameworks simultaneously:',
      ...risk.paragraphs,
    ],
    bullets: [
      'LAYER 1 — IHR 2005 Annex 2 (Decision Instrument for PHEIC Assessment):',
      ANNEX_2,
      ...describeClassification(facts),
      ...IDSR_GUIDELINES,
      ...describeCaseDefinition(facts),
      ...SCIENTIFIC_BASIS,
      ...risk.bullets,
    ],
  }
}

function describeClassification({ topRow }: CaseFacts): string[] {
  if (!topRow) return []
  // Undefined for a tier without a duty, in which case the spread below adds no line.
  const duty = NOTIFICATION_DUTIES[topRow.priority_tier]
  return [
    `\n  Top disease IHR classification: ${diagnosisName(topRow)}`,
    `  → ${tierLabel(topRow.priority_tier)}`,
    ...(duty ? [duty] : []),
  ]
}

function describeCaseDefinition({ topRecord, present }: CaseFacts): string[] {
  // A leading illness may have no catalogue record, and a record may have no suspected definition.
  // Either way the section goes without a case definition.
  const suspected = topRecord?.who_case_definition?.suspected
  if (!topRecord || !suspected) return []
  // A rough test that counts symptoms and does not read the wording of the definition. Cough alone
  // is not consistent, cough with headache is, and so is high_fever alone.
  const isConsistent = present.length >= 2 || present.some(symptom => FEVERS.includes(symptom))
  return [
    `  WHO AFRO IDSR Suspected Case Definition for ${topRecord.name}:`,
    `  "${suspected}"`,
    isConsistent
      ? "  Assessment: This traveller's presentation is CONSISTENT with the suspected case definition. Laboratory confirmation is required to elevate to probable or confirmed."
      : '  Assessment: The current presentation does not fully meet the suspected case definition threshold. Monitor and reassess if symptoms develop.',
  ]
}

function describeRisk({ ihrRisk, routing, escalationRules }: CaseFacts) {
  // Empty lists instead of null, so that the caller can spread both without a check.
  if (!ihrRisk.risk_level) return { paragraphs: [], bullets: [] }
  const fired = ihrRisk.triggered_rules ?? []
  // Keeps the order in which the rules were triggered. An id without an entry among the escalation
  // rules, such as OFFICER_DECLARED_SUSPICION, is still reported, only without a reason.
  const reasons = fired.map(id => {
    const rule = escalationRules.find(candidate => candidate.id === id)
    return rule
      ? `  Escalation rule "${id}": ${rule.reasoning}`
      : `  Escalation rule activated: ${id}`
  })
  // Once there is a risk level, the bullets are never empty: when no rule fired, a line on the
  // score thresholds explains the level instead.
  return {
    paragraphs: [
      `IHR RISK LEVEL DETERMINATION: The IHR Annex 2 escalation engine evaluated ${escalationRules.length} deterministic rules against the score result, vital signs, and global flags. Result: ${ihrRisk.risk_level} → route to ${routing}.`,
    ],
    bullets:
      reasons.length > 0
        ? reasons
        : [
            '  No specific IHR escalation rules triggered. Risk level derived from probabilistic score thresholds: score ≥55 → HIGH, score ≥35 → MEDIUM, score <35 → LOW.',
          ],
  }
}

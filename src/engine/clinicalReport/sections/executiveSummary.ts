/*
 * Condenses the whole case into the opening section: a headline, the basis of the report and one
 * line per topic. The headline and verdict come from the shared judgement, and the verdict picks
 * the severity. Lines on classification, fired rules and overrides come as lists, so a topic that
 * does not apply adds nothing when they are spread into the bullets.
 */
import { spaced } from '@/records/values'
import { ENGINE_SETTINGS } from '../../data/engineSettings'
import { listed, TEXTBOOK } from '../../reportTexts/wording'
import type { CaseFacts, SectionWriter } from '../caseFacts'
import { countConfirmed } from '../exposureAnswers'
import { bandOf, diagnosisName, stopLabel, symptomLabels } from '../labels'
import type { ClinicalVerdict, SectionSeverity } from '../types'
import { judge } from '../verdict'

/**
 * Typed over the whole verdict type, so a new verdict does not compile until it is given a
 * severity.
 */
const SEVERITIES: Record<ClinicalVerdict, SectionSeverity> = {
  NON_CASE: 'ok',
  LOW_PROBABILITY: 'low',
  MODERATE_CONCERN: 'moderate',
  HIGH_PROBABILITY: 'high',
  CRITICAL_EMERGENCY: 'critical',
}

const BASIS = `This report comes from ${ENGINE_SETTINGS.name}, a clinical decision-support system built on the WHO AFRO IDSR Technical Guidelines (2021), IHR 2005 Annex 2 and the textbook ${TEXTBOOK}. Every statement derives from the data that the screening officer submitted; nothing is inferred beyond it.`

export const executiveSummary: SectionWriter = facts => {
  const { headline, verdict } = judge(facts)
  const { present, absent, visited, exposures, firedRules } = facts
  // The non-case flag is asked before the table, so a non-case is 'ok' whatever verdict came back.
  return {
    id: 'executive_summary',
    title: '1. EXECUTIVE SUMMARY',
    severity: facts.isNonCase ? 'ok' : SEVERITIES[verdict],
    paragraphs: [headline, BASIS],
    bullets: [
      `Traveller: ${travellerText(facts)}`,
      `Symptoms presented: ${symptomLabels(present, 'None recorded')}`,
      `Symptoms confirmed absent: ${symptomLabels(absent, 'None explicitly excluded')}`,
      `Countries visited (last 21 days): ${listed(visited.map(stopLabel), 'None declared')}`,
      `Risk exposures confirmed YES: ${countConfirmed(exposures)} of ${exposures.length} assessed`,
      ...classificationLines(facts),
      ...(firedRules.length > 0
        ? [`TRIAGE OVERRIDES ACTIVATED: ${spaced(listed(firedRules))}`]
        : []),
      ...overrideLines(facts),
    ],
  }
}

function travellerText({ sex, age, poe, direction }: CaseFacts): string {
  // Sex, age and point of entry each take a place even when sex or age is missing, so a gap in the
  // record stays visible. The direction is added after the list only when one was declared.
  const person = [
    sexText(sex || 'Unknown'),
    age ? `${age}-year-old` : 'age unknown',
    `traveller screened at ${poe}`,
  ]
  return listed(person) + (direction ? ` — ${direction} direction` : '')
}

/** A sex recorded as UNKNOWN differs from one that was never recorded. */
function sexText(sex: string): string {
  return sex === 'Unknown' ? 'Unknown gender' : sex.charAt(0) + sex.slice(1).toLowerCase()
}

/**
 * A non-case stops at its single line, so no disease, risk level or notification is printed beside
 * it. Without a leading disease there is nothing to classify.
 */
function classificationLines({ isNonCase, topRow, ihrRisk, routing }: CaseFacts): string[] {
  if (isNonCase) return ['CLASSIFICATION: NON-CASE — no infectious disease indicators detected']
  if (!topRow) return []
  const lines = [
    `PRIMARY SIGNAL: ${diagnosisName(topRow)} (Score ${topRow.final_score}/100 — ${bandOf(topRow)} confidence)`,
    `IHR RISK LEVEL: ${ihrRisk.risk_level ?? '—'} → Route to ${routing}`,
  ]
  // An alert can be required without a tier, and the line then still says that a notification is
  // needed.
  if (ihrRisk.ihr_alert_required) {
    const tier = ihrRisk.ihr_tier ?? 'public health notification needed'
    lines.push(`IHR NOTIFICATION REQUIRED — ${tier}`)
  }
  return lines
}

function overrideLines({ override }: CaseFacts): string[] {
  // Only a changed syndrome or risk level counts as disagreement here; a note on its own adds no
  // line.
  if (!override.syndromeOverridden && !override.riskOverridden) return []
  // Colon and quotation marks belong to the note, so an override without one does not end in empty
  // quotes.
  const note = override.overrideNote ? `: "${override.overrideNote}"` : ''
  return [`OFFICER OVERRIDE RECORDED — officer disagreed with algorithmic classification${note}`]
}

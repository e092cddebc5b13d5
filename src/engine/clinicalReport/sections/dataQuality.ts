/*
 * Rates how complete the recorded data are, on a scale from 0 to 100, and turns that into the
 * confidence section of the report. Symptoms, confirmed exposures, vital signs and travel each add
 * points, and the total decides the overall grade, the advice and the severity. The same grading
 * helper also rates the single counts, each with its own limits. The fixed list of limitations
 * closes the section whatever the score is.
 */
import { byLimit } from '../../reportTexts/byLimit'
import { readFigure } from '../../rules/figures'
import type { EngineVitals } from '../../scorer/findings'
import type { CaseFacts, SectionWriter } from '../caseFacts'
import { answersWith } from '../exposureAnswers'
import { countriesText } from '../labels'

type Grade = 'STRONG' | 'MODERATE' | 'WEAK'

/**
 * One readable figure among these is enough to earn the vital sign points. The `satisfies` clause
 * checks each name against the vitals type, so a renamed field fails to compile instead of
 * silently never counting. Other vitals fields, such as the clinical context, do not count as
 * measurements.
 */
const VITAL_SIGNS = [
  'temperature_c',
  'oxygen_saturation',
  'pulse_rate',
  'respiratory_rate',
  'bp_systolic',
] as const satisfies (keyof EngineVitals)[]

const ADVICE: Record<Grade, string> = {
  STRONG:
    'Sufficient data for confident clinical triage. The top diagnosis has strong evidential support from the inputs provided.',
  MODERATE:
    'Moderate data quality. The triage recommendation is directionally correct but additional clinical data would substantially improve confidence.',
  WEAK: 'Weak data quality. This assessment provides initial orientation only. A complete symptom assessment, travel history, exposure questionnaire, and vital signs are urgently needed before clinical decisions are made.',
}

/** How much the officer recorded, and so how far the assessment can be trusted. */
export const dataQuality: SectionWriter = facts => {
  const { present, absent, exposures, visited, diseases } = facts
  // Only YES answers earn points; a questionnaire answered entirely with NO leaves this part at 0.
  const confirmed = answersWith('YES', exposures).length
  const hasVitals = VITAL_SIGNS.some(figure => readFigure(facts.vitals[figure]) !== null)
  const hasTravel = visited.length > 0

  // The highest steps add up to 25 + 15 + 20 + 20 + 20 = 100, which the "/100" in the text relies
  // on. A count between two limits earns the points of the lower one: three present symptoms give
  // 15 and two absent ones give 8. Change one part and the others must be rebalanced.
  const score =
    byLimit(present.length, { 0: 0, 1: 5, 2: 15, 4: 25 }) +
    byLimit(absent.length, { 0: 0, 1: 8, 3: 15 }) +
    byLimit(confirmed, { 0: 0, 1: 10, 2: 20 }) +
    (hasVitals ? 20 : 0) +
    (hasTravel ? 20 : 0)
  // The lower limit of 40 is also the cut for the severity below, so a WEAK grade and a 'high'
  // severity go together. Keep the two in step.
  const quality = grade(score, 70, 40)

  // Severity here expresses concern about the data, so it runs against the score: a poor record is
  // 'high' and a fuller one 'low'.
  return {
    id: 'confidence_limitations',
    title: '9. CONFIDENCE ASSESSMENT & DATA QUALITY',
    severity: score < 40 ? 'high' : 'low',
    paragraphs: [
      `The confidence of this assessment depends on the completeness of the data. The engine scores ${diseases.length} diseases, but can tell them apart only as far as the data allow. A data quality score was computed from the richness of the inputs:`,
      'IMPORTANT LIMITATIONS OF THIS SYSTEM:',
    ],
    bullets: [
      'Data Quality Assessment:',
      `  Symptoms confirmed present:   ${present.length} (${grade(present.length, 4, 2)} — ≥4 recommended for confident discrimination)`,
      `  Symptoms confirmed absent:    ${absent.length} (${grade(absent.length, 3, 1)} — explicit absent symptoms enable absent-hallmark penalty logic)`,
      `  Confirmed exposures (YES):    ${confirmed} (${grade(confirmed, 2, 1)} — exposure signals often add 10–20+ points for rare diseases)`,
      `  Vital signs recorded:         ${hasVitals ? 'YES — enables temperature-based onset modifiers and SpO₂ emergency escalation' : 'NO — significant data gap. SpO₂ <90% alone triggers SARI emergency regardless of other findings.'}`,
      `  Travel history documented:    ${hasTravel ? `YES — ${countriesText(visited.length)} → outbreak_context bonus applied` : 'NO — outbreak_context bonus is zero for all diseases. This is the largest avoidable data gap.'}`,
      `\n  Overall data quality: ${quality} (${score}/100)`,
      `  → ${ADVICE[quality]}`,
      ...limitations(facts),
    ],
  }
}

/**
 * Expects 0 < moderate < strong. The limits become object keys, so equal ones would collapse into
 * a single entry and the later STRONG would win. With limits 4 and 2, three symptoms grade as
 * MODERATE.
 */
function grade(value: number, strong: number, moderate: number): Grade {
  return byLimit(value, { 0: 'WEAK', [moderate]: 'MODERATE', [strong]: 'STRONG' })
}

/**
 * A function and not a constant, because the second point quotes the current size of the disease
 * catalogue.
 */
const limitations = ({ diseases }: CaseFacts) => [
  "  1. This is a clinical decision-support tool, not a diagnostic system. It augments the officer's judgement, does not replace it, and has no visual access to the patient.",
  `  2. Scores are relative among the ${diseases.length} diseases of the catalogue. Diseases outside it cannot be scored: the officer's suspicion of another disease takes precedence.`,
  '  3. The outbreak-context bonus (up to 25 points) is substantial, so accurate travel history matters. Concealed travel lowers the scores of endemic diseases.',
  '  4. Only presence and confirmed absence count; UNKNOWN symptoms add nothing. Officers should mark absent symptoms explicitly.',
  '  5. Laboratory confirmation is required for all cases. WHO classifies cases in three tiers (suspected, probable, confirmed) because clinical features are not enough; the engine works at the SUSPECTED tier.',
]

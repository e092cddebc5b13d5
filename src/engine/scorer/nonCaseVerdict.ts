/*
 * Turns the confirmed symptoms and the temperature into a verdict, with reasons for the officer to
 * read. Signs that were ruled out never change the verdict; they can only add a reason.
 * `verdictReasons` runs just when no symptom is present, and gets the temperature already read, so
 * that wording and verdict rest on the same figure.
 */
import { readFigure } from '../rules/figures'
import { FEVER_FROM_C } from './fever'
import type { EngineVitals } from './findings'
import type { NonCaseVerdict } from './types'

const HYPOTHERMIA_C = 35

const NON_CASE_KEY_SYMPTOMS = [
  'fever',
  'high_fever',
  'cough',
  'rash_maculopapular',
  'diarrhea',
  'watery_diarrhea',
  'bleeding',
  'stiff_neck',
  'altered_consciousness',
]

/** A traveller with neither a symptom nor a fever is not a case, and needs no scoring. */
export function getNonCaseVerdict(
  present: readonly string[] = [],
  absent: readonly string[] = [],
  vitals: EngineVitals = {},
): NonCaseVerdict {
  // A temperature of 0 is a field left empty.
  const temperature = readFigure(vitals.temperature_c) || null
  const isFebrile = temperature !== null && temperature >= FEVER_FROM_C
  const isNonCase = present.length === 0 && !isFebrile
  return {
    isNonCase,
    reasons: present.length === 0 ? verdictReasons(temperature, absent) : [],
    recommended_syndrome: isNonCase ? 'NONE' : null,
    recommended_disposition: isNonCase ? 'RELEASED' : null,
    can_override: true,
    override_warning: isNonCase
      ? 'The algorithm classifies this as a non-case. If you believe the traveller has an illness not captured by the symptom checklist, you may override this classification and record a suspected syndrome.'
      : null,
  }
}

/** Why a traveller without symptoms is, or is not, a non-case. */
function verdictReasons(temperature: number | null, absent: readonly string[]): string[] {
  // Must use the same limit as `isFebrile`, or the reasons would contradict the verdict.
  if (temperature !== null && temperature >= FEVER_FROM_C) {
    return [
      `Fever detected (${temperature.toFixed(1)}°C) despite no other symptoms — cannot classify as non-case.`,
    ]
  }
  const reasons = ['No symptoms confirmed present by clinical examination.']
  if (temperature === null) {
    reasons.push('No temperature recorded — no fever detected by officer assessment.')
  } else if (temperature >= HYPOTHERMIA_C) {
    // A reading of 35 still gets this line; 34.9 adds no line about temperature and leaves the
    // verdict as it is.
    reasons.push(`Temperature ${temperature.toFixed(1)}°C — within normal range.`)
  }
  // One key symptom that was never asked about is enough to leave this reason out.
  if (NON_CASE_KEY_SYMPTOMS.every(symptom => absent.includes(symptom))) {
    reasons.push('All key febrile/infectious symptoms confirmed absent by officer.')
  }
  return reasons
}

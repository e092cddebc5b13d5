/*
 * Turns a diagnosis ranked by the engine into what the screen shows of it: a sentence-by-sentence
 * account of the score, colours for scores and bands, and the catalogue's facts.
 * `buildDiseaseDetail` joins these into one object, while the smaller helpers can be used alone.
 * The catalogue is looked up at each call, and what it lacks becomes null or a neutral mark
 * instead of an error.
 */
import { pointsFor } from '@/engine/diseaseRecord'
import type { ScoredDiagnosis } from '@/engine/scorer/types'
import { signedPoints } from '@/records/numbers'
import { spaced } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { diseaseDisplayName, diseaseRecord } from './diseaseNames'

/**
 * Looked up by the exact score. Any other value, including the default 0, gets no sentence, so a
 * changed gate score in the engine needs a change here too.
 */
const GATE_SENTENCES = new Map([
  [12, 'Gate passed (+12).'],
  [-18, 'Gate soft-failed (-18) — not all required symptoms present.'],
  [-60, 'Gate hard-failed (-60) — a mandatory symptom was confirmed absent.'],
])

/**
 * The order here is the order of the sentences. `as const` keeps the names as literal keys, so
 * that each can index the score breakdown.
 */
const MODIFIER_SENTENCES = [
  ['syndrome_bonus', 'Syndrome match bonus: {points}.'],
  ['outbreak_bonus', 'Endemic / outbreak context: {points}.'],
  ['vaccination_modifier', 'Vaccination modifier: {points}.'],
  ['onset_modifier', 'Symptom-onset window modifier: {points}.'],
  ['absent_hallmark_penalty', 'Absent-hallmark penalty: {points}.'],
  ['contradiction_penalty', 'Contradicting-symptom penalty: {points}.'],
  ['override_boost', 'Triage override boost: {points}.'],
] as const

/**
 * Parts that are zero or missing are left out. A score of 72 without a percentage, with gate 12
 * and two symptoms worth 40, reads "Final score: 72/100. Gate passed (+12). Matched 2 symptom(s)
 * totalling +40 pts."
 */
export function scoreReasoningText(row: ScoredDiagnosis): string {
  const { final_score: score, probability_like_percent: percent, score_breakdown: parts } = row
  const { gate_score = 0, symptom_score, exposure_score, vhf_bleeding_gate } = parts
  const gate = GATE_SENTENCES.get(gate_score)
  const sentences = [
    percent === null
      ? tf('Final score: {score}/100.', { score })
      : tf('Final score: {score}/100 ({percent}% probability).', { score, percent }),
    gate && t(gate),
    symptom_score &&
      tf('Matched {n} symptom(s) totalling {points} pts.', {
        n: row.matched_symptoms.length,
        points: signedPoints(symptom_score),
      }),
    exposure_score &&
      tf('Matched {n} exposure(s) totalling {points} pts.', {
        n: row.matched_exposures.length,
        points: signedPoints(exposure_score),
      }),
    row.matched_hallmarks.length &&
      tf('{n} hallmark sign(s) recorded.', { n: row.matched_hallmarks.length }),
    ...MODIFIER_SENTENCES.map(
      ([part, text]) => parts[part] && tf(text, { points: signedPoints(parts[part]) }),
    ),
    vhf_bleeding_gate !== undefined &&
      tf('VHF gate demoted score by {points} (IDSR Annex 1A — fever AND bleeding both required).', {
        points: vhf_bleeding_gate,
      }),
  ]
  // Drops the undefined, false and 0 that skipped parts leave behind; a 0 would otherwise be
  // printed.
  return sentences.filter(Boolean).join(' ')
}

/** What the catalogue weighs a sign of the disease at; "·" when it does not. */
export function catalogueWeightText(kind: 'symptom' | 'exposure', code: string, id: string) {
  const record = diseaseRecord(id)
  const asSymptom = kind === 'symptom' && pointsFor(record?.symptom_weights, code)
  // A symptom without a symptom weight is tried as an exposure before the dot is shown. A weight
  // of 0 counts as none.
  return String(asSymptom || pointsFor(record?.exposure_weights, code) || '·')
}

/**
 * Both limits are inclusive: 60 is danger, 59 and 35 are warning, 34 is success.
 */
export function scoreTone(score: number): Tone {
  if (score >= 60) return 'danger'
  return score >= 35 ? 'warning' : 'success'
}

const BAND_TONES = new Map<string, Tone>([
  ['very_high', 'danger'],
  ['high', 'warning'],
  ['moderate', 'warning'],
  ['low', 'info'],
])

/**
 * A band that the map does not know is shown as neutral.
 */
export const bandTone = (band: string) => BAND_TONES.get(band) ?? 'neutral'

/** The band in capitals, in the display language. */
export const bandLabel = (band: string) => t(spaced(band).toUpperCase())

/**
 * Derived from the builder, so a field added there is part of the type at once.
 */
export type DiseaseDetail = ReturnType<typeof buildDiseaseDetail>

/** A ranked disease with what the catalogue knows of it. */
export function buildDiseaseDetail(row: ScoredDiagnosis) {
  // Null for a diagnosis without a catalogue record; the thresholds, incubation period and source
  // are then null, while the name is still formed from the id.
  const record = diseaseRecord(row.disease_id)
  return {
    ...row,
    name: diseaseDisplayName(row.disease_id),
    who_def: globalThis.DISEASES?.getWHOCaseDefinition?.(row.disease_id) ?? null,
    alert_threshold: record?.alert_threshold ?? null,
    epidemic_threshold: record?.epidemic_threshold ?? null,
    incubation_period_days: record?.incubation_period_days ?? null,
    idsr_source_ref: record?.idsr_source_ref ?? null,
    reasoning_text: scoreReasoningText(row),
  }
}

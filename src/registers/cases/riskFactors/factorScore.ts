/*
 * Rates a case from 0 to 100 and explains the rating in six rows. The score and the rows both
 * start from findingsOf and share factorPoints, so five of the factors agree between them; vital
 * signs are graded separately for each. Points come from lists of conditions in which the first
 * that holds counts, so the order within a list is part of the rule.
 */
import { percentOf, sumOf } from '@/records/numbers'
import { oneDecimal } from '@/records/temperature'
import { looseText, spaced } from '@/records/values'
import { t, tf, tn } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { type AssessedCase, type Findings, findingsOf } from './findings'

// A guide beside the recorded risk: it is shown, and never stored, sent or acted on.

/** `color` draws a bar or the ring; a number in it takes the `tone`, which can be read. */
export interface Band {
  color: string
  tone: Tone
}

export interface RiskFactorRow extends Band {
  label: string
  score: number
  max: number
  pct: number
  note: string
}

const RED: Band = { color: '#D32F2F', tone: 'danger' }
const ORANGE: Band = { color: '#F57C00', tone: 'warning' }
const AMBER: Band = { color: '#F9A825', tone: 'warning' }
const GREEN: Band = { color: '#388E3C', tone: 'success' }

/**
 * Keyed by the shortened syndrome code. A syndrome that is not listed scores 0.
 */
const SYNDROME_WEIGHTS = new Map([
  ['VHF', 15],
  ['MENINGITIS', 10],
  ['NEUROLOGICAL', 9],
  ['SARI', 8],
  ['AWD', 7],
  ['BLOODY_DIARRHEA', 7],
  ['RASH_FEVER', 5],
  ['ILI', 4],
  ['JAUNDICE', 4],
  ['OTHER', 2],
])

/** What goes with the first condition that holds. */
export function firstOf<T>(...steps: [holds: boolean, value: T][]) {
  // The values are worked out before the search, even those not chosen, so building one must not
  // fail when its condition is false. Gives undefined when nothing holds.
  return steps.find(([holds]) => holds)?.[1]
}

/**
 * Steps must run from the most severe down: with 37.5 ahead of 40, a temperature of 40.2 would get
 * 6 points instead of 20.
 */
const points = (...steps: [holds: boolean, points: number][]) => firstOf(...steps) ?? 0
const sum = (values: number[]) => sumOf(values, value => value)

function factorPoints({ celsius, yes, unknown, ...found }: Findings) {
  // An UNKNOWN answer counts for three tenths of its weight, rounded. A burial of weight 5 gives
  // 1.5 and so 2, a default weight of 3 gives 0.9 and so 1.
  const exposures = [
    ...yes.map(({ weight }) => weight),
    ...unknown.map(({ weight }) => Math.round((weight * 3) / 10)),
  ]
  // A missing temperature is NaN, meets no condition and scores 0. Symptoms reach their ceiling at
  // six; exposures of 8, 6, 6 and 5 add up to 25 and are cut to 16.
  return {
    temperature: points(
      [celsius >= 40, 20],
      [celsius >= 39, 16],
      [celsius >= 38.5, 12],
      [celsius >= 37.5, 6],
      [celsius < 35, 10],
    ),
    symptoms: Math.min(found.symptoms * 2, 12),
    exposures: Math.min(sum(exposures), 16),
    syndrome: SYNDROME_WEIGHTS.get(found.syndrome) ?? 0,
    emergency: found.emergency ? 10 : 0,
  }
}

/** From 0 to 100. */
export function caseFactorScore(held: AssessedCase) {
  const found = findingsOf(held)
  const { spo2, pulse, breaths, systolic } = found
  // SpO2 93, pulse 101, 25 breaths and a systolic of 99 give 8 + 2 + 4 + 3 = 17.
  const vitalSigns = [
    points([spo2 < 90, 15], [spo2 < 94, 8]),
    points([pulse > 130 || pulse < 40, 8], [pulse > 120 || pulse < 50, 5], [pulse > 100, 2]),
    points([breaths > 30 || breaths < 8, 8], [breaths > 24 || breaths < 12, 4]),
    points([systolic < 90, 6], [systolic < 100, 3]),
  ]
  // The factors can reach 73 and the vital signs 37, together 110, hence the ceiling.
  return Math.min(sum([...Object.values(factorPoints(found)), ...vitalSigns]), 100)
}

export function scoreBand(score: number) {
  // The limits belong to the band above them: 45 is orange, 44 amber.
  return firstOf([score >= 70, RED], [score >= 45, ORANGE], [score >= 20, AMBER]) ?? GREEN
}

function temperatureNote({ celsius }: Findings) {
  if (Number.isNaN(celsius)) return t('Not recorded')
  const values = { t: oneDecimal(celsius) }
  // From 35 up to just below 37.5 nothing holds, and the undefined result becomes the empty
  // default note in factorRow.
  return firstOf(
    [celsius >= 39, tf('High fever {t} C', values)],
    [celsius >= 38.5, tf('Fever {t} C', values)],
    [celsius >= 37.5, tf('Low-grade {t} C', values)],
    [celsius < 35, tf('Hypothermia {t} C', values)],
  )
}

/** The row has points of its own, so the rows need not add up to the score. */
function abnormalVitals({ spo2, pulse, breaths, systolic }: Findings) {
  // All four signs together make 20, which is cut to the 15 of the row.
  const signs: [points: number, note: string][] = [
    [points([spo2 < 90, 8], [spo2 < 94, 4]), `SpO2 ${spo2}%`],
    [points([pulse > 120 || pulse < 50, 4]), tf('Pulse {value}', { value: pulse })],
    [points([breaths > 30 || breaths < 8, 4]), tf('RR {value}', { value: breaths })],
    [points([systolic < 90, 4]), tf('BP {value}', { value: systolic })],
  ]
  // Also drops readings that were not taken, whose text would otherwise show NaN.
  const abnormal = signs.filter(([score]) => score > 0)
  return {
    score: Math.min(sum(abnormal.map(([score]) => score)), 15),
    note: abnormal.map(([, note]) => note).join(', '),
  }
}

function exposureNote({ yes, unknown, highTier }: Findings) {
  const counts = { y: yes.length, h: highTier.length, u: unknown.length }
  // High-tier answers are a part of the YES answers, not an addition to them.
  const positive = counts.h
    ? tf('{y} positive ({h} high-tier)', counts)
    : tf('{y} positive', counts)
  const parts = [counts.y && positive, counts.u && tf('{u} unknown (30% weight)', counts)]
  return parts.filter(Boolean).join(', ')
}

/**
 * The three numbers are the maximum and the lowest scores for red and for orange. Rows have no
 * amber, and equal limits, as for emergency signs, leave just red or green.
 */
function factorRow(
  label: string,
  score: number,
  [max, redFrom, orangeFrom]: [number, number, number],
  note = '',
): RiskFactorRow {
  const band = firstOf([score >= redFrom, RED], [score >= orangeFrom, ORANGE]) ?? GREEN
  return { label, score, max, pct: percentOf(score, max), ...band, note }
}

export function caseFactorBreakdown(held: AssessedCase): RiskFactorRow[] {
  const found = findingsOf(held)
  const { temperature, symptoms, exposures, syndrome, emergency } = factorPoints(found)
  const vitals = abnormalVitals(found)
  const symptomNote = found.symptoms
    ? tn(found.symptoms, '{n} symptom present', '{n} symptoms present')
    : ''
  // Shows the syndrome as recorded, so one that scores 0 is still named.
  const syndromeNote = spaced(looseText(held.syndrome_classification))
  const emergencyNote = emergency ? t('Present - immediate action required') : ''
  return [
    factorRow(t('Temperature'), temperature, [20, 12, 6], temperatureNote(found)),
    factorRow(t('Vital Signs'), vitals.score, [15, 8, 4], vitals.note),
    factorRow(t('Symptoms'), symptoms, [12, 8, 4], symptomNote),
    factorRow(t('Exposure Risk'), exposures, [16, 10, 5], exposureNote(found)),
    factorRow(t('Syndrome'), syndrome, [15, 10, 5], syndromeNote),
    factorRow(t('Emergency Signs'), emergency, [10, 10, 10], emergencyNote),
  ]
}

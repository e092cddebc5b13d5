/*
 * Computes how many points each kind of evidence gives one disease, and keeps the kinds apart so
 * that the caller can both sum and show them. The weights come from the disease record, while the
 * gate points, the default outbreak bonus and the penalty for a missing mandatory hallmark come
 * from the shared formula. Nothing is rounded to a final score or bounded here, and no disease is
 * excluded: even a failed gate is only a number in the sum. The functions hold no state, so
 * diseases can be weighed in any order.
 */
import type { ScoringFormula } from '../data/engineSettings'
import {
  type DiseaseGates,
  type Points,
  pointsFor,
  type ScoredDiseaseRecord,
} from '../diseaseRecord'
import { readFigure } from '../rules/figures'
import type { ScoringOptions } from './findings'
import type { ScoreBreakdown } from './types'

/** From this weight on, a hallmark is expected in every patient. */
const MANDATORY_HALLMARK_WEIGHT = 14
/** A contradicting sign counts half when it is confirmed absent, but only if it weighs more. */
const ABSENT_CONTRADICTION_LIMIT = -4

/**
 * `absent` holds signs that were ruled out. A sign in neither list is unknown, and only a
 * ruled-out sign can cause a hard gate failure or a hallmark penalty.
 */
export interface CaseFindings {
  present: readonly string[]
  absent: readonly string[]
  exposures: readonly string[]
  options: ScoringOptions
  /** Points of the fired triage overrides, by disease. */
  boosts: ReadonlyMap<string, number>
}

export interface DiseaseScore {
  score_breakdown: ScoreBreakdown
  matched_hallmarks: string[]
  matched_symptoms: string[]
  matched_exposures: string[]
}

/** Weighs one disease against the findings. The score is the plain sum of the breakdown. */
export function weighDisease(
  record: ScoredDiseaseRecord,
  findings: CaseFindings,
  formula: ScoringFormula,
): DiseaseScore {
  const { present, absent, exposures, options, boosts } = findings
  const { symptom_weights, exposure_weights, hallmarks } = record
  // The test is for non-zero points, so a code with a negative weight counts as matched too. A
  // code listed twice is kept twice and adds its points twice.
  const matchedSymptoms = present.filter(code => pointsFor(symptom_weights, code) !== 0)
  const matchedExposures = exposures.filter(code => pointsFor(exposure_weights, code) !== 0)
  // These hallmarks cost the flat penalty of the formula on top of what the record's own penalty
  // table takes for the same sign. A hallmark of weight 14 qualifies, one of 13 does not.
  const absentMandatoryHallmarks = absent.filter(
    code =>
      hallmarks.includes(code) && pointsFor(symptom_weights, code) >= MANDATORY_HALLMARK_WEIGHT,
  )
  // Undefined when no outbreak context was given, which counts as not being in an outbreak.
  const inOutbreak = options.outbreak_context?.includes(record.id)

  return {
    score_breakdown: {
      gate_score: gateScore(record.gates, present, absent, formula),
      symptom_score: totalPoints(symptom_weights, matchedSymptoms),
      exposure_score: totalPoints(exposure_weights, matchedExposures),
      syndrome_bonus: 0,
      outbreak_bonus: inOutbreak ? record.outbreak_bonus || formula.outbreak_bonus_default : 0,
      vaccination_modifier: vaccinationPoints(record, options.vaccination_history),
      onset_modifier: onsetPoints(record, options.clinical_context?.days_since_onset),
      absent_hallmark_penalty:
        totalPoints(record.absent_hallmark_penalties, absent) +
        absentMandatoryHallmarks.length * formula.absent_mandatory_hallmark_penalty,
      contradiction_penalty: contradictionPoints(record.negative_weights, present, absent),
      override_boost: boosts.get(record.id) ?? 0,
    },
    matched_hallmarks: matchedSymptoms.filter(code => hallmarks.includes(code)),
    matched_symptoms: matchedSymptoms,
    matched_exposures: matchedExposures,
  }
}

function totalPoints(table: Points, codes: readonly string[]): number {
  return codes.reduce((total, code) => total + pointsFor(table, code), 0)
}

function gateScore(
  gates: DiseaseGates,
  present: readonly string[],
  absent: readonly string[],
  formula: ScoringFormula,
): number {
  const isPresent = (code: string) => present.includes(code)
  // Comes first because a ruled-out key sign overrides the other requirements: the penalty is
  // returned even if all of them are met.
  if (gates.hard_fail_if_absent.some(code => absent.includes(code))) {
    return formula.gate_hard_fail_penalty
  }
  // A missing or empty list demands nothing, so it passes.
  const hasAll = gates.required_all?.every(isPresent) ?? true
  const hasAny =
    gates.soft_require_any !== undefined ||
    gates.required_any.length === 0 ||
    gates.required_any.some(isPresent)
  return hasAll && hasAny ? formula.gate_pass_bonus : formula.gate_soft_fail_penalty
}

function contradictionPoints(
  negativeWeights: Points,
  present: readonly string[],
  absent: readonly string[],
): number {
  // Starts from the full points of the contradicting signs that are present, then adds the reduced
  // points of those ruled out.
  return absent.reduce(
    (total, code) => {
      const points = pointsFor(negativeWeights, code)
      // Weights are negative, so rounding down makes the penalty heavier: -10 adds -5, -5 adds -3,
      // and -4 adds nothing.
      return points < ABSENT_CONTRADICTION_LIMIT ? total + Math.floor(points / 2) : total
    },
    totalPoints(negativeWeights, present),
  )
}

function vaccinationPoints(
  { vaccination_modifiers }: ScoredDiseaseRecord,
  history: ScoringOptions['vaccination_history'] = {},
): number {
  // Goes by the vaccines that the record lists, so others in the history have no effect, and the
  // points of several vaccines add up.
  return Object.entries(vaccination_modifiers).reduce(
    (total, [vaccine, points]) => total + pointsFor(points, history[vaccine] ?? ''),
    0,
  )
}

function onsetPoints({ onset_modifiers }: ScoredDiseaseRecord, daysSinceOnset: unknown): number {
  const days = readFigure(daysSinceOnset)
  if (days === null) return 0
  // Windows may overlap, and then the points of each one that holds the day are added.
  return Object.entries(onset_modifiers).reduce(
    (total, [window, points]) => (isInOnsetWindow(window, days) ? total + points : total),
    0,
  )
}

/** Windows read `days_since_onset_2_to_21` or `days_since_onset_7_or_more`. */
function isInOnsetWindow(window: string, days: number): boolean {
  // Both ends belong to the window: `2_to_21` holds day 2 and day 21. A name that fits neither
  // pattern matches no day.
  const range = /(\d+)_to_(\d+)/.exec(window)
  if (range) return days >= Number(range[1]) && days <= Number(range[2])
  const start = /(\d+)_or_more/.exec(window)
  return start !== null && days >= Number(start[1])
}

/*
 * Gives a declared disease a score of its own: the weights of the findings that count for it, plus
 * a fixed boost. The matching findings are collected once for symptoms and once for exposures, and
 * the same collections supply the score, the listed factors and the sentences, so these agree with
 * each other. An unknown disease gives null.
 */
import { type DiseaseRecord, type Points, pointsFor } from '../diseaseRecord'
import { bandForScore } from '../scorer/confidenceBands'
import type { OfficerOverrideExplanation } from '../scorer/types'

/**
 * Also the lowest score possible here, since only weights above zero are added to it.
 */
const OFFICER_BOOST = 30
const MAX_SCORE = 100

/** Wider than the engine's bands: the officer's own judgement counts for something. */
const OFFICER_BANDS = [
  { band: 'high', min_score: 70 },
  { band: 'moderate', min_score: 50 },
  { band: 'low', min_score: 30 },
  { band: 'minimal', min_score: 0 },
] as const

export const officerBand = (score: number) => bandForScore(OFFICER_BANDS, score)

/** Scores a declared disease by what was found, and says in plain lines how. */
export function buildOfficerOverrideExplanation(
  diseases: readonly DiseaseRecord[],
  id: string,
  present: readonly string[],
  exposures: readonly string[],
): OfficerOverrideExplanation | null {
  const record = diseases.find(disease => disease.id === id)
  if (!record) return null

  const symptoms = factorsOf(record.symptom_weights, present)
  const exposed = factorsOf(record.exposure_weights, exposures)
  // For example, symptoms worth 16 and 14 with no exposure give 30 + 0 + 30 = 60. Findings worth
  // more than 70 points no longer raise the score.
  const score = Math.min(MAX_SCORE, symptoms.points + exposed.points + OFFICER_BOOST)
  const band = officerBand(score)
  return {
    disease_id: id,
    disease_name: record.name,
    symptom_factors: symptoms.factors.map(({ code, weight }) => ({ symptom: code, weight })),
    exposure_factors: exposed.factors.map(({ code, weight }) => ({ exposure: code, weight })),
    base_symptom_score: symptoms.points,
    base_exposure_score: exposed.points,
    override_boost: OFFICER_BOOST,
    final_score: score,
    confidence_band: band,
    rationale: [
      `Officer-declared suspicion: ${record.name}.`,
      describeFactors('Symptoms', symptoms),
      describeFactors('Exposures', exposed),
      `Officer-override boost: +${OFFICER_BOOST} pts.`,
      `Final score: ${score}/100 (band: ${band}).`,
    ],
  }
}

interface Evidence {
  factors: { code: string; weight: number }[]
  points: number
}

/** The codes that speak for a disease, heaviest first. */
function factorsOf(weights: Points | undefined, codes: readonly string[]): Evidence {
  // Codes of zero or negative weight are dropped, so a finding can never lower the score. A code
  // listed twice counts twice. The sort works on a new array and leaves the caller's list in its
  // order.
  const factors = codes
    .map(code => ({ code, weight: pointsFor(weights, code) }))
    .filter(({ weight }) => weight > 0)
    .sort((a, b) => b.weight - a.weight)
  return { factors, points: factors.reduce((total, { weight }) => total + weight, 0) }
}

function describeFactors(kind: 'Symptoms' | 'Exposures', { factors, points }: Evidence): string {
  if (factors.length === 0) {
    return `No recorded ${kind.toLowerCase()} carry weight in this disease's catalog (0 pts).`
  }
  const list = factors.map(({ code, weight }) => `${code} +${weight}`).join(', ')
  return `${kind} scoring for this disease (${points} pts total): ${list}.`
}

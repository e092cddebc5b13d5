/*
 * Lays out the score of the leading disease as aligned lines of text. The parts of the score come
 * as label, points and an optional note, and a shared formatter pads the labels so that the values
 * start in one column. The notes explain a figure by its sign or size; nothing is added up here,
 * and the total is the one the row already carries.
 */
import { withSign } from '@/records/numbers'
import type { ReportedDiagnosis } from '../reportTexts/reportedAnswer'
import { listed, scoreBar } from '../reportTexts/wording'
import type { ScoreBreakdown } from '../scorer/types'
import type { CaseFacts } from './caseFacts'
import { bandOf, diagnosisName } from './labels'

/**
 * The longest label, "Absent hallmark penalty", takes 26 characters with its indent and colon, so
 * 27 leaves one space before the value. A longer label would push its value out of the column.
 */
const LABEL_WIDTH = 27
/**
 * Fixed text: the band printed before it comes from the row, so these limits have to be kept in
 * step with the scorer by hand.
 */
const BAND_LEGEND = '(Very High ≥70 | High ≥55 | Moderate ≥40 | Low ≥25 | Minimal <25)'

export const reportScoreBar = (score: number) => scoreBar(score, 20)

/** The points of the leading disease, one line for each part of its score. */
export function scoreTable(row: ReportedDiagnosis, facts: CaseFacts): string[] {
  const { final_score, probability_like_percent } = row
  return [
    `Score breakdown for ${diagnosisName(row)} [${row.disease_id}]:`,
    ...partsOfScore(row, facts).map(([label, points, note]) =>
      line(label, `${points}  pts${note ? `  (${note})` : ''}`),
    ),
    `  ${'─'.repeat(61)}`,
    line('FINAL SCORE', `${final_score}/100   [${reportScoreBar(final_score)}]`),
    line('Confidence band', `${bandOf(row).toUpperCase()}  ${BAND_LEGEND}`),
    line(
      'Probability-like %',
      `${probability_like_percent ?? 0}% of the total score mass among the top 5 candidates`,
    ),
  ]
}

/**
 * "Gate score" becomes 13 characters with indent and colon and gets 14 spaces, so its points start
 * at the same column as the others.
 */
const line = (label: string, value: string) => `  ${label}:`.padEnd(LABEL_WIDTH) + value

function partsOfScore(
  row: ReportedDiagnosis,
  { syndrome, firedRules }: CaseFacts,
): [label: string, points: string, note?: string][] {
  // A reportable event is scored otherwise and has none of these parts.
  const breakdown: Partial<ScoreBreakdown> = row.score_breakdown ?? {}
  // The gate score and the vaccination modifier have no default on purpose: signedIfScored needs
  // undefined to tell a part that was never scored from one that scored zero.
  const {
    gate_score,
    symptom_score = 0,
    exposure_score = 0,
    syndrome_bonus = 0,
    outbreak_bonus = 0,
    vaccination_modifier,
    absent_hallmark_penalty = 0,
    contradiction_penalty = 0,
    override_boost = 0,
  } = breakdown
  // Bonuses go through withSign to get their plus. The two penalties are printed as they are,
  // since a negative number brings its own minus and an unused penalty should read 0, not +0.
  return [
    ['Gate score', signedIfScored(gate_score), gateNote(gate_score)],
    [
      'Symptom score',
      withSign(symptom_score),
      'sum of LR-calibrated weights for each matched symptom',
    ],
    ['Exposure score', withSign(exposure_score), 'epidemiological exposure signals matched'],
    [
      'Syndrome bonus',
      withSign(syndrome_bonus),
      syndrome_bonus > 0
        ? `WHO syndrome "${syndrome.syndrome}" matches this disease's syndrome profile`
        : 'syndrome not matched — 0 bonus',
    ],
    [
      'Outbreak bonus',
      withSign(outbreak_bonus),
      outbreak_bonus > 0
        ? `travel to endemic country confirmed — ${diagnosisName(row)} endemic in visited region`
        : 'no endemic country travel detected',
    ],
    ['Vaccination modifier', signedIfScored(vaccination_modifier)],
    [
      'Absent hallmark penalty',
      `${absent_hallmark_penalty}`,
      absent_hallmark_penalty < 0
        ? 'mandatory hallmark symptom(s) confirmed absent'
        : 'no absent-hallmark penalties applied',
    ],
    [
      'Contradiction penalty',
      `${contradiction_penalty}`,
      contradiction_penalty < 0
        ? 'symptoms present that argue clinically against this disease'
        : 'no contradicting symptoms present',
    ],
    [
      'Override boost',
      withSign(override_boost),
      override_boost === 0
        ? 'no override rules triggered'
        : `triage override rule(s) fired: ${listed(firedRules)}`,
    ],
  ]
}

/** A part that was never scored reads 0, one that gave no points +0. */
const signedIfScored = (points?: number) => (points === undefined ? '0' : withSign(points))

/**
 * Tells the outcome from the points alone: +12 passes, −60 or less is a hard fail, and a value in
 * between, such as −18, is a soft fail. The figures in the notes are plain text and do not follow
 * a change in the scorer.
 */
function gateNote(score = 0): string {
  if (score >= 12) return 'PASS — required symptoms present'
  if (score <= -60) return 'HARD FAIL — mandatory symptom confirmed absent → −60'
  return 'SOFT FAIL — required symptom group not met → −18'
}

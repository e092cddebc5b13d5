/*
 * Lists the parts of a diagnosis's score, one line each and in a fixed order, with the final score
 * last. The table couples each label with the field it reads and the function that writes its
 * sign, so a new part needs just one more row.
 */
import { withSign } from '@/records/numbers'
import type { ReportedDiagnosis } from '../../reportTexts/reportedAnswer'
import type { ScoreBreakdown } from '../../scorer/types'

/**
 * Only a real gain gets a plus: 5 becomes "+5", 0 stays "0", and a negative figure keeps its own
 * minus.
 */
const gain = (points: number) => (points > 0 ? `+${points}` : `${points}`)

/** The labels end in blanks, so that the figures stand in one column. */
const COMPONENTS: [label: string, part: keyof ScoreBreakdown, write: (points: number) => string][] =
  [
    ['Gate Analysis:         ', 'gate_score', withSign],
    ['Symptom Contributions: ', 'symptom_score', withSign],
    ['Exposure Signals:      ', 'exposure_score', withSign],
    ['Syndrome Bonus:         ', 'syndrome_bonus', gain],
    ['Outbreak Context:       ', 'outbreak_bonus', gain],
    ['Absent Hallmarks:       ', 'absent_hallmark_penalty', String],
    ['Contradictions:         ', 'contradiction_penalty', String],
    ['Triage Override Boost:  ', 'override_boost', gain],
    ['Vaccination Modifier:   ', 'vaccination_modifier', String],
    ['Onset Modifier:         ', 'onset_modifier', String],
  ]

export function scoreBreakdownLines({ score_breakdown, final_score }: ReportedDiagnosis): string[] {
  // A reportable event is scored otherwise and has none of these parts.
  const points: Partial<ScoreBreakdown> = score_breakdown ?? {}
  // A part that is missing is written as 0, so the table keeps all its rows even for a diagnosis
  // without a breakdown.
  return [
    '── SCORE BREAKDOWN ──────────────────────────────────',
    ...COMPONENTS.map(([label, part, write]) => `${label}${write(Number(points[part] ?? 0))} pts`),
    `FINAL (clamped 0–100): ${final_score} pts`,
  ]
}

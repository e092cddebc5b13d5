/*
 * Compares the ranked diseases with the leading one and then explains why others from the
 * catalogue fell out. Ranked rows are rendered one by one with their score components and their
 * gap to the top; unranked or low-scoring records are tested again against the recorded symptoms
 * to find reasons. The ranking half cuts by position and the exclusion half by score, so one
 * disease can appear in both. The section is dropped for a non-case and when there is no second
 * disease to compare.
 */
import { withSign } from '@/records/numbers'
import { type DiseaseRecord, pointsFor } from '../../diseaseRecord'
import type { ReportedDiagnosis } from '../../reportTexts/reportedAnswer'
import { listed } from '../../reportTexts/wording'
import type { ScoreBreakdown } from '../../scorer/types'
import type { CaseFacts, SectionWriter } from '../caseFacts'
import { bandOf, diagnosisName, symptomLabel, symptomLabels, tierLabel } from '../labels'
import { reportScoreBar } from '../scoreTable'

const SHOWN_ROWS = 5
const SHOWN_EXCLUSIONS = 5
/** Below this score a ranked disease counts as excluded. */
const EXCLUDED_BELOW = 15
/** A sign speaks against a disease when its weight is below this. */
const CONTRADICTION_BELOW = -4

/**
 * The order here is the order in the printed line. The keys are tied to the breakdown type, so a
 * renamed score part shows up as a compile error.
 */
const COMPONENTS: [label: string, part: keyof ScoreBreakdown][] = [
  ['gate', 'gate_score'],
  ['symptoms', 'symptom_score'],
  ['exposures', 'exposure_score'],
  ['syndrome', 'syndrome_bonus'],
  ['outbreak', 'outbreak_bonus'],
  ['absent hallmarks', 'absent_hallmark_penalty'],
  ['contradictions', 'contradiction_penalty'],
  ['override', 'override_boost'],
]

/** Why the other diseases came behind the leading one, or fell out. */
export const differentialDiagnosis: SectionWriter = facts => {
  const { isNonCase, rows, topRow, diseases } = facts
  if (isNonCase || !topRow || rows.length < 2) return null

  // Worked out once, because both the heading paragraph and the closing bullets depend on it, and
  // an empty list must leave out both.
  const exclusions = excludedDiseases(facts)
  return {
    id: 'differential_diagnosis',
    title: '7. COMPLETE DIFFERENTIAL DIAGNOSIS',
    severity: 'moderate',
    paragraphs: [
      `The engine scored all ${diseases.length} diseases in the database simultaneously. Below is the differential of the top candidates, with the reason why each ranked as it did against the primary signal: the reasoning that a clinical specialist would apply, made transparent. Haemorrhagic fevers rank only once bleeding is recorded: an early one can be missing from this list.`,
      ...(exclusions.length > 0
        ? [`DISEASES EFFECTIVELY EXCLUDED BY THE ENGINE (${exclusions.length} examples):`]
        : []),
    ],
    bullets: [
      ...rows
        .slice(0, SHOWN_ROWS)
        .flatMap((row, index) => renderDifferentialRow(row, index, topRow)),
      ...exclusions.flatMap(record => exclusionLine(record, facts)),
    ],
  }
}

function renderDifferentialRow(
  row: ReportedDiagnosis,
  index: number,
  topRow: ReportedDiagnosis,
): string[] {
  const { final_score, matched_hallmarks, matched_exposures } = row
  const bullets = [
    `\n  RANK ${index + 1}: ${diagnosisName(row)} — Score ${final_score}/100 (${bandOf(row).toUpperCase()})`,
    `    IHR Classification: ${tierLabel(row.priority_tier)}`,
    `    Score: ${reportScoreBar(final_score)}`,
    `    Components: ${componentsText(row.score_breakdown)}`,
  ]
  // Hallmarks and exposures get a line only when something matched, so no label is printed with
  // nothing behind it.
  if (matched_hallmarks.length > 0) {
    bullets.push(`    Hallmarks matched: ${symptomLabels(matched_hallmarks)}`)
  }
  if (matched_exposures.length > 0) {
    bullets.push(`    Exposures matched: ${listed(matched_exposures)}`)
  }
  // The first row is the leading disease itself, and a gap to itself would mean nothing.
  if (index > 0) bullets.push(`    → ${gapText(row, topRow)}`)
  return bullets
}

/**
 * The default covers a row that carries no breakdown, which then ends in the baseline wording.
 */
function componentsText(breakdown: Partial<ScoreBreakdown> = {}): string {
  // Missing parts and zeros are dropped. A breakdown whose only points are gate 12, outbreak 18
  // and override −10 yields three parts, in the order of the table above.
  const parts = COMPONENTS.flatMap(([label, part]) => {
    const points = breakdown[part]
    return typeof points === 'number' && points !== 0 ? [`${label} ${withSign(points)}`] : []
  })
  // Joining no parts gives an empty string, which is falsy and so triggers the fallback.
  return parts.join(' | ') || 'minimal score from baseline'
}

/**
 * Relies on the top row having the highest score; a negative gap would end up in the last wording,
 * which speaks of similar diseases.
 */
function gapText(row: ReportedDiagnosis, topRow: ReportedDiagnosis): string {
  const gap = topRow.final_score - row.final_score
  const ranked = `Ranked below ${diagnosisName(topRow)} by`
  // Both limits are exclusive: 21 points are significant, 20 are only meaningful, and 8 already
  // count as too close to tell apart.
  if (gap > 20) {
    return `${ranked} ${gap} points. This gap is clinically significant — a ${gap}-point difference represents strong discriminatory evidence in favour of the primary diagnosis.`
  }
  if (gap > 8) {
    return `${ranked} ${gap} points. This gap is meaningful but not conclusive. The ${diagnosisName(row)} diagnosis cannot be excluded on clinical grounds alone without laboratory testing.`
  }
  return `${ranked} only ${gap} point${gap > 1 ? 's' : ''}. These diagnoses have VERY SIMILAR clinical presentations. Laboratory differentiation is essential — they cannot be distinguished at bedside.`
}

function excludedDiseases({ present, rows, diseases }: CaseFacts): DiseaseRecord[] {
  // With no symptom present, each disease with a required group would fail it, and the reasons
  // would tell nothing about the single disease.
  if (present.length === 0) return []
  // A disease counts as excluded when it is missing from the rows or scored below 15, so 12 points
  // are excluded and 15 are not. The examples are the first in catalogue order, not the nearest
  // misses.
  const ranked = rows.filter(({ final_score }) => final_score >= EXCLUDED_BELOW)
  return diseases
    .filter(({ id }) => !ranked.some(({ disease_id }) => disease_id === id))
    .slice(0, SHOWN_EXCLUSIONS)
}

/** Nothing for a disease that only scored low. */
function exclusionLine(record: DiseaseRecord, { present, absent }: CaseFacts): string[] {
  // A record may have no gates, or only one kind; empty defaults let the checks below run without
  // special cases.
  const { required_any: required = [], hard_fail_if_absent: mandatory = [] } = record.gates ?? {}
  // A mandatory symptom counts against the disease only when the officer marked it absent. One
  // that was simply not recorded gives no reason here, unlike the required group below, which
  // fails whenever none of its symptoms is present.
  const missing = mandatory.filter(symptom => absent.includes(symptom))
  // The limit is exclusive: a present symptom with a weight of −5 contradicts the disease, one
  // with −4 does not.
  const contradictions = present.filter(
    symptom => pointsFor(record.negative_weights, symptom) < CONTRADICTION_BELOW,
  )

  const reasons: string[] = []
  if (missing.length > 0) {
    reasons.push(`HARD FAIL — ${symptomLabels(missing)} confirmed absent (−60 pts)`)
  }
  // The length check matters: `some` on an empty list is false, so without it a disease that
  // requires nothing would be reported as failing its requirement. One present symptom out of the
  // group is enough to meet it.
  if (required.length > 0 && !required.some(symptom => present.includes(symptom))) {
    reasons.push(
      `Required symptoms (${required.map(symptomLabel).join('/')}) not present (−18 pts)`,
    )
  }
  if (contradictions.length > 0) reasons.push(`Contradicted by: ${symptomLabels(contradictions)}`)
  return reasons.length > 0 ? [`  ${record.name} — EXCLUDED: ${reasons.join(' | ')}`] : []
}

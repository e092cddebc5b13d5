/*
 * Explains in the report how the leading disease reached its score. The writer collects blocks,
 * each a heading paragraph with its bullets: first the score table, then gates, hallmarks, triage
 * rules and distinguishing features. A helper returns null when the case gives it nothing to tell,
 * and the writer drops those blocks before it splits the rest into the section's two lists. Points
 * and names are read from the diagnosis row and the disease record; nothing is scored again here.
 */
import { spaced } from '@/records/values'
import { ENGINE_SETTINGS } from '../../data/engineSettings'
import { type DiseaseRecord, pointsFor } from '../../diseaseRecord'
import { byLimit } from '../../reportTexts/byLimit'
import type { ReportedDiagnosis } from '../../reportTexts/reportedAnswer'
import { TEXTBOOK } from '../../reportTexts/wording'
import type { CaseFacts, SectionWriter } from '../caseFacts'
import { diagnosisName, symptomLabel, symptomLabels } from '../labels'
import { scoreTable } from '../scoreTable'
import { triageRuleText } from '../triageRuleTexts'

/** A heading and the lines that belong to it. */
interface Block {
  paragraph: string
  bullets: string[]
}

/** How the leading disease came by its score. */
export const scoringMethodology: SectionWriter = facts => {
  const { isNonCase, topRow, topRecord, diseases } = facts
  // Without a leading disease there is no score to explain, so the writer returns null instead of
  // a section. The check also lets the code below use topRow without further tests.
  if (isNonCase || !topRow) return null

  const name = diagnosisName(topRow)
  const score = topRow.final_score
  const blocks = [
    {
      paragraph: `${ENGINE_SETTINGS.name} scored ${diseases.length} diseases at once with the additive formula "${ENGINE_SETTINGS.formula.description}", clamped to [0, 100]. The top result for this traveller is ${name} with a final score of ${score}/100.`,
      bullets: scoreTable(topRow, facts),
    },
    gates(name, topRecord, facts),
    hallmarks(name, topRecord, topRow),
    firedRules(facts),
    distinguishers(name, topRecord),
  ].filter(block => block !== null)

  // Paragraphs and bullets go into separate lists, each in block order, so a bullet loses its
  // place beside its own heading. The severity limits 40 and 60 are the scores at which verdict.ts
  // changes its verdict too.
  return {
    id: 'scoring_methodology',
    title: '3. SCORING ENGINE METHODOLOGY — DETAILED BREAKDOWN',
    severity: byLimit(score, { 0: 'moderate', 40: 'high', 60: 'critical' }),
    paragraphs: blocks.map(({ paragraph }) => paragraph),
    bullets: blocks.flatMap(({ bullets }) => bullets),
  }
}

function gates(
  name: string,
  record: DiseaseRecord | undefined,
  { present, absent }: CaseFacts,
): Block | null {
  if (!record?.gates) return null
  const { hard_fail_if_absent: mandatory, required_any: required } = record.gates
  const bullets: string[] = []

  if (mandatory.length > 0) {
    bullets.push(`  Hard-fail symptoms (confirmed absent → −60 pts): ${symptomLabels(mandatory)}`)
    // Only symptoms confirmed absent count. A mandatory symptom that is in neither list, because
    // nobody answered for it, triggers nothing.
    const missing = mandatory.filter(symptom => absent.includes(symptom))
    if (missing.length > 0) {
      bullets.push(
        `  HARD FAIL TRIGGERED for: ${symptomLabels(missing)} — this disease has been effectively excluded`,
      )
    }
  }
  if (required.length > 0) {
    // One present symptom is enough: with three listed and one present the gate is met, and the
    // line names just that one. The −18 is fixed text, as is the −60 above.
    const met = required.filter(symptom => present.includes(symptom))
    bullets.push(
      `  Required (any): ${required.map(symptomLabel).join(' OR ')}`,
      `  → ${met.length > 0 ? `MET by: ${symptomLabels(met)}` : 'NOT MET — soft fail (−18)'}`,
    )
  }
  return {
    paragraph: `GATE ANALYSIS: Gates are the most deterministic part of the engine: each disease declares the symptoms that it needs to stay in consideration. For ${name}:`,
    bullets,
  }
}

function hallmarks(
  name: string,
  record: DiseaseRecord | undefined,
  { matched_hallmarks }: ReportedDiagnosis,
): Block | null {
  // The matched symptoms come from the diagnosis row but their weights from the disease record,
  // which may be undefined; the optional chain below passes that on to pointsFor.
  if (matched_hallmarks.length === 0) return null
  return {
    paragraph: `HALLMARK SYMPTOMS MATCHED: Hallmarks are the pathognomonic or near-pathognomonic signs that best set a disease apart. Each match adds its weight and shows that the picture follows the canonical presentation of the disease in ${TEXTBOOK}, and in WHO AFRO IDSR 2021.`,
    bullets: matched_hallmarks.map(
      symptom =>
        `  Present: ${symptomLabel(symptom)} — weight: +${pointsFor(record?.symptom_weights, symptom)} pts (hallmark for ${name})`,
    ),
  }
}

function firedRules({ firedRules }: CaseFacts): Block | null {
  // Inside this function the name firedRules means the list taken from the facts, not the function
  // itself.
  if (firedRules.length === 0) return null
  return {
    paragraph:
      'TRIAGE OVERRIDE RULES FIRED: These rules run before the probabilistic scoring. They give or take fixed points where the signs match a known clinical emergency, and derive from the protocol triggers of WHO AFRO IDSR and the decision instrument of IHR Annex 2.',
    bullets: firedRules.map(rule => `  [${spaced(rule).toUpperCase()}] ${triageRuleText(rule)}`),
  }
}

function distinguishers(name: string, record: DiseaseRecord | undefined): Block | null {
  if (!record?.key_distinguishers?.length) return null
  return {
    paragraph: `CLINICAL DISTINGUISHING FEATURES for ${name} (disease profile from ${TEXTBOOK}, and WHO AFRO IDSR 2021):`,
    bullets: record.key_distinguishers.map(text => `  ▸ ${text}`),
  }
}

/*
 * Writes the sections that explain the leading diseases. Each ranked row is matched with its
 * catalogue record: the row supplies the score, the band and the tests, the record supplies the
 * medical knowledge. The helpers return plain lines, possibly none, which are joined into the
 * bullets of one section.
 */
import { spaced } from '@/records/values'
import { FATALITY_WITH_TREATMENT } from '../../data/treatedFatality'
import type { DiseaseRecord } from '../../diseaseRecord'
import { findRecord } from '../../reportTexts/diseaseRecords'
import type { ReportedDiagnosis } from '../../reportTexts/reportedAnswer'
import { scoreBar, TEXTBOOK } from '../../reportTexts/wording'
import type { ConfidenceBandName } from '../../scorer/types'
import { nameOf, type ReportFacts } from '../reportFacts'
import type { ClinicalIntelligenceSection } from '../types'
import { caseDefinitionLines } from './caseDefinition'
import { describeConfidenceBand } from './confidenceBand'
import { narrateExposureEvidence } from './exposureEvidence'
import { narrateGates } from './gates'
import { narrateIncubation } from './incubation'
import { compareWithNext } from './rankingMargin'
import { scoreBreakdownLines } from './scoreBreakdown'
import { narrateSymptomEvidence } from './symptomEvidence'

const SHOWN_ROWS = 5

/**
 * Typed over all bands, so a new band needs a level before this compiles. A row without a band is
 * shown as low.
 */
const LEVELS: Record<ConfidenceBandName, ClinicalIntelligenceSection['level']> = {
  very_high: 'critical',
  high: 'high',
  moderate: 'medium',
  low: 'low',
  minimal: 'low',
}

/** One section for each leading disease. One without a record leaves a gap in the numbers. */
export function diseaseAnalyses(facts: ReportFacts): ClinicalIntelligenceSection[] {
  if (facts.isNonCase) return []
  // The cut comes before the lookup, so a row without a record is not replaced by the sixth one.
  // The rank is the place in the full list: if the first row has no record, the second is still
  // number 2.
  return facts.rows.slice(0, SHOWN_ROWS).flatMap((row, index) => {
    const record = findRecord(facts.diseases, row.disease_id)
    return record ? analyseDisease(row, record, index + 1, facts) : []
  })
}

function analyseDisease(
  row: ReportedDiagnosis,
  record: DiseaseRecord,
  rank: number,
  facts: ReportFacts,
): ClinicalIntelligenceSection {
  const { present, visited, outbreakContext } = facts
  // The denied signs depend on the disease, since some are not held against it. Using one common
  // list would tell of penalties that were not applied.
  const absent = facts.absentFor(record.id)
  const name = nameOf(facts.diseases, row)
  const band = row.confidence_band?.toUpperCase() ?? 'N/A'
  return {
    id: `disease_${rank}`,
    title: `#${rank} RANK ${rank}: ${name.toUpperCase()} [Score: ${row.final_score}/100, ${band}]`,
    level: row.confidence_band ? LEVELS[row.confidence_band] : 'low',
    body: `Disease analysis for ${name}. WHO category: ${row.ihr_category ?? 'N/A'}. Priority tier: ${spaced(row.priority_tier ?? 'N/A')}. ${record.who_basis ? `Evidence basis: ${record.who_basis}` : ''}`,
    bullets: [
      `TOTAL SCORE: ${scoreBar(row.final_score, 10)}`,
      `Confidence Band: ${band} — ${describeConfidenceBand(row.confidence_band, row.cfr_pct)}`,
      ...fatalityLine(row, record),
      incubationLine(record),
      '',
      ...scoreBreakdownLines(row),
      '',
      ...block(narrateGates(record, present, absent, row.score_breakdown?.gate_score)),
      ...block(narrateSymptomEvidence(record, present, absent)),
      ...block(narrateExposureEvidence(record, row.matched_exposures, outbreakContext, visited)),
      ...block(narrateIncubation(record, visited)),
      ...block(distinguisherLines(record)),
      ...block(caseDefinitionLines(record)),
      ...withHeading('RECOMMENDED LABORATORY INVESTIGATIONS:', row.recommended_tests),
      ...(rank === 1 ? compareWithNext(facts) : []),
    ],
  }
}

/** Lines with an empty one behind them, if there are any. */
const block = (lines: string[]) => (lines.length > 0 ? [...lines, ''] : [])

/**
 * A missing or empty list gives no lines, so a heading never stands alone.
 */
const withHeading = (heading: string, items: readonly string[] = []) =>
  items.length > 0 ? [heading, ...items.map(item => `  • ${item}`)] : []

const distinguisherLines = ({ key_distinguishers }: DiseaseRecord) =>
  withHeading(`KEY CLINICAL DISTINGUISHERS (${TEXTBOOK}; WHO fact sheet):`, key_distinguishers)

function fatalityLine({ cfr_pct }: ReportedDiagnosis, { id }: DiseaseRecord): string[] {
  // Tests for null and undefined rather than for a falsy value, so that a rate of 0 is still
  // written.
  if (cfr_pct === null || cfr_pct === undefined) return []
  // The rate of a listed disease already assumes treatment, and the text has to say so, or the
  // figures of two diseases would seem comparable.
  const basis = FATALITY_WITH_TREATMENT.includes(id)
    ? 'with treatment'
    : 'without treatment, in resource-limited settings'
  return [`Case Fatality Rate: ${cfr_pct}% (${basis})`]
}

function incubationLine({ incubation_days: window }: DiseaseRecord): string {
  if (!window) return 'Incubation Period: N/A'
  // `||` also replaces an empty typical value, which `??` would leave as a blank.
  return `Incubation Period: ${window.min}–${window.max} days (typical: ${window.typical || 'N/A'})`
}

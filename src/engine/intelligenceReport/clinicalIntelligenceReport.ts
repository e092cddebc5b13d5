/*
 * Turns the engine's answer and the case context into a written report. The inputs, either of
 * which may be missing, are first read into one set of facts, and every section writer, the
 * summary and the plain text work from these. The plain text comes last because it also needs the
 * finished sections.
 */
import type { ReportedAnswer } from '../reportTexts/reportedAnswer'
import { diseaseAnalyses } from './disease/diseaseAnalyses'
import { plainText } from './plainText'
import { type IntelligenceCatalogue, readReportFacts, type SectionWriter } from './reportFacts'
import { dataQuality } from './sections/dataQuality'
import { executiveSummary } from './sections/executiveSummary'
import { exposureProfile } from './sections/exposureProfile'
import { methodology } from './sections/methodology'
import { notificationRouting } from './sections/notificationRouting'
import { recommendedActions } from './sections/recommendedActions'
import { syndromeClassification } from './sections/syndromeClassification'
import { travelAnalysis } from './sections/travelAnalysis'
import { describeTriageOverride } from './sections/triageOverrides'
import { vitalSigns } from './sections/vitalSigns'
import { summarize } from './summary'
import type { ClinicalIntelligenceContext, ClinicalIntelligenceReport } from './types'

/**
 * The order here is the order in the report. A writer may return one section, several or nothing.
 */
const SECTIONS: SectionWriter[] = [
  executiveSummary,
  notificationRouting,
  ({ firedRules }) => describeTriageOverride(firedRules),
  syndromeClassification,
  diseaseAnalyses,
  vitalSigns,
  travelAnalysis,
  exposureProfile,
  recommendedActions,
  dataQuality,
  methodology,
]

/** Writes up the engine's answer for a case, with the evidence for each disease it ranked. */
export function buildClinicalReport(
  catalogue: IntelligenceCatalogue,
  answer?: ReportedAnswer | null,
  context?: ClinicalIntelligenceContext | null,
): ClinicalIntelligenceReport {
  // One reading of the clock serves both the id and the time stamp, so the two cannot disagree.
  const now = new Date()
  const generatedAt = now.toISOString()
  const facts = readReportFacts(catalogue, answer, context)
  // `flatMap` spreads the several disease sections into the list, and the empty array drops a
  // writer that returned nothing.
  const sections = SECTIONS.flatMap(writeSection => writeSection(facts) ?? [])
  return {
    report_id: `RPT-${now.getTime()}-${randomCharacters(5)}`,
    generated_at: generatedAt,
    algorithm_version: facts.engineName,
    intelligence_version: 'Ridurodu_zavorazirazu v1.0.0',
    alert_level: facts.alertLevel,
    sections,
    summary: summarize(facts),
    plain_text: plainText(sections, facts, generatedAt),
  }
}

const ID_CHARACTERS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'

function randomCharacters(count: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(count))
  // The remainder turns a byte into an index from 0 to 35: 200 % 36 is 20, which picks K.
  return Array.from(bytes, byte => ID_CHARACTERS.charAt(byte % ID_CHARACTERS.length)).join('')
}

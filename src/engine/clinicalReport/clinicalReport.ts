/*
 * Builds the complete report of a case from the engine's answer and the officer's input. The facts
 * are read once, with their defaults filled in, and that one object then goes to the verdict, the
 * section writers and the message texts, so they agree on what is missing. The printable text
 * comes last because it is made from the finished sections.
 */
import type { ReportedAnswer } from '../reportTexts/reportedAnswer'
import { type ReportCatalogue, readCaseFacts, type SectionWriter } from './caseFacts'
import { briefText, notificationText, smsText } from './messages'
import { printableText } from './printableText'
import { clinicalPresentation } from './sections/clinicalPresentation'
import { dataQuality } from './sections/dataQuality'
import { differentialDiagnosis } from './sections/differentialDiagnosis'
import { executiveSummary } from './sections/executiveSummary'
import { exposureAnalysis } from './sections/exposureAnalysis'
import { internationalFramework } from './sections/internationalFramework'
import { officerOverride } from './sections/officerOverride'
import { requiredActions } from './sections/requiredActions'
import { scoringMethodology } from './sections/scoringMethodology'
import { travelContext } from './sections/travelContext'
import type { ClinicalReport, ClinicalReportInput } from './types'
import { judge } from './verdict'

/** In the order of their numbers; a section that is left out leaves a gap. */
const SECTIONS: SectionWriter[] = [
  executiveSummary,
  clinicalPresentation,
  scoringMethodology,
  travelContext,
  exposureAnalysis,
  internationalFramework,
  differentialDiagnosis,
  requiredActions,
  dataQuality,
  officerOverride,
]

/** Tells in words what the engine made of a case, and what is to be done. */
export function generateClinicalReport(
  catalogue: ReportCatalogue,
  answer?: ReportedAnswer | null,
  input?: ClinicalReportInput | null,
): ClinicalReport {
  const facts = readCaseFacts(catalogue, answer, input)
  // Taken once, so that the notification, the printed header and generated_at carry the same
  // instant; the tests compare them as strings.
  const generatedAt = new Date().toISOString()
  const { verdict, headline, colour } = judge(facts)
  // An empty array makes flatMap drop a section whose writer returned null. The titles carry their
  // own numbers, so nothing is renumbered.
  const sections = SECTIONS.flatMap(writeSection => {
    const section = writeSection(facts)
    return section ? [{ ...section, icon: '' }] : []
  })
  return {
    verdict,
    headline,
    risk_color: colour,
    sections,
    summary_brief: briefText(facts),
    ihr_notification_text: notificationText(facts, generatedAt),
    sms_alert: smsText(facts),
    printable_text: printableText(sections, facts.poe, generatedAt),
    generated_at: generatedAt,
  }
}

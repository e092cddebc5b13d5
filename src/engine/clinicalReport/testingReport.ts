import { engine } from '../intelligence/testingEngine'
import type { ReportedAnswer } from '../reportTexts/reportedAnswer'
import type { ClinicalReportInput } from './types'

/** One section of the report, with its bullets as one text. */
export function sectionOf(
  id: string,
  answer: ReportedAnswer = {},
  input: ClinicalReportInput = {},
) {
  const section = engine.generateClinicalReport(answer, input).sections.find(s => s.id === id)
  return section && { ...section, text: section.bullets.join('\n') }
}

/*
 * Sorts the exposure answers into confirmed, denied and unknown, and tells what each group means
 * for the diseases. Confirmed answers are described in full from the exposure catalogue, the first
 * few denied ones by the diseases they make less likely, and unknown ones only by their number.
 * The count of confirmed answers alone sets the severity.
 */
import type { ExposureAnswer } from '../../exposures/exposureCatalogue'
import { byLimit } from '../../reportTexts/byLimit'
import { listed } from '../../reportTexts/wording'
import type { SectionWriter } from '../caseFacts'
import { answersWith } from '../exposureAnswers'
import { exposureLabel } from '../labels'

/**
 * Limits the answers that are looked at, not the lines printed. Among six denials the sixth is
 * ignored, even when one of the first five yields no line.
 */
const SHOWN_DENIALS = 5

const METHOD =
  "Structured exposure questioning is the second strongest signal at a point of entry, after travel history (WHO IDSR methodology). The questionnaire used the exposure catalogue (version 2.0, covering 20 WHO-aligned exposure categories with explicit engine-code mapping). Each YES answer becomes one or more engine signals in the diseases' exposure weights."

const NONE_CONFIRMED =
  '  None — The absence of confirmed risk exposures lowers the probability of high-specificity diseases that need zoonotic, nosocomial or funeral-rite transmission (CCHF, Ebola funeral transmission, Nipah bat-cave exposure), but only as far as the traveller was asked.'

const UNKNOWN_ANSWERS =
  'These exposures contribute neither positive nor negative signals. A complete exposure history, with an explicit YES or NO to every question, markedly improves precision. Unknown answers are missing data and neither include nor exclude a disease.'

export const exposureAnalysis: SectionWriter = ({ exposures }) => {
  const confirmed = answersWith('YES', exposures)
  const denied = answersWith('NO', exposures)
  // Answers without a response also land here, so a skipped question is reported as missing data
  // and not as a denial.
  const unknown = answersWith('UNKNOWN', exposures)
  // Severity moves in steps: none confirmed is 'low', one or two are 'moderate', three or more are
  // 'high'.
  return {
    id: 'exposure_analysis',
    title: '5. STRUCTURED EXPOSURE RISK ANALYSIS',
    severity: byLimit(confirmed.length, { 0: 'low', 1: 'moderate', 3: 'high' }),
    paragraphs: [METHOD],
    bullets: [
      `Exposures confirmed YES (${confirmed.length}):`,
      ...(confirmed.length > 0 ? confirmed.flatMap(describeConfirmed) : [NONE_CONFIRMED]),
      `Exposures confirmed NO (${denied.length}):`,
      ...denied.slice(0, SHOWN_DENIALS).flatMap(describeDenied),
      `Unknown/not assessed (${unknown.length}): ${UNKNOWN_ANSWERS}`,
    ],
  }
}

/**
 * The catalogue is read from a global at the time of the call. It may not be loaded and the code
 * may not be in it; both give undefined, so each caller needs a fallback.
 */
const recordOf = ({ exposure_code }: ExposureAnswer) =>
  globalThis.EXPOSURES?.getByCode(exposure_code)

function describeConfirmed(answer: ExposureAnswer): string[] {
  const record = recordOf(answer)
  // An answer without a catalogue record is still listed, with MODERATE as its risk, so a
  // confirmed exposure never vanishes from the report.
  const bullets = [
    `  Yes: ${exposureLabel(answer.exposure_code)} [${record?.risk_level ?? 'MODERATE'} RISK]`,
  ]
  if (record?.engine_codes.length) {
    bullets.push(`     Engine signals activated: ${listed(record.engine_codes)}`)
  }
  if (record?.priority_diseases.length) {
    bullets.push(`     Most relevant for: ${listed(record.priority_diseases)}`)
  }
  // Both the flag and a message are needed; the flag alone would print a warning without content.
  if (record?.critical_flag && record.critical_message) {
    bullets.push(`     CRITICAL: ${record.critical_message}`)
  }
  return bullets
}

function describeDenied(answer: ExposureAnswer): string[] {
  const diseases = recordOf(answer)?.priority_diseases ?? []
  // A denial that points to no disease has nothing to say and yields no line. This also covers a
  // code that the catalogue does not know.
  if (diseases.length === 0) return []
  return [
    `  No: ${exposureLabel(answer.exposure_code)} [NO] → makes ${listed(diseases)} less likely`,
  ]
}

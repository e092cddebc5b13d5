/*
 * Turns a filed decision into English words for the PDF, and those words into one line in the
 * user's language. The English has to come first, as summaryLine hands it to the translation.
 */
import { t, tf } from '@/shell/language/translate'
import { diseaseDisplayName } from '../analysis/diseaseNames'
import type { SuspectedDisease } from '../analysis/suspectedDiseases'
import { DISPOSITION_OPTIONS, RISK_LEVEL_OPTIONS } from '../data/decisionOptions'
import type { Decision } from '../disposition/useDecision'

/** In English words, as the PDF prints them. */
export interface FiledCaseSummary {
  name: string
  disposition: string
  risk: string
  suspected: string[]
}

export function summaryOf(
  name: string,
  { final_disposition, risk_level }: Decision,
  suspected: readonly SuspectedDisease[],
): FiledCaseSummary {
  const chosen = DISPOSITION_OPTIONS.find(({ value }) => value === final_disposition)
  // A code without an option is shown as it is, and an empty risk stays empty.
  return {
    name,
    disposition: chosen?.label ?? final_disposition,
    risk: risk_level && RISK_LEVEL_OPTIONS[risk_level].label,
    suspected: suspected.map(row => diseaseDisplayName(row.disease_code)),
  }
}

export function summaryLine({ name, disposition, risk }: FiledCaseSummary): string {
  return [name, t(disposition), tf('{risk} risk', { risk: t(risk) })].join(' · ')
}

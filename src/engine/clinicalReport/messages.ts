/*
 * Writes the three short texts that leave the report: a one-paragraph summary, a text message and
 * the formal IHR notification. They draw on the same case facts as the sections and keep no state.
 * They differ in when they hold back: the summary is always written, the message shrinks to a
 * fixed sentence for a non-case, and the notification is empty unless an alert is required and
 * there is a leading disease.
 */
import { listed } from '../reportTexts/wording'
import type { CaseFacts } from './caseFacts'
import { countConfirmed } from './exposureAnswers'
import { bandOf, diagnosisName, reportCountryName, symptomLabels, tierLabel } from './labels'
import { judge } from './verdict'

const SMS_LENGTH = 160

/** The whole report in one paragraph. */
export function briefText(facts: CaseFacts): string {
  const { topRow, syndrome, ihrRisk, routing, present, absent, visited, exposures } = facts
  // The syndrome entry is undefined, empty or false when there is no syndrome to name;
  // filter(Boolean) removes it before joining, so no stray word or double space is left.
  return [
    judge(facts).headline,
    topRow
      ? `Top clinical signal: ${diagnosisName(topRow)} (score ${topRow.final_score}/100, ${bandOf(topRow)} confidence).`
      : 'No disease reached a reportable threshold.',
    syndrome.syndrome &&
      syndrome.syndrome !== 'NONE' &&
      `WHO syndrome classification: ${syndrome.syndrome} (${syndrome.confidence} confidence).`,
    ihrRisk.ihr_alert_required
      ? `IHR notification required. Route to: ${routing}.`
      : 'No IHR notification required at this time.',
    `Data quality: ${present.length + absent.length} symptoms assessed, ${visited.length} countries documented, ${countConfirmed(exposures)} risk exposures confirmed.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** One text message, cut at its limit. */
export function smsText({ isNonCase, topRow, ihrRisk, routing }: CaseFacts): string {
  // Must come before the rest: a non-case can still have a top row, and its disease would
  // otherwise be announced as suspected.
  if (isNonCase) return 'POE ALERT: Non-case. No infectious indicators. '
  const disease = topRow?.name ?? 'Unknown'
  const score = topRow?.final_score ?? 0
  const risk = ihrRisk.risk_level ?? 'UNK'
  const text = `POE ALERT: ${disease} suspected. Score: ${score}/100. Risk: ${risk}. Route: ${routing}. `
  // The disease stands first, so a long name costs the tail of the message: after the 11
  // characters of "POE ALERT: ", 149 remain for everything else.
  return text.slice(0, SMS_LENGTH)
}

/** The notification that the International Health Regulations ask for; empty when they do not. */
export function notificationText(facts: CaseFacts, generatedAt: string): string {
  const { topRow, ihrRisk, routing, present, visited, poe } = facts
  // An alert without a leading disease also ends here, since the lines below need its name, score
  // and category.
  if (!ihrRisk.ihr_alert_required || !topRow) return ''
  const countries = visited.map(({ country_code }) => reportCountryName(country_code))
  // The row's own category takes precedence; the label of the priority tier only fills in when
  // there is none.
  const category = topRow.ihr_category ?? tierLabel(topRow.priority_tier)
  return [
    'IHR EVENT NOTIFICATION — PRELIMINARY CLINICAL ASSESSMENT',
    `Date/Time: ${generatedAt}`,
    `Point of Entry: ${poe}`,
    `Event Description: A traveller presenting at ${poe} has been assessed using the RIZ-UDE Clinical Decision Support System. The system has identified a ${bandOf(topRow)}-confidence signal for ${diagnosisName(topRow)} (IHR category: ${category}).`,
    `Clinical basis: ${symptomLabels(present)}`,
    `Epidemiological basis: Travel history — ${listed(countries, 'not declared')}`,
    `IHR Risk Level: ${ihrRisk.risk_level ?? 'UNKNOWN'}`,
    `Routing Level: ${routing}`,
    `Algorithm Score: ${topRow.final_score}/100`,
    'This notification is generated as a preliminary clinical triage alert. Laboratory confirmation is required before definitive case classification. Action is required per IHR Article 6 and Annex 2.',
  ].join('\n')
}

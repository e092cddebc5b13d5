/*
 * Writes the opening section of the report as paragraphs in a single body, without bullets. The
 * text takes one of four forms: a non-case, a leading suspicion, a failed analysis or too little
 * data. The officer's own suspicion is added to the first two, and the advice for a non-case comes
 * from releaseAdvice.
 */
import { suspectedDisease } from '../../intelligence/officerSuspicion'
import type { ReportedDiagnosis } from '../../reportTexts/reportedAnswer'
import { ANALYSIS_FAILED, TEXTBOOK } from '../../reportTexts/wording'
import { releaseAdvice } from '../releaseAdvice'
import { nameOf, type ReportFacts, type SectionWriter } from '../reportFacts'
import type { ClinicalIntelligenceSection, IntelligenceAlertLevel } from '../types'

/**
 * The Record type demands an entry for each alert level, so a level added to the union does not
 * compile until it is mapped here.
 */
const LEVELS: Record<IntelligenceAlertLevel, ClinicalIntelligenceSection['level']> = {
  NON_CASE: 'info',
  LOW: 'low',
  MEDIUM: 'medium',
  HIGH: 'high',
  CRITICAL: 'critical',
}

const INSUFFICIENT_DATA =
  'Insufficient clinical data to generate a primary diagnosis. The engine requires at least 2 confirmed symptoms for a reliable assessment.'

const EARLY_HAEMORRHAGIC_FEVER =
  'Haemorrhagic fevers rank only once bleeding is recorded: an early one can be missing from this report.'

const DECISION_SUPPORT =
  "This is an evidence-based decision-support output, not a confirmed diagnosis. Read it together with the officer's own examination. WHO and national protocols require laboratory confirmation for a definitive diagnosis."

export const executiveSummary: SectionWriter = facts => ({
  id: 'executive_summary',
  title: 'EXECUTIVE SUMMARY',
  level: LEVELS[facts.alertLevel],
  body: summaryText(facts),
  bullets: [],
})

/**
 * The order matters: a non-case is reported as such even if diseases were ranked, and a failure is
 * mentioned only when there is no leading disease to show.
 */
function summaryText(facts: ReportFacts): string {
  if (facts.isNonCase) return nonCaseText(facts)
  if (facts.topRow) return suspicionText(facts, facts.topRow)
  return facts.hasFailed ? ANALYSIS_FAILED : INSUFFICIENT_DATA
}

/**
 * The reasons follow the finding in the same paragraph, joined by blanks, while the other parts
 * become paragraphs of their own.
 */
function nonCaseText(facts: ReportFacts): string {
  const finding = `The WHO POE Disease Intelligence Engine evaluated the clinical data submitted for this traveller at ${facts.place} and found no confirmed symptoms or clinical indicators consistent with a notifiable infectious disease.`
  return [
    'CLASSIFICATION: NON-CASE (No Clinical Indicators)',
    [finding, ...(facts.nonCase.reasons ?? [])].join(' '),
    releaseAdvice(facts).recommendation,
    ...officerSuspicion(facts),
  ].join('\n\n')
}

/**
 * The leading row is passed separately because summaryText has already ruled out that it is
 * undefined; facts.topRow would have to be checked again.
 */
function suspicionText(facts: ReportFacts, topRow: ReportedDiagnosis): string {
  const { alertLevel, ihrRisk, routing, counts, outbreakContext, officer } = facts
  const band = topRow.confidence_band ? `${topRow.confidence_band.toUpperCase()} CONFIDENCE` : ''
  const assessment = [
    `${facts.engineName}, whose symptom weights are calibrated with ${TEXTBOOK}, assessed the clinical presentation of a ${facts.traveller} at ${facts.place}.`,
    ...(officer ? [`Officer: ${officer}.`] : []),
    `The engine evaluated ${counts.present} confirmed-present symptoms, ${counts.absent} confirmed-absent symptoms, ${counts.exposures} exposure signals, and travel history across ${outbreakContext.length} endemic disease zones.`,
  ]
  // The notification sentence follows ihr_alert_required alone, not the risk level printed above
  // it.
  return [
    `PRIMARY SUSPECTED DIAGNOSIS: ${nameOf(facts.diseases, topRow).toUpperCase()}\nScore: ${topRow.final_score}/100 | Confidence Band: ${band} | Risk Level: ${alertLevel} | IHR Tier: ${ihrRisk.ihr_tier ?? 'Standard Pathway'}`,
    assessment.join(' '),
    ihrRisk.ihr_alert_required
      ? `THIS CASE REQUIRES IMMEDIATE IHR NOTIFICATION (routed to ${routing}).`
      : 'Standard notification pathway applies.',
    ...officerSuspicion(facts),
    EARLY_HAEMORRHAGIC_FEVER,
    DECISION_SUPPORT,
  ].join('\n\n')
}

/**
 * Returns a list so that callers can spread it: without a suspicion, or when the suspicion names
 * no disease, no paragraph is added.
 */
function officerSuspicion({ suspicion, diseases, topRow }: ReportFacts): string[] {
  const declared = suspicion && suspectedDisease(suspicion)
  if (!declared) return []
  // Only the id is known here, so nameOf looks the name up in the catalogue and falls back to the
  // id in readable form.
  const name = nameOf(diseases, { disease_id: declared })
  // The flag on the leading row decides the wording. Without a leading row, or with one that was
  // not forced, the suspicion is described as raising an alert.
  return [
    topRow?._officer_forced
      ? `The officer declared ${name}. It leads the ranking for that reason, and its score holds points for the declaration.`
      : `The officer suspects ${name}, which raises an alert whatever the diseases score.`,
  ]
}

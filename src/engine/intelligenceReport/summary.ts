/*
 * Condenses the facts into the short record that heads the report: the finding, the routing, the
 * alert level and the one action that matters most.
 */
import { ANALYSIS_FAILED } from '../reportTexts/wording'
import { releaseAdvice } from './releaseAdvice'
import { nameOf, type ReportFacts } from './reportFacts'
import type { ClinicalIntelligenceSummary } from './types'

/** The report in one record. */
export function summarize(facts: ReportFacts): ClinicalIntelligenceSummary {
  return {
    ...finding(facts),
    ihr_required: facts.ihrRisk.ihr_alert_required ?? false,
    routing: facts.routing,
    alert_level: facts.alertLevel,
    action_required: requiredAction(facts),
  }
}

function finding({
  isNonCase,
  topRow,
  hasFailed,
  diseases,
}: ReportFacts): Pick<ClinicalIntelligenceSummary, 'headline' | 'top_diagnosis' | 'confidence'> {
  // Comes before the look at the top row, so a non-case is reported as such even if a row is
  // present.
  if (isNonCase) {
    return {
      headline: 'NON-CASE — No clinical indicators detected',
      top_diagnosis: 'NON_CASE',
      confidence: 'HIGH (non-case)',
    }
  }
  if (!topRow) {
    // Tells a failed analysis from one that ran but gave no row; both leave the diagnosis empty.
    return {
      headline: hasFailed ? ANALYSIS_FAILED : 'Insufficient data',
      top_diagnosis: null,
      confidence: null,
    }
  }
  const { disease_id, confidence_band, final_score } = topRow
  // A missing band reads N/A in the headline but stays null in the field.
  return {
    headline: `${nameOf(diseases, topRow)} [${confidence_band ?? 'N/A'} confidence, score ${final_score}/100]`,
    top_diagnosis: disease_id,
    confidence: confidence_band ?? null,
  }
}

function requiredAction(facts: ReportFacts): string {
  if (facts.isNonCase) return releaseAdvice(facts).action
  return facts.flags.includes('NEEDS_IMMEDIATE_ISOLATION')
    ? 'IMMEDIATE ISOLATION'
    : 'Secondary screening and clinical assessment required'
}

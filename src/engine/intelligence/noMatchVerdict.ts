/*
 * Recognises an assessed answer that is too weak to name a disease, and rewrites it to say so. The
 * first function only decides and the second does not check again, so a caller must ask before
 * applying the verdict. Both take their limits from the calibration passed in, and the answer
 * received is left unchanged.
 */
import type { Calibration } from '../data/calibration'
import type { EnhancedScoreResult } from '../scorer/types'
import { overlaps } from './codes'

/** Whether even the first disease is weak and hardly supported, and no red flag was confirmed. */
export function hasNoCurrentMatch(
  { is_non_case, top_diagnoses, overrides_fired }: EnhancedScoreResult,
  exposures: readonly string[],
  calibration: Calibration,
): boolean {
  // An override needs a matching exposure; either one alone does not hold off the verdict.
  const isConfirmedRedFlag =
    overlaps(overrides_fired, calibration.high_confidence_override_ids) &&
    overlaps(exposures, calibration.vhf_exposure_specific)
  const [topRow] = top_diagnoses
  // A missing first row or one without calibration counts as zero, so an empty ranking can also be
  // no match. Both limits are strict: a score equal to its threshold is not weak.
  const supports = topRow?.calibration_adjustments?.supports.total ?? 0
  return (
    !is_non_case &&
    !isConfirmedRedFlag &&
    (topRow?.final_score ?? 0) < calibration.non_case_fallback_top_score_threshold &&
    supports < calibration.non_case_fallback_supports_threshold
  )
}

/** The same answer with the verdict that no disease matches. The ranking stays as it was. */
export function withNoMatchVerdict(
  result: EnhancedScoreResult,
  calibration: Calibration,
): EnhancedScoreResult {
  const topScore = result.top_diagnoses[0]?.final_score ?? 0
  const threshold = calibration.non_case_fallback_top_score_threshold
  // Emergency triage keeps the risk at HIGH, though the routing below is the district's in either
  // case.
  const riskLevel = result.clinical_validation.needs_emergency_triage ? 'HIGH' : 'LOW'
  return {
    ...result,
    global_flags: [...result.global_flags, 'NO_CURRENT_MATCH'],
    is_non_case: true,
    top_disease_id: null,
    top_disease_confidence: null,
    suggested_risk_level: riskLevel,
    suggested_routing: 'DISTRICT',
    ihr_notification_required: false,
    non_case: {
      isNonCase: true,
      reasons: [
        ...(result.non_case.reasons ?? []),
        `No disease cleared its WHO specificity gate. Top candidate score ${topScore} below fallback threshold ${threshold}.`,
      ],
      recommended_syndrome: result.syndrome.syndrome,
      recommended_disposition: 'NO_CURRENT_MATCH',
      can_override: true,
      override_warning: null,
    },
    ihr_risk: {
      risk_level: riskLevel,
      routing_level: 'DISTRICT',
      ihr_alert_required: false,
      ihr_tier: null,
      triggered_rules: [],
      reasoning: ['No disease cleared the specificity gate — "no current match" verdict.'],
    },
  }
}

import type { Calibration } from '../data/calibration'
import { REPORTABLE_MIN_SCORE, ranksNotifiableDisease } from '../scorer/globalFlags'
import type { ScoreDiseases } from '../scorer/operations'
import { assignProbabilityLikePercent, compareDiagnoses } from '../scorer/ranking'
import type {
  DiseaseScoreResult,
  GlobalFlag,
  ScoredDiagnosis,
  ScoringCatalogue,
} from '../scorer/types'
import { applyCalibrationAdjustments } from './calibrationAdjustments'
import { listOf, overlaps, settleSigns } from './codes'

/**
 * The outermost layer of the scorer. It takes back points that weak evidence has earned, so that a
 * dangerous disease leads only with independent findings behind it, and ranks the diseases anew.
 */
export function applyCalibration(
  catalogue: ScoringCatalogue,
  scoreDiseases: ScoreDiseases,
): ScoreDiseases {
  return (givenPresent, givenAbsent, givenExposures, options = {}) => {
    const { present, absent, conflicts } = settleSigns(givenPresent, givenAbsent)
    const exposures = listOf(givenExposures)
    const result = scoreDiseases(present, absent, exposures, options)
    const { calibration } = catalogue.engine.formula

    const evidence = {
      present,
      absent,
      exposures,
      firedOverrides: result.overrides_fired,
      daysSinceOnset: options.clinical_context?.days_since_onset,
    }
    // A disease that stands in both lists has one row there.
    for (const row of new Set([...result.top_diagnoses, ...result.all_reportable])) {
      const record = catalogue.diseases.find(({ id }) => id === row.disease_id)
      if (record) applyCalibrationAdjustments(row, record, evidence, catalogue.engine)
    }

    result.top_diagnoses.sort(compareDiagnoses)
    assignProbabilityLikePercent(result.top_diagnoses)
    return {
      ...result,
      all_reportable: result.all_reportable
        .filter(row => row.final_score >= REPORTABLE_MIN_SCORE)
        .sort(compareDiagnoses),
      global_flags: flagsStillBorneOut(result, calibration),
      calibration: { version: calibration.version, unknown_conflicts_removed: conflicts },
    }
  }
}

/** Drops the alarms that rested on diseases which the calibrated ranking no longer supports. */
function flagsStillBorneOut(
  { top_diagnoses, overrides_fired, global_flags }: DiseaseScoreResult,
  calibration: Calibration,
): GlobalFlag[] {
  const dropped = new Set<GlobalFlag>()
  if (!ranksNotifiableDisease(top_diagnoses)) {
    dropped.add('NEEDS_PUBLIC_HEALTH_NOTIFICATION')
    if (!overlaps(overrides_fired, calibration.high_confidence_override_ids)) {
      dropped.add('NEEDS_IHR_NOTIFICATION')
    }
  }
  const isSupportedVhf = ({ disease_id, calibration_adjustments }: ScoredDiagnosis) =>
    overlaps([disease_id], calibration.vhf_core) &&
    (calibration_adjustments?.supports.total ?? 0) >= calibration.min_supports_for_top_rank
  if (!overrides_fired.includes('override_vhf_red_flag') && !top_diagnoses.some(isSupportedVhf)) {
    dropped.add('VHF_PROTOCOL_ACTIVATED').add('NEEDS_IMMEDIATE_ISOLATION')
  }
  return global_flags.filter(flag => !dropped.has(flag))
}

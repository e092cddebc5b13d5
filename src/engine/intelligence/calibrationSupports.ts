import type { Calibration } from '../data/calibration'
import type { DiseaseRecord } from '../diseaseRecord'
import { readFigure } from '../rules/figures'
import type { CalibrationSupports, ScoredDiagnosis } from '../scorer/types'
import { overlaps } from './codes'

/** What the findings of a case say beside the score of one disease. */
export interface CalibrationEvidence {
  present: readonly string[]
  absent: readonly string[]
  exposures: readonly string[]
  firedOverrides: readonly string[]
  daysSinceOnset: unknown
}

/** Whether the onset lies within the disease's window; null when either is unknown. */
export function isWithinIncubation(
  { incubation_days }: DiseaseRecord,
  daysSinceOnset: unknown,
): boolean | null {
  const days = readFigure(daysSinceOnset)
  if (days === null || !incubation_days) return null
  return days >= incubation_days.min && days <= incubation_days.max
}

/** Counts the independent findings that speak for a disease beyond what many diseases share. */
export function countCalibrationSupports(
  row: ScoredDiagnosis,
  { exposures, firedOverrides }: CalibrationEvidence,
  fitsIncubation: boolean | null,
  isSyndromeDoubtful: boolean,
  calibration: Calibration,
): CalibrationSupports {
  const genericHallmarks: readonly string[] = calibration.generic_hallmarks_excluded_from_support
  const isSpecificSyndrome =
    row.syndrome_matched !== undefined && row.syndrome_matched !== 'OTHER' && !isSyndromeDoubtful
  const isRedFlagWithExposure =
    overlaps(firedOverrides, calibration.high_confidence_override_ids) &&
    overlaps(exposures, calibration.vhf_exposure_specific)

  const supports = {
    hallmarks: row.matched_hallmarks.filter(code => !genericHallmarks.includes(code)).length,
    specific_exposures: row.matched_exposures.length,
    syndrome_hi_spec: Number(isSpecificSyndrome),
    override_with_exposure: Number(isRedFlagWithExposure),
    incubation_ok: Number(fitsIncubation === true),
  }
  return { ...supports, total: Object.values(supports).reduce((sum, count) => sum + count, 0) }
}

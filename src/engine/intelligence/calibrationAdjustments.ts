/*
 * Lowers or caps the score of one ranked row when the case gives it weak support. The order is
 * fixed: additive corrections are summed onto the score, then come the incubation cap, the general
 * floor and ceiling, the plausibility cap and finally the promotion cap. Each intermediate score
 * is kept, because comparing neighbours tells which step made a difference, and the notes are
 * built from that. The row is changed in place, so a list that holds it has to be sorted again
 * afterwards.
 */
import type { Calibration } from '../data/calibration'
import type { EngineSettings } from '../data/engineSettings'
import { type DiseaseRecord, pointsFor } from '../diseaseRecord'
import { bandForScore } from '../scorer/confidenceBands'
import type { CalibrationAdjustments, ScoredDiagnosis } from '../scorer/types'
import {
  type CalibrationEvidence,
  countCalibrationSupports,
  isWithinIncubation,
} from './calibrationSupports'
import { overlaps } from './codes'

/**
 * Decides which present signs are looked at when bleeding is judged nonspecific. A sign from this
 * list that is missing from the calibration's nonspecific list makes the bleeding count as
 * specific; a sign outside this list has no say.
 */
const HAEMORRHAGE_SIGNS = [
  'bleeding',
  'bleeding_gums_or_nose',
  'bloody_sputum',
  'petechial_or_purpuric_rash',
  'bruising_or_ecchymosis',
  'hematuria',
  'blood_in_vomit',
]

/** Corrects the score of one row in place and notes on it what was changed and why. */
export function applyCalibrationAdjustments(
  row: ScoredDiagnosis,
  record: DiseaseRecord,
  evidence: CalibrationEvidence,
  { formula, normalization }: EngineSettings,
): ScoredDiagnosis {
  const { calibration } = formula
  const corrections = correctionsOf(row, record, evidence, calibration)
  // A negative correction doubles as the sign that the bleeding is doubtful. It then also
  // withholds the syndrome's support in the count below, which can in turn bring on a promotion
  // cap.
  const isBleedingDoubtful = corrections.nonspecific_hemorrhage < 0
  const fitsIncubation = isWithinIncubation(record, evidence.daysSinceOnset)
  const supports = countCalibrationSupports(
    row,
    evidence,
    fitsIncubation,
    isBleedingDoubtful,
    calibration,
  )

  // Adds up whatever correctionsOf returns, so a new numeric field there changes the score without
  // any edit here.
  const corrected = Object.values(corrections).reduce(
    (score, points) => score + points,
    row.final_score,
  )
  // Compared with false on purpose: null means that the onset or the window is unknown, and that
  // must not cap anything.
  const incubationCap = fitsIncubation === false ? calibration.incubation_violation_cap : Infinity
  const timely = Math.min(corrected, incubationCap)
  // Floor and ceiling come before the last two caps, so a cap set lower than the floor still wins.
  const bounded = Math.min(formula.max_score_cap, Math.max(formula.min_score_floor, timely))
  const plausible = Math.min(bounded, plausibilityCap(row, record, evidence, calibration))
  const promotion = promotionCap(record, supports.total, calibration)
  const score = Math.min(plausible, promotion?.cap ?? Infinity)

  // The keys are themselves the note texts; those whose value is true end up in the notes list.
  const notes = {
    non_specific_hemorrhage_derate: isBleedingDoubtful,
    outbreak_bonus_unsupported_capped: corrections.outbreak_plausibility < 0,
    syndrome_other_low_specificity: corrections.syndrome_other < 0,
    nonspecific_override_vhf_damped: corrections.override_boost_scale_delta < 0,
    incubation_window_violated: timely < corrected,
    vhf_plausibility_cap: plausible < bounded,
  }
  // The incubation and promotion "before" scores are filled in whenever such a cap is in play,
  // even if the score already lay under it. Whether the cap lowered anything is told by the
  // "applied" fields.
  const adjustments: CalibrationAdjustments = {
    ...corrections,
    incubation_cap_applied: timely < corrected,
    incubation_cap_before: fitsIncubation === false ? corrected : null,
    promotion_cap_applied: promotion && score < plausible ? promotion.reason : null,
    promotion_cap_before: promotion ? plausible : null,
    supports,
    notes: Object.entries(notes).flatMap(([note, applies]) => (applies ? note : [])),
  }
  if (isBleedingDoubtful) adjustments.syndrome_support_suppressed = true
  if (plausible < bounded) adjustments.vhf_plausibility_cap_before = bounded

  // Score and band are written together, as the band must follow the calibrated score. A second
  // pass over the same row would start from this lowered score and deduct again.
  row.final_score = score
  row.confidence_band = bandForScore(normalization.confidence_bands, score)
  row.calibration_adjustments = adjustments
  return row
}

/** Points taken off for what speaks against the disease or supports it less than it was paid for. */
function correctionsOf(
  row: ScoredDiagnosis,
  record: DiseaseRecord,
  evidence: CalibrationEvidence,
  calibration: Calibration,
) {
  const { outbreak_bonus = 0, syndrome_bonus = 0, override_boost = 0 } = row.score_breakdown
  const isUnsupported = row.matched_hallmarks.length === 0 && row.matched_exposures.length === 0
  const isVhf = overlaps([record.id], calibration.vhf_core)
  // A bonus is cut down to its limit but not raised to it. With a limit of 5, a bonus of 15 gives
  // min(0, 5 - 15) = -10, while a bonus of 3 gives min(0, 2) = 0. The override correction is the
  // share lost by scaling: a boost of 25 at scale 0.4 gives 25 * -0.6 = -15.
  return {
    absent_symptom_extra: absentSymptomPoints(record, evidence, calibration),
    nonspecific_hemorrhage:
      isVhf && isBleedingNonspecific(evidence, calibration)
        ? calibration.nonspecific_hemorrhage_demotion
        : 0,
    outbreak_plausibility: isUnsupported
      ? Math.min(0, calibration.outbreak_bonus_unsupported_cap - outbreak_bonus)
      : 0,
    syndrome_other:
      row.syndrome_matched === 'OTHER'
        ? Math.min(0, calibration.syndrome_bonus_other_specificity - syndrome_bonus)
        : 0,
    override_boost_scale_delta:
      isVhf && override_boost > 0 && isBoostNonspecific(evidence, calibration)
        ? Math.round(override_boost * (calibration.nonspecific_override_vhf_boost_scale - 1))
        : 0,
  }
}

function absentSymptomPoints(
  { symptom_weights }: DiseaseRecord,
  { absent }: CalibrationEvidence,
  calibration: Calibration,
): number {
  // Penalty and limit work as negative numbers, so Math.max stops the sum from sinking further.
  // With -4 a symptom and a limit of -10, three absent symptoms run -4, -8, -10. Symptoms that
  // weigh little for the disease are left out, and none at all gives 0.
  return absent
    .filter(code => pointsFor(symptom_weights, code) >= calibration.absent_symptom_weight_floor)
    .reduce(
      points =>
        Math.max(
          points + calibration.absent_symptom_extra_penalty,
          calibration.absent_symptom_penalty_max_per_disease,
        ),
      0,
    )
}

/** Whether a traveller bleeds, but only as many harmless conditions make people bleed. */
function isBleedingNonspecific(
  { present, exposures }: CalibrationEvidence,
  calibration: Calibration,
): boolean {
  const nonspecificSigns: readonly string[] = calibration.nonspecific_hemorrhage
  const signs = present.filter(code => HAEMORRHAGE_SIGNS.includes(code))
  // The length check is needed because every() is true for an empty list, which would demote a
  // traveller who does not bleed.
  return (
    signs.length > 0 &&
    signs.every(code => nonspecificSigns.includes(code)) &&
    !overlaps(exposures, calibration.vhf_exposure_specific)
  )
}

function isBoostNonspecific(
  { firedOverrides }: CalibrationEvidence,
  calibration: Calibration,
): boolean {
  // One high-confidence override among those fired keeps the full boost, even beside a nonspecific
  // one.
  return (
    overlaps(firedOverrides, calibration.nonspecific_override_ids) &&
    !overlaps(firedOverrides, calibration.high_confidence_override_ids)
  )
}

/** Holds down a haemorrhagic fever that neither bleeding, exposure nor place makes plausible. */
function plausibilityCap(
  { score_breakdown }: ScoredDiagnosis,
  { id }: DiseaseRecord,
  { present, exposures }: CalibrationEvidence,
  calibration: Calibration,
): number {
  // Any one of these lines is enough. The outbreak bonus is read from the breakdown, which the
  // corrections leave as it was, so a bonus that was taken back still counts here.
  const isPlausible =
    !calibration.vhf_plausibility_enabled ||
    !overlaps([id], calibration.vhf_core) ||
    (score_breakdown.outbreak_bonus ?? 0) > 0 ||
    overlaps(exposures, calibration.vhf_hard_exposures) ||
    overlaps(present, calibration.vhf_true_hemorrhage_symptoms)
  return isPlausible ? Infinity : calibration.vhf_plausibility_cap
}

interface PromotionCap {
  cap: number
  reason: NonNullable<CalibrationAdjustments['promotion_cap_applied']>
}

/** How high a disease of the highest tier may rank with this many supports; null for no limit. */
function promotionCap(
  { id }: DiseaseRecord,
  supports: number,
  calibration: Calibration,
): PromotionCap | null {
  // The strict list is asked first and settles the matter either way, so a disease on both lists
  // is held to the strict rule alone.
  if (overlaps([id], calibration.strict_tier1)) {
    return supports < calibration.min_supports_for_strict_tier1
      ? { cap: calibration.demotion_cap_unsupported, reason: 'strict_tier1_insufficient' }
      : null
  }
  if (!overlaps([id], calibration.tier1_ihr_diseases)) return null
  // The lower threshold has to be tested first. With thresholds of 2 and 3, one support gets the
  // unsupported cap, two get the moderate one and three get none.
  if (supports < calibration.min_supports_for_top_rank) {
    return { cap: calibration.demotion_cap_unsupported, reason: 'unsupported' }
  }
  return supports < calibration.min_supports_for_very_high_band
    ? { cap: calibration.demotion_cap_moderate, reason: 'moderate' }
    : null
}

/*
 * Gathers the numbers and rule texts of the scoring into one settings object, which the catalogue
 * factory hands out by reference as `engine`. The points and band limits are stated here, while
 * the calibration and the triage overrides come from their own modules. Nothing is computed in
 * this module: the principles, the sorting and the minimum-data rule are prose that restates
 * behaviour. A changed number therefore needs its prose changed by hand, as with the sensitivity
 * of 0.80, which stands both in the formula and in the principles.
 */
import { CALIBRATION, type Calibration } from './calibration'
import { TRIAGE_OVERRIDES, type TriageOverrideRule } from './triageOverrides'

/** The scorer's constants, in points. */
export interface ScoringFormula {
  description: string
  gate_pass_bonus: number
  /**
   * Penalties and vaccination reductions are stored as negative numbers because the formula adds
   * its terms. Subtracting -18 would turn the penalty into a bonus.
   */
  gate_soft_fail_penalty: number
  gate_hard_fail_penalty: number
  syndrome_bonus_match: number
  outbreak_bonus_default: number
  documented_valid_vaccination_reduction_default: number
  strong_documented_vaccination_reduction: number
  contradiction_penalty_default: number
  absent_mandatory_hallmark_penalty: number
  max_score_cap: number
  min_score_floor: number
  /**
   * A fraction from 0 to 1, unlike the points around it. The limit is inclusive: a sensitivity of
   * exactly 0.8 qualifies.
   */
  absent_penalise_only_if_sensitivity_gte: number
  calibration: Calibration
}

export interface ConfidenceBand {
  band: 'very_high' | 'high' | 'moderate' | 'low' | 'minimal'
  /**
   * Inclusive lower limit, with no upper one stored: 55 is `high`, 54 is `moderate`. That works
   * only while the bands stay in descending order, for with `minimal` first every score from 0 up
   * would stop there.
   */
  min_score: number
  color: string
  poe_action: string
}

export interface EngineSettings {
  name: string
  ranking_principles: string[]
  formula: ScoringFormula
  normalization: {
    /**
     * A text, not a function. With five highest scores of 80, 60, 30, 20 and 10 the sum is 200, so
     * the first disease gets 40 percent.
     */
    rank_to_probability_like_percent: string
    confidence_bands: ConfidenceBand[]
    minimum_data_rule: string
  }
  triage_overrides: TriageOverrideRule[]
  output_sorting: string[]
}

/**
 * A passed gate, a matched syndrome and the default outbreak bonus give 12 + 8 + 15 = 35 points
 * before any symptom counts, which lies in the `low` band. With a soft gate failure the same case
 * has -18 + 8 + 15 = 5.
 */
const formula: ScoringFormula = {
  description:
    'final_score = gate_score + symptom_score + exposure_score + syndrome_bonus + outbreak_bonus + vaccination_modifier + onset_modifier + absent_hallmark_penalty + contradiction_penalty + override_boost',
  gate_pass_bonus: 12,
  gate_soft_fail_penalty: -18,
  gate_hard_fail_penalty: -60,
  syndrome_bonus_match: 8,
  outbreak_bonus_default: 15,
  documented_valid_vaccination_reduction_default: -8,
  strong_documented_vaccination_reduction: -14,
  contradiction_penalty_default: -6,
  absent_mandatory_hallmark_penalty: -12,
  max_score_cap: 100,
  min_score_floor: 0,
  absent_penalise_only_if_sensitivity_gte: 0.8,
  calibration: CALIBRATION,
}

/** Highest first: a score belongs to the first band it reaches. */
const confidenceBands: ConfidenceBand[] = [
  {
    band: 'very_high',
    min_score: 70,
    color: '#DC3545',
    poe_action: 'MANDATORY_ISOLATION_AND_IHR_NOTIFICATION',
  },
  { band: 'high', min_score: 55, color: '#E85D04', poe_action: 'SECONDARY_REFERRAL_URGENT' },
  { band: 'moderate', min_score: 40, color: '#FFC107', poe_action: 'SECONDARY_REFERRAL' },
  { band: 'low', min_score: 25, color: '#17A2B8', poe_action: 'DOCUMENT_AND_MONITOR' },
  { band: 'minimal', min_score: 0, color: '#6C757D', poe_action: 'STANDARD_PRECAUTIONS' },
]

export const ENGINE_SETTINGS: EngineSettings = {
  name: 'RIZ-UDE Zodiziz Idoruvivive Zorevud v3',
  ranking_principles: [
    'Gate every disease by its strongest hallmark or syndrome requirement; without a gate pass it is excluded.',
    'Reward signature symptoms above generic ones, with weights calibrated by likelihood ratio.',
    'Raise a score when exposures and outbreaks support the disease.',
    'Penalise findings that contradict the disease.',
    'Promote high-consequence IHR diseases when red-flag patterns exist, even where symptoms overlap.',
    'Fire triage overrides as hard rules before any disease is scored.',
    'Penalise an absent symptom only when it is a mandatory hallmark with a sensitivity of 0.80 or more.',
  ],
  formula,
  normalization: {
    rank_to_probability_like_percent:
      'The share of a disease in the sum of the five highest scores, as a percentage.',
    confidence_bands: confidenceBands,
    minimum_data_rule:
      'With fewer than two symptoms and no exposure the confidence is minimal, whatever the raw score.',
  },
  triage_overrides: TRIAGE_OVERRIDES,
  output_sorting: [
    'Highest final score first.',
    'Among equal scores the graver priority tier first.',
    'Then the disease with more matched hallmarks.',
    'Then the order of the catalogue.',
    'Events rank among the diseases by the same rules.',
  ],
}

/*
 * Holds the tuning values that limit how far weak evidence can lift a disease: groups of diseases,
 * symptoms, exposures and triage rules, with the caps, penalties and support counts that go with
 * them. The interface fixes the shape, and one constant supplies the values for whatever imports
 * it. Several lists are subsets of others or must not overlap, which the types do not check, so an
 * edit to one list calls for a look at its relatives.
 */
import type { DiseaseId } from './diseaseIds'
import type { EngineExposureCode } from './exposureCatalog'
import type { SymptomId } from './symptomCatalog'

/**
 * Checks only the prefix. A misspelt id that begins with override_ still compiles.
 */
type TriageRuleId = `override_${string}`

/** How far a disease may rise on weak evidence. Caps and penalties are in points. */
export interface Calibration {
  version: string
  /**
   * The diseases of vhf_core and strict_tier1 all appear in this list as well, and those two
   * groups have no disease in common.
   */
  tier1_ihr_diseases: readonly DiseaseId[]
  vhf_core: readonly DiseaseId[]
  /** Diseases so rare that they need more support than the others. */
  strict_tier1: readonly DiseaseId[]
  min_supports_for_strict_tier1: number
  min_supports_for_top_rank: number
  min_supports_for_very_high_band: number
  /**
   * The four demotion caps fall in steps: 54, 39, 24 and, for unsupported, 19. Against the limits
   * of verdict.ts a final score of 54 stays below the emergency limit of 60, 39 just misses 40, 24
   * is still a moderate concern, and 19 just misses 20.
   */
  demotion_cap_moderate: number
  demotion_cap_low: number
  demotion_cap_minimal: number
  absent_symptom_weight_floor: number
  /**
   * Negative, like the maximum that follows, so both take points away. Two such penalties make
   * −24; a third would make −36, past the limit of −30.
   */
  absent_symptom_extra_penalty: number
  absent_symptom_penalty_max_per_disease: number
  /** Bleeding that many harmless conditions cause. */
  nonspecific_hemorrhage: readonly SymptomId[]
  nonspecific_hemorrhage_demotion: number
  /**
   * The wider of the two exposure lists. It contains each code of vhf_hard_exposures and adds
   * travel from an outbreak area, rodents, tick bites and flood or livestock contact.
   */
  vhf_exposure_specific: readonly EngineExposureCode[]
  outbreak_bonus_unsupported_cap: number
  incubation_violation_cap: number
  /** What the syndrome bonus is worth at most when the syndrome is OTHER. */
  syndrome_bonus_other_specificity: number
  non_case_fallback_top_score_threshold: number
  non_case_fallback_supports_threshold: number
  generic_hallmarks_excluded_from_support: readonly SymptomId[]
  demotion_cap_unsupported: number
  high_confidence_override_ids: readonly TriageRuleId[]
  /**
   * Shares no id with the high-confidence list. With the scale of 0.4, a boost of 20 points would
   * shrink to 8.
   */
  nonspecific_override_ids: readonly TriageRuleId[]
  vhf_plausibility_enabled: boolean
  /**
   * Equals demotion_cap_low at 39, one point under the limit for HIGH_PROBABILITY, but is a
   * separate value and has to be changed separately.
   */
  vhf_plausibility_cap: number
  /**
   * The union admits blood_in_vomit whether or not the symptom catalogue has that id. The gum and
   * nose bleeding of nonspecific_hemorrhage is not in this list.
   */
  vhf_true_hemorrhage_symptoms: readonly (SymptomId | 'blood_in_vomit')[]
  vhf_hard_exposures: readonly EngineExposureCode[]
  /** The share of a triage boost that is left when only non-specific rules fired. */
  nonspecific_override_vhf_boost_scale: number
}

export const CALIBRATION: Calibration = {
  version: '3.2.0',
  tier1_ihr_diseases: [
    'smallpox',
    'sars',
    'influenza_new_subtype_zoonotic',
    'polio',
    'ebola_virus_disease',
    'marburg_virus_disease',
    'lassa_fever',
    'cchf',
    'rift_valley_fever',
    'meningococcal_meningitis',
    'cholera',
    'yellow_fever',
    'pneumonic_plague',
    'bubonic_plague',
    'measles',
    'anthrax_pulmonary',
  ],
  vhf_core: [
    'ebola_virus_disease',
    'marburg_virus_disease',
    'lassa_fever',
    'cchf',
    'rift_valley_fever',
  ],
  strict_tier1: ['smallpox', 'sars', 'influenza_new_subtype_zoonotic', 'polio'],
  min_supports_for_strict_tier1: 3,
  min_supports_for_top_rank: 2,
  min_supports_for_very_high_band: 3,
  demotion_cap_moderate: 54,
  demotion_cap_low: 39,
  demotion_cap_minimal: 24,
  absent_symptom_weight_floor: 10,
  absent_symptom_extra_penalty: -12,
  absent_symptom_penalty_max_per_disease: -30,
  nonspecific_hemorrhage: ['bleeding_gums_or_nose'],
  nonspecific_hemorrhage_demotion: -8,
  vhf_exposure_specific: [
    'contact_body_fluids',
    'contact_dead_body',
    'funeral_or_burial_exposure',
    'healthcare_exposure',
    'travel_from_outbreak_area',
    'close_contact_case',
    'laboratory_exposure',
    'rodent_exposure',
    'tick_bite',
    'flood_livestock_exposure',
  ],
  outbreak_bonus_unsupported_cap: 3,
  incubation_violation_cap: 24,
  syndrome_bonus_other_specificity: 2,
  non_case_fallback_top_score_threshold: 40,
  non_case_fallback_supports_threshold: 2,
  generic_hallmarks_excluded_from_support: [
    'fever',
    'headache',
    'malaise',
    'fatigue',
    'nausea',
    'weakness',
    'anorexia',
    'low_grade_fever',
    'vomiting',
    'diarrhea',
    'abdominal_pain',
    'cough',
    'sore_throat',
    'coryza',
    'chills',
    'dizziness',
    'muscle_pain',
    'joint_pain',
    'back_pain',
    'limb_pain',
    'rash_maculopapular',
  ],
  demotion_cap_unsupported: 19,
  high_confidence_override_ids: [
    'override_vhf_red_flag',
    'override_acute_flaccid_paralysis',
    'override_meningitis_triad',
    'override_smallpox_pustular_centrifugal',
    'override_rabies_pathognomonic',
    'override_watery_diarrhea_dehydration',
    'override_skin_eschar',
  ],
  nonspecific_override_ids: [
    'override_any_haemorrhage_fever_no_exposure',
    'override_vesiculopustular_rash',
  ],
  vhf_plausibility_enabled: true,
  vhf_plausibility_cap: 39,
  vhf_true_hemorrhage_symptoms: [
    'bleeding',
    'bloody_sputum',
    'bloody_diarrhea',
    'blood_in_vomit',
    'petechial_or_purpuric_rash',
    'bruising_or_ecchymosis',
  ],
  vhf_hard_exposures: [
    'contact_body_fluids',
    'contact_dead_body',
    'funeral_or_burial_exposure',
    'healthcare_exposure',
    'close_contact_case',
    'laboratory_exposure',
  ],
  nonspecific_override_vhf_boost_scale: 0.4,
}

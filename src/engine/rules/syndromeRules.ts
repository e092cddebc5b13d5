/*
 * Lays down, as plain data, which combinations of signs make which WHO syndrome. Order carries the
 * meaning: a fever with a stiff neck fits rule 2 and also the bare fever of rule 15, and is named
 * MENINGITIS because 2 comes first. Where a syndrome has several rules, those of HIGH confidence
 * stand before the MEDIUM one. The array order and the priorities agree, so a new rule has to be
 * put in its place and the later ones renumbered.
 */
import type { WHOSyndromeCode } from '../data/whoSyndromes'
import type { EngineVitals } from '../scorer/findings'
import type { SyndromeConfidence } from '../scorer/types'

/** A WHO syndrome definition. It holds when all the conditions that it has hold. */
export interface SyndromeRule {
  /**
   * Not a unique key: NEUROLOGICAL has three rules and JAUNDICE two, so a lookup by syndrome can
   * find more than one.
   */
  syndrome: WHOSyndromeCode
  /** The rule's place: the first rule that holds names the syndrome. */
  priority: number
  /**
   * Belongs to the rule, not to the syndrome: yellow skin gives JAUNDICE with HIGH confidence,
   * dark urine alone gives it with MEDIUM.
   */
  confidence: SyndromeConfidence
  /**
   * A fixed text that cannot tell which sign matched, so its wording has to fit every combination
   * the rule accepts.
   */
  reasoning: string
  /** Of `any` and the two further lists at least one sign each must be present. */
  any?: readonly string[]
  /**
   * Asked for on top of `any`: severe dehydration turns vomiting into AWD by rule 13, and vomiting
   * without it does not meet that rule.
   */
  requires?: readonly string[]
  /**
   * A list apart from `any`, because signs added there would be alternatives to the fever instead
   * of companions to it. Fever with a cough is ILI by rule 14; add shortness of breath and rule 8
   * names it SARI first.
   */
  requires_any2?: readonly string[]
  /**
   * Works like the list above. Fever with seizures is MENINGITIS by rule 3, while seizures without
   * a fever fall through to NEUROLOGICAL at rule 6.
   */
  requires_any_extra?: readonly string[]
  /** None of these may be present. */
  absent?: readonly string[]
  /**
   * A condition on measured figures, for what no sign code tells. Like the other optional parts,
   * it narrows a rule only where it is given.
   */
  vital_check?: (vitals: EngineVitals) => boolean
}

/** Some signs here stand in no symptom catalogue: they are kept for callers that record more. */
export const SYNDROME_RULES: readonly SyndromeRule[] = [
  {
    syndrome: 'VHF',
    priority: 1,
    confidence: 'HIGH',
    reasoning: 'Hemorrhagic manifestation detected. VHF protocol must be activated.',
    any: [
      'bleeding',
      'bleeding_gums_or_nose',
      'bloody_sputum',
      'petechial_or_purpuric_rash',
      'bruising_or_ecchymosis',
      'hematuria',
      'blood_in_vomit',
    ],
  },
  {
    syndrome: 'MENINGITIS',
    priority: 2,
    confidence: 'HIGH',
    reasoning: 'Fever with nuchal rigidity fulfills WHO meningitis syndrome case definition.',
    any: ['fever', 'high_fever', 'sudden_onset_fever', 'very_high_fever'],
    requires: ['stiff_neck'],
  },
  {
    syndrome: 'MENINGITIS',
    priority: 3,
    confidence: 'MEDIUM',
    reasoning: 'Fever with neurological signs — meningitis/encephalitis must be excluded.',
    any: ['fever', 'high_fever'],
    requires_any_extra: ['altered_consciousness', 'photophobia', 'seizures', 'bulging_fontanelle'],
  },
  {
    syndrome: 'NEUROLOGICAL',
    priority: 4,
    confidence: 'HIGH',
    reasoning: 'Hydrophobia — pathognomonic for rabies. EMERGENCY protocol.',
    any: ['hydrophobia'],
  },
  {
    syndrome: 'NEUROLOGICAL',
    priority: 5,
    confidence: 'HIGH',
    reasoning: 'Acute flaccid paralysis — AFP protocol required (polio exclusion mandatory).',
    any: ['paralysis_acute_flaccid'],
  },
  {
    syndrome: 'NEUROLOGICAL',
    priority: 6,
    confidence: 'MEDIUM',
    reasoning: 'Altered consciousness or seizures indicate neurological involvement.',
    any: ['altered_consciousness', 'seizures', 'encephalitis_signs'],
  },
  {
    syndrome: 'BLOODY_DIARRHEA',
    priority: 7,
    confidence: 'HIGH',
    reasoning: 'Bloody diarrhoea meets WHO Bloody Diarrhoea syndrome definition.',
    any: ['bloody_diarrhea'],
  },
  {
    syndrome: 'SARI',
    priority: 8,
    confidence: 'HIGH',
    reasoning: 'Fever with respiratory distress meets WHO SARI case definition.',
    any: ['fever', 'high_fever', 'very_high_fever', 'sudden_onset_fever'],
    requires_any2: [
      'shortness_of_breath',
      'difficulty_breathing',
      'rapid_breathing',
      'oxygen_saturation_low',
      'respiratory_failure_signs',
    ],
  },
  {
    syndrome: 'JAUNDICE',
    priority: 9,
    confidence: 'HIGH',
    reasoning: 'Clinical jaundice (yellow sclera/skin) — acute jaundice syndrome.',
    any: ['jaundice'],
  },
  {
    syndrome: 'JAUNDICE',
    priority: 10,
    confidence: 'MEDIUM',
    reasoning: 'Dark urine or hepatomegaly may indicate hepatic involvement.',
    any: ['dark_urine', 'hepatomegaly'],
  },
  {
    syndrome: 'RASH_FEVER',
    priority: 11,
    confidence: 'HIGH',
    reasoning: 'Fever with rash meets WHO Febrile Rash Illness syndrome criteria.',
    any: ['fever', 'high_fever', 'very_high_fever'],
    requires_any2: [
      'rash_maculopapular',
      'rash_vesicular_pustular',
      'rash_face_first',
      'painful_rash',
      'skin_eschar',
      'mucosal_lesions',
      'genital_lesions',
    ],
  },
  {
    syndrome: 'AWD',
    priority: 12,
    confidence: 'HIGH',
    reasoning: 'Profuse watery diarrhoea — Acute Watery Diarrhoea syndrome. Exclude cholera.',
    any: ['rice_water_diarrhea', 'watery_diarrhea'],
  },
  {
    syndrome: 'AWD',
    priority: 13,
    confidence: 'MEDIUM',
    reasoning: 'Diarrhoea with severe dehydration — treat as AWD until proven otherwise.',
    any: ['diarrhea', 'vomiting'],
    requires: ['severe_dehydration'],
  },
  {
    syndrome: 'ILI',
    priority: 14,
    confidence: 'HIGH',
    reasoning: 'Fever with respiratory symptoms — Influenza-Like Illness syndrome.',
    any: ['fever', 'high_fever', 'low_grade_fever', 'sudden_onset_fever'],
    requires_any2: ['cough', 'dry_cough', 'sore_throat', 'coryza', 'runny_nose'],
  },
  {
    syndrome: 'OTHER',
    priority: 15,
    confidence: 'LOW',
    reasoning: 'Undifferentiated febrile illness — needs further clinical workup.',
    any: ['fever', 'high_fever', 'sudden_onset_fever', 'very_high_fever'],
  },
]

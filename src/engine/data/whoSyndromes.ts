/**
 * Folds the fine syndromes used in disease records into ten WHO codes by a plain lookup table.
 * Several keys share one code, as `febrile_rash` and `mild_rash_illness` both give `RASH_FEVER`,
 * so the way back is not unique. The row decides and not the wording of the key:
 * `hemorrhagic_fever_renal` is `VHF`, but `jaundice_hemorrhagic` is `JAUNDICE`. `satisfies`
 * rejects a value that is no WHO code while the exact keys stay known to the compiler.
 */
export type WHOSyndromeCode =
  | 'VHF'
  | 'MENINGITIS'
  | 'NEUROLOGICAL'
  | 'BLOODY_DIARRHEA'
  | 'SARI'
  | 'JAUNDICE'
  | 'RASH_FEVER'
  | 'AWD'
  | 'ILI'
  | 'OTHER'

/** The WHO syndrome that each of the catalogue's own, finer syndromes belongs to. */
export const ENGINE_TO_WHO_SYNDROME = {
  vhf: 'VHF',
  vhf_possible: 'VHF',
  gastrointestinal_hemorrhagic: 'VHF',
  hemorrhagic_fever: 'VHF',
  hemorrhagic_fever_renal: 'VHF',
  hemorrhagic_possible: 'VHF',
  tick_borne_hemorrhagic: 'VHF',

  jaundice_hemorrhagic: 'JAUNDICE',
  jaundice_syndrome: 'JAUNDICE',
  jaundice_renal: 'JAUNDICE',
  jaundice: 'JAUNDICE',
  acute_hepatitis: 'JAUNDICE',

  meningitis: 'MENINGITIS',

  encephalitis: 'NEUROLOGICAL',
  neurologic: 'NEUROLOGICAL',
  acute_flaccid_paralysis: 'NEUROLOGICAL',
  encephalitic: 'NEUROLOGICAL',
  neuroinvasive_possible: 'NEUROLOGICAL',
  neuropathy: 'NEUROLOGICAL',

  influenza_like_illness: 'ILI',
  acute_respiratory: 'ILI',

  severe_respiratory: 'SARI',
  respiratory_gastrointestinal_mixed: 'SARI',
  sari: 'SARI',

  respiratory_rash: 'RASH_FEVER',
  febrile_rash: 'RASH_FEVER',
  vesiculopustular_rash: 'RASH_FEVER',
  high_consequence_rash: 'RASH_FEVER',
  mild_febrile_rash: 'RASH_FEVER',
  mild_rash_illness: 'RASH_FEVER',
  rash_associated: 'RASH_FEVER',

  acute_watery_diarrhea: 'AWD',
  dehydrating_diarrhea: 'AWD',
  enteric: 'AWD',
  gastrointestinal: 'AWD',

  bloody_diarrhea_syndrome: 'BLOODY_DIARRHEA',
  acute_bloody_diarrhea: 'BLOODY_DIARRHEA',

  acute_febrile: 'OTHER',
  febrile: 'OTHER',
  febrile_arthralgia: 'OTHER',
  arboviral: 'OTHER',
  vector_borne: 'OTHER',
  travel_fever: 'OTHER',
  zoonotic: 'OTHER',
  chronic_febrile_zoonotic: 'OTHER',
  systemic_viral: 'OTHER',
  lymphadenitic_febrile: 'OTHER',
  shock_syndrome: 'OTHER',
  renal_failure: 'OTHER',
  gastrointestinal_systemic: 'OTHER',
  plague: 'OTHER',
  cutaneous_eschar: 'OTHER',
  cutaneous_ulcer: 'OTHER',
  bioterrorism: 'OTHER',
  bioterrorism_sentinel: 'OTHER',
  tick_borne: 'OTHER',
  undulant_fever: 'OTHER',
  parasitic: 'OTHER',
  skin_lesion: 'OTHER',
  lymphatic: 'OTHER',
  treponemal: 'OTHER',
  neonatal: 'OTHER',
  exposure_event: 'OTHER',
  cluster: 'OTHER',
  mortality: 'OTHER',
  perinatal: 'OTHER',
  child: 'OTHER',
  urinary: 'OTHER',
  ocular: 'OTHER',
  anaemia: 'OTHER',
  rickettsial: 'OTHER',
} as const satisfies Record<string, WHOSyndromeCode>

/**
 * The union of the table's keys, so a new syndrome needs a row above before typed code can use it.
 * Records come from JSON, which the compiler does not check, so the catalogue's test looks up
 * their syndromes at run time. An unlisted id yields undefined, not `OTHER`.
 */
export type EngineSyndromeId = keyof typeof ENGINE_TO_WHO_SYNDROME

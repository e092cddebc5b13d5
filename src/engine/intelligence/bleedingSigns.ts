/** Opens the way for a haemorrhagic fever in the ranking. Some signs stand in no catalogue. */
export const GUARD_RAIL_BLEEDING_SIGNS: readonly string[] = [
  'bleeding',
  'bleeding_gums_or_nose',
  'bloody_sputum',
  'haematemesis',
  'haematochezia',
  'haematuria',
  'haemorrhagic_skin_rash',
  'petechial_or_purpuric_rash',
  'bruising_or_ecchymosis',
  'melena',
]

/** Backs an officer's own suspicion of a haemorrhagic fever, for which dysentery counts as well. */
export const VHF_BLEEDING_EVIDENCE: readonly string[] = [
  ...GUARD_RAIL_BLEEDING_SIGNS,
  'bloody_diarrhea',
  'blood_in_vomit',
]

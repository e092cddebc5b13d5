// @translated

/** The syndromes that a case may hold, with their names. */
export const SYNDROME_CATALOGUE: ReadonlyMap<string, string> = new Map([
  ['ACUTE_FEBRILE_ILLNESS', 'Acute febrile illness'],
  ['ACUTE_HAEMORRHAGIC_FEVER', 'Acute haemorrhagic fever syndrome'],
  ['ACUTE_RESPIRATORY_SYNDROME', 'Acute respiratory syndrome'],
  ['SEVERE_ACUTE_RESPIRATORY_INFECTION', 'Severe acute respiratory infection (SARI)'],
  ['ACUTE_WATERY_DIARRHOEA', 'Acute watery diarrhoea'],
  ['ACUTE_BLOODY_DIARRHOEA', 'Acute bloody diarrhoea'],
  ['ACUTE_JAUNDICE_SYNDROME', 'Acute jaundice syndrome'],
  ['ACUTE_NEUROLOGICAL_SYNDROME', 'Acute neurological syndrome'],
  ['ACUTE_FLACCID_PARALYSIS', 'Acute flaccid paralysis'],
  ['RASH_ILLNESS_FEVER', 'Rash illness with fever'],
  ['RESPIRATORY_ILLNESS_NON_SEVERE', 'Non-severe respiratory illness (ILI)'],
  ['ACUTE_VECTOR_BORNE', 'Acute vector-borne febrile illness'],
  ['FOODBORNE_ILLNESS', 'Acute foodborne illness'],
  ['ZOONOTIC_EXPOSURE_ILLNESS', 'Illness following zoonotic exposure'],
  ['MENINGITIS_ENCEPHALITIS', 'Meningitis / encephalitis'],
  ['UNEXPLAINED_DEATH', 'Unexplained death — public-health concern'],
  ['CUTANEOUS_LESION_SYNDROME', 'Cutaneous / mucosal lesion syndrome'],
  ['HELMINTHIC_INFESTATION', 'Helminthic infestation'],
  ['CLUSTER_OUTBREAK_SIGNAL', 'Cluster / outbreak signal'],
  ['PUBLIC_HEALTH_EVENT_UNUSUAL', 'Public health event of national/international concern'],
])

// biome-ignore format: a syndrome a line
const DISEASES_BY_SYNDROME = {
  ACUTE_HAEMORRHAGIC_FEVER: ['ebola_virus_disease', 'marburg_virus_disease', 'lassa_fever', 'cchf', 'rift_valley_fever', 'hantavirus', 'dengue_severe'],
  ACUTE_VECTOR_BORNE: ['dengue', 'malaria_uncomplicated', 'malaria_severe', 'chikungunya', 'zika'],
  ACUTE_JAUNDICE_SYNDROME: ['yellow_fever', 'hepatitis_a', 'hepatitis_b', 'hepatitis_c', 'hepatitis_e'],
  SEVERE_ACUTE_RESPIRATORY_INFECTION: ['influenza_new_subtype_zoonotic', 'sars', 'mers', 'pneumonic_plague', 'anthrax_pulmonary', 'sari', 'severe_pneumonia_under5'],
  ACUTE_RESPIRATORY_SYNDROME: ['influenza_seasonal', 'covid_19', 'tuberculosis'],
  ACUTE_WATERY_DIARRHOEA: ['cholera', 'awd_non_cholera'],
  ACUTE_BLOODY_DIARRHOEA: ['shigellosis_dysentery', 'schistosomiasis_intestinal', 'trichuriasis'],
  ACUTE_FEBRILE_ILLNESS: ['typhoid_fever', 'epidemic_typhus'],
  MENINGITIS_ENCEPHALITIS: ['meningococcal_meningitis', 'nipah_virus', 'japanese_encephalitis', 'west_nile_fever'],
  ACUTE_FLACCID_PARALYSIS: ['polio'],
  ACUTE_NEUROLOGICAL_SYNDROME: ['rabies', 'neonatal_tetanus', 'trypanosomiasis'],
  RASH_ILLNESS_FEVER: ['measles', 'rubella', 'mpox', 'smallpox', 'chickenpox'],
  ZOONOTIC_EXPOSURE_ILLNESS: ['brucellosis', 'anthrax_cutaneous', 'leptospirosis', 'bubonic_plague', 'rickettsia_scrub_typhus', 'tularemia', 'dog_bite_rabies_exposure'],
  CUTANEOUS_LESION_SYNDROME: ['dracunculiasis', 'leprosy', 'onchocerciasis', 'yaws', 'trachoma'],
  HELMINTHIC_INFESTATION: ['lymphatic_filariasis', 'schistosomiasis_urinary', 'ascariasis', 'ancylostomiasis', 'strongyloidiasis'],
  FOODBORNE_ILLNESS: ['foodborne_illness'],
  UNEXPLAINED_DEATH: ['maternal_death', 'perinatal_death', 'under_five_death', 'cluster_of_deaths'],
  CLUSTER_OUTBREAK_SIGNAL: ['cluster_similar_symptoms'],
  PUBLIC_HEALTH_EVENT_UNUSUAL: ['public_health_event_unknown'],
}

/**
 * Turns the table round, from a syndrome with its diseases to a disease with its syndrome: the row
 * ACUTE_WATERY_DIARRHOEA gives the pairs cholera → ACUTE_WATERY_DIARRHOEA and awd_non_cholera →
 * ACUTE_WATERY_DIARRHOEA. A disease must stand in one row only, since a Map keeps the last pair of
 * a key and a second row would silently win. RESPIRATORY_ILLNESS_NON_SEVERE is in the catalogue
 * but has no row, so no disease leads to it. Membership of the haemorrhagic family is a separate
 * matter: yellow_fever is in CASE_VHF_FAMILY and yet belongs to ACUTE_JAUNDICE_SYNDROME here.
 */
export const DISEASE_TO_SYNDROME: ReadonlyMap<string, string> = new Map(
  Object.entries(DISEASES_BY_SYNDROME).flatMap(([syndrome, diseases]) =>
    diseases.map(disease => [disease, syndrome] as const),
  ),
)

/** Wider than the engine's family. At the border nobody can tell the first four apart. @english */
export const CASE_VHF_FAMILY: ReadonlyMap<string, string> = new Map([
  ['ebola_virus_disease', 'Viral Haemorrhagic Fever (VHF)'],
  ['marburg_virus_disease', 'Viral Haemorrhagic Fever (VHF)'],
  ['lassa_fever', 'Viral Haemorrhagic Fever (VHF)'],
  ['cchf', 'Viral Haemorrhagic Fever (VHF)'],
  ['hantavirus', 'Viral Haemorrhagic Fever (VHF) — Hantavirus type'],
  ['rift_valley_fever', 'Viral Haemorrhagic Fever (VHF) — Rift Valley Fever'],
  ['dengue_severe', 'Severe Dengue / VHF-family'],
  ['yellow_fever', 'Yellow Fever (VHF-family)'],
])

/**
 * Holds wording only; what a flag makes the officer do is settled by BANNER_ACTIONS in
 * recommendedActions.ts, which uses the same codes as keys. Six of these flags lead to an action
 * there: immediate isolation, emergency referral, and the AFP, cholera, rabies and bioterrorism
 * protocols. The other four, among them VHF_PROTOCOL_ACTIVATED and PREGNANCY_RISK_FLAG, add no
 * action through that table. So a text that is changed to ask for something else needs its action
 * changed there too, and a code that is renamed in one place alone loses either its label or its
 * action.
 */
export const GLOBAL_FLAG_LABELS: ReadonlyMap<string, string> = new Map([
  ['NEEDS_IMMEDIATE_ISOLATION', 'Isolate the traveller now'],
  ['NEEDS_IHR_NOTIFICATION', 'Notify the district'],
  ['NEEDS_EMERGENCY_REFERRAL', 'Emergency referral — do not delay'],
  ['NEEDS_PUBLIC_HEALTH_NOTIFICATION', 'Notify public health'],
  ['VHF_PROTOCOL_ACTIVATED', 'VHF protocol — full PPE and isolation'],
  ['AFP_SURVEILLANCE_ACTIVATED', 'AFP surveillance — two stool specimens'],
  ['CHOLERA_PROTOCOL_ACTIVATED', 'Cholera protocol — rehydrate aggressively'],
  ['RABIES_PROTOCOL_ACTIVATED', 'Rabies protocol — refer as an emergency now'],
  ['BIOTERRORISM_PROTOCOL_ACTIVATED', 'Bioterrorism protocol — maximum isolation and notify WHO'],
  ['PREGNANCY_RISK_FLAG', 'Pregnancy risk — refer at once if pregnant'],
])

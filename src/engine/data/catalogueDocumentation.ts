/** Where the catalogue comes from and what the scorer takes. Documentation only: no result reads it. */
export interface CatalogueSource {
  id: string
  title: string
  url?: string
  notes?: string
}

/**
 * The catalogue factory copies these fields into a new object and adds `disease_count` there,
 * taken from the length of the joined record list. A count typed in here would be overwritten by
 * that one. The version fields are plain text that nothing in this module compares.
 */
export const CATALOGUE_METADATA = {
  dataset_name: 'riz_ude_unified_matcher_v3',
  version: '3.1.0',
  schema_version: '3.0.0',
  calibration_version: '3.1.0',
  created_utc: '2026-04-17T00:00:00Z',
  updated_utc: '2026-04-23T00:00:00Z',
  purpose:
    'A weighted, audit-friendly disease scoring engine for syndromic triage at points of entry, aligned with WHO guidance and the IHR.',
  design_note:
    'An explainable rules engine, not a statistically calibrated diagnostic model. Weights are likelihood-ratio calibrated from a standard infectious-diseases textbook and from the WHO AFRO IDSR guidelines of 2021. The intelligence layer applies the syndrome and outbreak bonuses.',
  scope_note:
    'Covers all always-notifiable diseases of IHR Annex 2, all WHO AFRO IDSR Priority 1 diseases, and the travel-medicine differentials most relevant to points of entry in East and Central Africa.',
}

/**
 * Each catalogue gets this very array, not a copy, so a change made through one catalogue shows in
 * the others. An entry has either a `url` or `notes` here, and both are optional in the type, so a
 * reader must cope with either being undefined.
 */
export const CATALOGUE_SOURCES: CatalogueSource[] = [
  {
    id: 'WHO_IHR_2005_ANNEX2',
    title: 'International Health Regulations (2005) — Annex 2',
    url: 'https://www.who.int/publications/i/item/9789241580496',
  },
  {
    id: 'WHO_AFRO_IDSR_2021',
    title: 'WHO AFRO IDSR Technical Guidelines 2021 (3rd Ed.)',
    url: 'https://www.afro.who.int/publications/technical-guidelines-integrated-disease-surveillance-and-response-african-region-third',
  },
  {
    id: 'WHO_DISEASE_FACT_SHEETS',
    title: 'WHO Disease Fact Sheets 2024',
    url: 'https://www.who.int/news-room/fact-sheets',
  },
  {
    id: 'CDC_YELLOW_BOOK_2024',
    title: "CDC Yellow Book 2024 — Travelers' Health",
    url: 'https://wwwnc.cdc.gov/travel/page/yellowbook-home',
  },
  {
    id: 'INFECTIOUS_DISEASES_TEXTBOOK_9',
    title: 'Principles and Practice of Infectious Diseases (9th Ed.)',
    notes: 'LR-calibrated symptom weights',
  },
  {
    id: 'TRAVEL_MEDICINE_SURVEILLANCE',
    title: 'Travel-medicine surveillance network database',
    notes: 'Prevalence calibration in symptomatic returning travellers',
  },
]

/**
 * One array serves five vaccines below, so a status added here is offered for all five at once.
 * Yellow fever spells out its own list because it alone also tells an invalid or expired
 * certificate apart.
 */
const VACCINATION_STATUSES = ['unknown', 'documented_valid', 'not_vaccinated']

/**
 * The strings describe a field in prose, while the arrays under `vaccination_history` list the
 * accepted values. Nothing is validated by it at run time. `DiseaseCatalogue` takes its type from
 * this constant, so renaming a key changes that interface too.
 */
export const INPUT_SCHEMA = {
  selected_symptoms: 'Ids of symptom_catalog that are confirmed present.',
  explicit_absent_symptoms:
    'Optional: ids confirmed absent. Only these trigger absent-hallmark penalties.',
  selected_exposures: 'Optional: ids of exposure_catalog.',
  outbreak_context:
    'Optional: ids of the diseases active in the source, destination or transit corridor.',
  vaccination_history: {
    yellow_fever: [
      'unknown',
      'documented_valid',
      'documented_invalid_or_expired',
      'not_vaccinated',
    ],
    measles: VACCINATION_STATUSES,
    rubella: VACCINATION_STATUSES,
    polio: VACCINATION_STATUSES,
    covid_19: VACCINATION_STATUSES,
    rabies: VACCINATION_STATUSES,
  },
  clinical_context: {
    days_since_onset: 'Optional: a whole number of days.',
    temperature_c: 'Optional: a number.',
    age_group: 'Optional: child, adolescent, adult or older_adult.',
    pregnant: 'Optional: true or false.',
  },
}

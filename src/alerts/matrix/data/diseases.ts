// The diseases of IHR 2005 Annex 2. @translated

export interface ReferenceDisease {
  /**
   * Also the key into `SEARCH_TERMS`, so the two have to change together. With `VHF_EBOLA` the
   * term is `Ebola`; without that entry it would fall back to `Ebola (VHF)`, and an alert for
   * `Ebola virus disease` would no longer be counted.
   */
  code: string
  /** In the disease catalogue. */
  id: string
  /**
   * Doubles as the search term where `SEARCH_TERMS` has no entry: `Yellow fever` is sought, in
   * small letters, in the disease name, title and syndrome of the stored alerts that are not
   * deleted. A name that alerts do not write out in full, such as one with a bracket, needs an
   * entry there.
   */
  name: string
  /** Why the disease is on the list. */
  basis: string
}

/**
 * Three of these four have a search term of their own. SARS is sought by its whole name, so an
 * alert counts only if it spells that out. The `id` plays no part in the count: it fetches the
 * thresholds, and where the catalogue has no record for it both stay undefined.
 */
export const TIER1_REFERENCE: readonly ReferenceDisease[] = [
  {
    code: 'SMALLPOX',
    id: 'smallpox',
    name: 'Smallpox (Variola)',
    basis:
      'Declared eradicated in 1980: any case means a laboratory escape or a deliberate release.',
  },
  {
    code: 'WILD_POLIO',
    id: 'polio',
    name: 'Poliomyelitis (wild poliovirus)',
    basis: 'Close to eradication: one paralysed child stands for hundreds of silent infections.',
  },
  {
    code: 'NOVEL_FLU',
    id: 'influenza_new_subtype_zoonotic',
    name: 'Novel influenza A subtype',
    basis: 'Few people are immune to a new subtype, so it can start a pandemic.',
  },
  {
    code: 'SARS',
    id: 'sars',
    name: 'Severe Acute Respiratory Syndrome',
    basis: 'Spread by air travel to some 30 countries in 2003 and killed about one patient in ten.',
  },
]

/**
 * Cholera, yellow fever, West Nile fever, MERS and Rift Valley fever are sought by name, the other
 * nine by their term. A term may match inside a word: `Mening` finds both `meningitis` and
 * `meningococcal`. One alert can count for several diseases, as a title with both cholera and
 * yellow fever adds 1 to each, so the counts do not add up to the number of alerts.
 */
export const TIER2_REFERENCE: readonly ReferenceDisease[] = [
  {
    code: 'CHOLERA',
    id: 'cholera',
    name: 'Cholera',
    basis: 'Causes explosive waterborne outbreaks and can kill within hours if untreated.',
  },
  {
    code: 'PNEUMONIC_PLAG',
    id: 'pneumonic_plague',
    name: 'Pneumonic plague',
    basis: 'Passes between people by droplets and is almost always fatal without early treatment.',
  },
  {
    code: 'YELLOW_FEVER',
    id: 'yellow_fever',
    name: 'Yellow fever',
    basis: 'Mosquitoes can spread it through cities; about half of severe cases die.',
  },
  {
    code: 'VHF_EBOLA',
    id: 'ebola_virus_disease',
    name: 'Ebola (VHF)',
    basis: 'Spreads by body fluids and kills about half of those infected.',
  },
  {
    code: 'VHF_MARBURG',
    id: 'marburg_virus_disease',
    name: 'Marburg (VHF)',
    basis: 'Comes from fruit bats and spreads by body fluids; 24 to 88% of cases have died.',
  },
  {
    code: 'VHF_LASSA',
    id: 'lassa_fever',
    name: 'Lassa (VHF)',
    basis: 'Carried by rodents in West Africa; spreads in hospitals and is exported by travellers.',
  },
  {
    code: 'VHF_CCHF',
    id: 'cchf',
    name: 'Crimean-Congo HF',
    basis: 'Caught from ticks, livestock or patients; 10 to 40% of cases die.',
  },
  {
    code: 'WEST_NILE',
    id: 'west_nile_fever',
    name: 'West Nile fever',
    basis: 'Carried to new regions by birds and mosquitoes; can cause fatal encephalitis.',
  },
  {
    code: 'MENINGOCOCC',
    id: 'meningococcal_meningitis',
    name: 'Meningococcal disease',
    basis: 'Causes epidemics in the African meningitis belt and at mass gatherings.',
  },
  {
    code: 'MERS_COV',
    id: 'mers',
    name: 'MERS-CoV',
    basis: 'Comes from camels and spreads in hospitals; about 35% of reported cases have died.',
  },
  {
    code: 'SARS_COV_2',
    id: 'covid_19',
    name: 'SARS-CoV-2 / COVID',
    basis: 'Caused the pandemic of 2020; new variants can spread worldwide within weeks.',
  },
  {
    code: 'MPOX_CLADE_I',
    id: 'mpox',
    name: 'Mpox (clade I)',
    basis: 'Spreads by close contact; its surge across borders led to a PHEIC in 2024.',
  },
  {
    code: 'RVF',
    id: 'rift_valley_fever',
    name: 'Rift Valley fever',
    basis: 'Strikes livestock and people after floods, and moves with the animal trade.',
  },
  {
    code: 'DENGUE',
    id: 'dengue_severe',
    name: 'Dengue (severe)',
    basis: 'Causes large urban epidemics; shock and bleeding kill without prompt care.',
  },
]

/** What alerts call a disease, where they never use its name above. @english */
export const SEARCH_TERMS: ReadonlyMap<string, string> = new Map([
  ['SMALLPOX', 'Smallpox'],
  ['WILD_POLIO', 'Polio'],
  ['NOVEL_FLU', 'Novel influenza'],
  ['PNEUMONIC_PLAG', 'Pneumonic'],
  ['VHF_EBOLA', 'Ebola'],
  ['VHF_MARBURG', 'Marburg'],
  ['VHF_LASSA', 'Lassa'],
  ['VHF_CCHF', 'Crimean-Congo'],
  ['MENINGOCOCC', 'Mening'],
  ['SARS_COV_2', 'COVID'],
  ['MPOX_CLADE_I', 'Mpox'],
  ['DENGUE', 'Severe dengue'],
])

/**
 * Lists the exposure codes with their labels and derives the type of a valid code from that same
 * list, so the two cannot drift apart. `as const` keeps each id as a literal, and `satisfies`
 * checks the shape of the rows without widening the ids to `string`. The catalogue factory
 * publishes the list as `exposure_catalog`. Disease records refer to the ids as keys of
 * `exposure_weights`, and the catalogue's test reports a key it cannot find here, so renaming an
 * id means renaming it in the records too.
 */
export interface EngineExposureEntry {
  id: string
  label: string
}

/** The exposure codes that disease records weigh. The questionnaire may emit others beside them. */
export const EXPOSURE_CATALOG = [
  { id: 'close_contact_case', label: 'Close contact with symptomatic case' },
  { id: 'contact_body_fluids', label: 'Direct contact with body fluids' },
  { id: 'contact_dead_body', label: 'Contact with dead body / funeral exposure' },
  { id: 'funeral_or_burial_exposure', label: 'Funeral or burial participation' },
  { id: 'healthcare_exposure', label: 'Healthcare or caregiving exposure' },
  { id: 'travel_from_outbreak_area', label: 'Travel from outbreak/affected area' },
  { id: 'residence_in_outbreak_area', label: 'Residence in outbreak/affected area' },
  { id: 'unsafe_water', label: 'Unsafe water / poor sanitation' },
  { id: 'contaminated_food_or_water', label: 'Likely contaminated food or water' },
  { id: 'poultry_or_live_bird_exposure', label: 'Poultry / live bird / bird market exposure' },
  {
    id: 'camel_exposure_or_mideast_healthcare',
    label: 'Camel exposure or recent healthcare in Middle East',
  },
  { id: 'rodent_exposure', label: 'Rodent exposure / rodent-contaminated surfaces' },
  { id: 'mosquito_exposure', label: 'Mosquito exposure in endemic area' },
  {
    id: 'flood_livestock_exposure',
    label: 'Livestock, raw animal tissues, or flood/agricultural outbreak',
  },
  { id: 'contact_with_rash_case', label: 'Contact with person with rash illness' },
  {
    id: 'unvaccinated_or_unknown_vaccination',
    label: 'Unvaccinated or vaccination status unknown',
  },
  { id: 'contact_with_paralysis_case', label: 'Contact with acute flaccid paralysis case' },
  { id: 'flea_or_rodent_exposure', label: 'Flea bite / rodent exposure' },
  {
    id: 'animal_bite_or_wildlife_contact',
    label: 'Animal bite, scratch, or wildlife carcass contact',
  },
  { id: 'sexual_contact', label: 'Recent sexual contact with symptomatic person' },
  { id: 'laboratory_exposure', label: 'Laboratory exposure (biosafety incident)' },
  {
    id: 'affected_healthcare_facility_exposure',
    label: 'Exposure to affected healthcare facility or cluster',
  },
  { id: 'crowded_closed_setting', label: 'Crowded enclosed setting / respiratory spread risk' },
  { id: 'tick_bite', label: 'Tick bite or exposure in tick-endemic area' },
  {
    id: 'raw_meat_or_unpasteurised_dairy',
    label: 'Raw meat, blood, or unpasteurised dairy consumption',
  },
  { id: 'fresh_water_contact', label: 'Fresh water contact (rivers, flooding, wading)' },
] as const satisfies readonly EngineExposureEntry[]

/**
 * Indexing by `number` and then by `'id'` gives the union of the literal ids, so a new row extends
 * the type by itself. A repeated id would merge silently into the union. Codes from outside the
 * list, such as the `livestock_raw_dairy_abattoir` that the catalogue's test admits, are not
 * members.
 */
export type EngineExposureCode = (typeof EXPOSURE_CATALOG)[number]['id']

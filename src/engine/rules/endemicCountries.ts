import type { DiseaseId } from '../data/diseaseIds'
import endemicCountries from './data/endemicCountries.json'

/** Where each disease is endemic, as ISO alpha-2 codes. Some codes stand twice. */
export const ENDEMIC_COUNTRIES: Partial<Record<DiseaseId, readonly string[]>> = endemicCountries

/** The countries of one disease, each once; none for a disease that has no row. */
export function endemicCountriesOf(id: DiseaseId): string[] {
  return [...new Set(ENDEMIC_COUNTRIES[id])]
}

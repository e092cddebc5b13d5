import { isRecord } from '@/records/guards'
import type { DiseaseRecord } from '../diseaseRecord'

/** The diseases that are endemic where the traveller has been, in catalogue order. */
export function buildOutbreakContext(
  diseases: readonly DiseaseRecord[],
  visited: unknown,
): string[] {
  const countries = new Set(Array.isArray(visited) ? visited.map(countryCode) : [])
  return diseases
    .filter(({ endemic_countries }) => endemic_countries?.some(code => countries.has(code)))
    .map(({ id }) => id)
}

/** Countries come as codes or as rows of a journey. */
function countryCode(item: unknown): string | null {
  const code = isRecord(item) ? item.country_code : item
  return typeof code === 'string' ? code.toUpperCase() : null
}

import type { DiseaseRecord } from '../diseaseRecord'
import { namedCountries } from '../reportTexts/journey'
import type { VisitedCountry } from '../scorer/findings'

/** A stop of the journey, with the country's code as it was passed. */
export interface Stop {
  code: string
  role: string
}

export function readStops(visited?: readonly (VisitedCountry | string)[] | null): Stop[] {
  return namedCountries(visited).map(stop =>
    typeof stop === 'string'
      ? { code: stop, role: 'VISITED' }
      : { code: stop.country_code, role: stop.travel_role || 'VISITED' },
  )
}

/** The countries of the journey where the disease is endemic. */
export function endemicCountriesVisited(
  { endemic_countries }: DiseaseRecord,
  visited: readonly Stop[],
): string[] {
  return visited
    .map(({ code }) => code)
    .filter(code => endemic_countries?.includes(code.toUpperCase()))
}

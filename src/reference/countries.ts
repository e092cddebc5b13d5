import rows from './data/countries.json'

export interface CountrySubdivision {
  /** Without the country's own code: "AB", not "CA-AB". */
  code: string
  name: string
  /** Its kind, such as "province"; told for a few countries only. */
  subdivision: string | null
}

export interface CountryRecord {
  code2: string
  code3: string
  /** The usual English name, which is not always that of the state list. */
  name: string
  capital: string
  region: string
  subregion: string
  states: CountrySubdivision[]
}

declare global {
  /** The world's countries, wrapped in a list of one: its readers unwrap it. */
  var COUNTRIES: [CountryRecord[]] | undefined
}

/** The answer for those whose nationality nobody can tell or who have none: travel documents' own code. */
export const NO_NATIONALITY: CountryRecord = {
  code2: 'XX',
  code3: 'XXX',
  name: 'Not known or stateless',
  capital: '',
  region: '',
  subregion: '',
  states: [],
}

const SUBDIVISIONS_DELAY_MS = 10_000

/** Sets `COUNTRIES` at once. Its long lists of subdivisions follow when the start is over. */
export function initCountries() {
  const countries = rows.map(row => ({ ...row, states: [] }))
  globalThis.COUNTRIES = [countries]
  setTimeout(addSubdivisions, SUBDIVISIONS_DELAY_MS, countries)
}

/** By its two-letter or its three-letter code, in capitals; `NO_NATIONALITY` has a name too. */
export function findCountry(code: string): CountryRecord | undefined {
  const isNamed = ({ code2, code3 }: CountryRecord) => code2 === code || code3 === code
  return globalThis.COUNTRIES?.flat().find(isNamed) ?? [NO_NATIONALITY].find(isNamed)
}

async function addSubdivisions(countries: CountryRecord[]) {
  try {
    const { default: subdivisions } = await import('./data/subdivisions.json')
    const statesOf = new Map<string, CountrySubdivision[]>(Object.entries(subdivisions))
    for (const country of countries) country.states = statesOf.get(country.code2) ?? []
  } catch {
    // A browser that is offline before it has kept every file: the countries do without.
  }
}

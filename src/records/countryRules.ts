import { parseJson } from './keyValueStorage'

/** Travellers who come from or through these countries are followed up for 21 days. */
export const EBOLA_PRONE_COUNTRIES = [
  { alpha2: 'CD', alpha3: 'COD' },
  { alpha2: 'KE', alpha3: 'KEN' },
  { alpha2: 'QW', alpha3: 'QWB' },
] as const

export const EBOLA_PRONE_ALPHA2 = EBOLA_PRONE_COUNTRIES.map(country => country.alpha2)

/** Names under which older records and accounts know the tenants. */
export const COUNTRY_NAME_CODES: ReadonlyMap<string, string> = new Map([
  ['KAVELIA', 'QV'],
  ['BRENNIA', 'QW'],
  ['SALDOVA', 'QU'],
  ['PEMVARO', 'QY'],
])

const HOME_TENANT = 'QV'
const MAX_COUNTRIES_VISITED = 20

/** A tenant's code for its name; any other text comes back upper-cased. */
export function normalizeCountryCode(value: unknown): string {
  const code = String(value ?? '')
    .trim()
    .toUpperCase()
  return COUNTRY_NAME_CODES.get(code) ?? code
}

export function tenantCountryCode(): string {
  return normalizeCountryCode(globalThis.COUNTRY_CODE) || HOME_TENANT
}

/** A code of two or three letters, or null. */
export function asCountryCode(value: unknown): string | null {
  if (typeof value !== 'string') return null
  const code = value.trim().toUpperCase()
  return /^[A-Z]{2,3}$/.test(code) ? code : null
}

/** Whether those who come from there are followed up. A country does not follow up its own people. */
export function isPriorityCountry(value: unknown): boolean {
  const [code, home] = [asCountryCode(value), tenantCountryCode()]
  return EBOLA_PRONE_COUNTRIES.some(
    ({ alpha2, alpha3 }) =>
      (code === alpha2 || code === alpha3) && home !== alpha2 && home !== alpha3,
  )
}

/** The codes of a list, or of its JSON text, each once; a long list keeps the priority countries. */
export function normalizeCountriesVisited(visited: unknown): string[] {
  const list = typeof visited === 'string' ? parseJson(visited) : visited
  if (!Array.isArray(list)) return []
  const codes = [...new Set(list.map(asCountryCode).filter(code => code !== null))]
  if (codes.length <= MAX_COUNTRIES_VISITED) return codes
  const others = codes.filter(code => !isPriorityCountry(code))
  return [...codes.filter(isPriorityCountry), ...others].slice(0, MAX_COUNTRIES_VISITED)
}

export interface Journey {
  direction?: unknown
  origin?: unknown
  /** The countries of the last 21 days: a list of codes or its JSON text. */
  visited?: unknown
}

/** Whether a traveller needs the 21-day follow-up, and for which countries. Who leaves does not. */
export function followUpRequired(journey: Journey | null | undefined) {
  const { direction, origin, visited } = journey ?? {}
  const isExit = /^\s*exit\s*$/i.test(String(direction ?? ''))
  const originCode = asCountryCode(origin)
  const reasons: string[] = []
  if (!isExit) {
    if (isPriorityCountry(originCode)) reasons.push(`EBOLA_PRONE_ORIGIN:${originCode}`)
    const risky = normalizeCountriesVisited(visited).filter(isPriorityCountry).sort()
    for (const code of risky) {
      if (code !== originCode) reasons.push(`EBOLA_PRONE_VISITED:${code}`)
    }
  }
  return { required: reasons.length > 0, reasons }
}

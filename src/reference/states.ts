import isoStates from './data/isoStates.json'

/** A state, or another issuer, that a travel document may name by a three-letter code. */
export interface IcaoStateRow {
  a3: string
  /** Shared by some rows: never look a row up by it. */
  a2: string
  name: string
  /** Stands for people or bodies that are no country. */
  special?: true
}

const special = (a3: string, a2: string, name: string): IcaoStateRow => {
  return { a3, a2, name, special: true }
}

/** Codes that travel documents use beside the standard's countries, in the order of the pickers. */
const OTHER_ISSUERS: readonly IcaoStateRow[] = [
  special('XXA', 'XA', 'Stateless person (1954 Convention)'),
  special('XXB', 'XB', 'Refugee (1951 Convention)'),
  special('XXC', 'XC', 'Refugee (other)'),
  special('XXX', 'XX', 'Unspecified nationality'),
  special('UNO', 'UN', 'United Nations (laissez-passer)'),
  special('UNA', 'UN', 'UN specialised agency'),
  special('UNK', 'XK', 'Kosovo (UNMIK)'),
  special('XOM', 'XO', 'Sovereign Military Order of Malta'),
  special('XPO', 'XP', 'INTERPOL'),
  special('XBA', 'XB', 'African Development Bank'),
  special('XIM', 'XI', 'Afreximbank'),
  special('XCC', 'XC', 'Caribbean Community'),
  special('XEC', 'XE', 'ECOWAS'),
  special('XDC', 'XD', 'SADC'),
  special('XCE', 'XC', 'Council of Europe'),
  special('XES', 'XE', 'Organisation of Eastern Caribbean States'),
  special('XMP', 'XM', 'Parliamentary Assembly of the Mediterranean'),
  special('XCO', 'XC', 'Common Market for Eastern and Southern Africa (COMESA)'),
  special('EUE', 'EU', 'European Union'),
  { a3: 'RKS', a2: 'XK', name: 'Kosovo' },
  special('GBD', 'GB', 'British Overseas Territories citizen'),
  special('GBN', 'GB', 'British National (Overseas)'),
  special('GBO', 'GB', 'British Overseas citizen'),
  special('GBP', 'GB', 'British protected person'),
  special('GBS', 'GB', 'British subject'),
]

export const ICAO_STATES: readonly IcaoStateRow[] = [...isoStates, ...OTHER_ISSUERS]
export const ICAO_COUNTRIES = ICAO_STATES.filter(state => !state.special)

/** Codes that machine-readable zones print in place of a three-letter one. */
export const MRZ_STATE_ALIASES: ReadonlyMap<string, string> = new Map([
  ['D', 'DEU'],
  ['D<<', 'DEU'],
])

const statesByCode = new Map(ICAO_STATES.map(state => [state.a3, state]))

type MaybeText = string | null | undefined

/** The code that is stored for one as read; an unlisted code passes through. */
export function canonicalStateCode(code: MaybeText): string | null {
  const trimmed = (code ?? '').toUpperCase().trim()
  const bare = trimmed.replaceAll('<', '')
  return MRZ_STATE_ALIASES.get(trimmed) ?? MRZ_STATE_ALIASES.get(bare) ?? (bare || null)
}

export function findStateByCode(code: MaybeText): IcaoStateRow | null {
  return statesByCode.get(canonicalStateCode(code) ?? '') ?? null
}

export function stateNameForCode(code: MaybeText): string {
  if (!code) return '—'
  return findStateByCode(code)?.name ?? `${code} (unlisted code)`
}

export function alpha2ForStateCode(code: MaybeText): string | null {
  return findStateByCode(code)?.a2 ?? null
}

import type { PoeRow } from '@/reference/poeBundle'

/** The part of the country that a national administrator looks at; an empty code stands for all. */
export interface HomeScopeFilter {
  pheoc: string
  district: string
  poe: string
}

export const WHOLE_COUNTRY: HomeScopeFilter = { pheoc: '', district: '', poe: '' }

/** What the server is told of the filter: its narrowest choice. Only a national role may ask. */
export function homeScopeQuery(roleKey: string, { pheoc, district, poe }: HomeScopeFilter) {
  if (roleKey !== 'NATIONAL_ADMIN') return ''
  if (poe) return `&scope_poe=${encodeURIComponent(poe)}`
  if (district) return `&scope_district=${encodeURIComponent(district)}`
  return pheoc ? `&scope_pheoc=${encodeURIComponent(pheoc)}` : ''
}

/**
 * The codes that each chooser offers under the wider choices. Provinces and districts go by their
 * names: the server knows them by no other code.
 */
export function scopeOptions(poes: PoeRow[], { pheoc, district }: HomeScopeFilter) {
  const inPheoc = poes.filter(row => !pheoc || row.province === pheoc)
  const inDistrict = inPheoc.filter(row => !district || row.district === district)
  return {
    pheocs: sortedCodes(poes.map(row => row.province)),
    districts: sortedCodes(inPheoc.map(row => row.district)),
    poes: sortedCodes(inDistrict.map(row => row.poe_code)),
  }
}

function sortedCodes(codes: string[]) {
  return [...new Set(codes.filter(Boolean))].sort()
}

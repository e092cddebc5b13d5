/*
 * Filters and groups the alert contacts for the roster, and counts them by place. One path keeps
 * the contacts that pass all filters together and gathers them by point of entry and level; the
 * other splits a list recursively by the place fields, widest first. Neither changes the contacts
 * it is given, so both can be run again whenever the list or a filter changes.
 */
import { groupBy } from '@/records/lists'
import { matchesSearch } from '@/shell/lists/matchesSearch'
import { PERSON_FIELDS, type PoeContact, type ReceiveFlag } from '../contact'
import { levelRank } from '../levels'

export const SUBSCRIPTION_FILTERS = new Map<string, { flag: ReceiveFlag; label: string }>([
  ['tier1', { flag: 'receives_tier1', label: 'IHR Tier 1' }],
  ['tier2', { flag: 'receives_tier2', label: 'IHR Tier 2' }],
  ['critical', { flag: 'receives_critical', label: 'Critical alerts' }],
  ['breach', { flag: 'receives_breach_alerts', label: '7-1-7 breaches' }],
  ['daily', { flag: 'receives_daily_report', label: 'Daily report' }],
  ['weekly', { flag: 'receives_weekly_report', label: 'Weekly report' }],
])

/** From the widest to the narrowest. */
export const PLACE_FIELDS = ['country_code', 'district_code', 'poe_code'] as const
export const PLACE_ICONS = ['globe', 'building', 'pin'] as const

/** An empty text filters nothing. */
export const NO_FILTERS = {
  search: '',
  level: '',
  subscription: '',
  country_code: '',
  district_code: '',
  poe_code: '',
}
export type RosterFilters = typeof NO_FILTERS

const SEARCHED_FIELDS = [...PERSON_FIELDS, 'poe_code', 'district_code'] as const
const EQUAL_FIELDS = ['level', ...PLACE_FIELDS] as const

/**
 * A subscription key that the map does not know finds no flag, so it filters out nobody.
 */
function passes(contact: PoeContact, filters: RosterFilters) {
  const flag = SUBSCRIPTION_FILTERS.get(filters.subscription)?.flag
  const searched = SEARCHED_FIELDS.map(field => contact[field])
  return (
    matchesSearch(filters.search, searched) &&
    (!flag || contact[flag]) &&
    EQUAL_FIELDS.every(field => !filters[field] || contact[field] === filters[field])
  )
}

/** The contacts that pass the filters, by point of entry and level. */
export function groupContacts(all: readonly PoeContact[], filters: RosterFilters) {
  const passing = all.filter(contact => passes(contact, filters))
  // Groups are ordered by code and then by escalation; an unknown level ranks -1 and so comes
  // before 'POE'.
  return [...groupBy(passing, ({ poe_code, level }) => `${poe_code}|${level}`)]
    .map(([key, contacts]) => {
      const [{ poe_code, district_code, level }] = contacts
      return { key, poe_code, district_code, level, contacts }
    })
    .sort((a, b) => a.poe_code.localeCompare(b.poe_code) || levelRank(a.level) - levelRank(b.level))
}

export interface Jurisdiction {
  code: string
  /** The codes from its country down to itself. */
  path: string[]
  /**
   * Includes the contacts counted again in its parts.
   */
  count: number
  parts: Jurisdiction[]
}

/** Countries with their districts with their points of entry, as far as they have contacts. */
export function jurisdictionTree(all: readonly PoeContact[], above: string[] = []): Jurisdiction[] {
  // The length of the path is the depth: no code above picks the country, two codes pick the point
  // of entry, and three find no field, which ends the recursion with empty parts.
  const field = PLACE_FIELDS[above.length]
  if (!field) return []
  return [...groupBy(all, contact => contact[field])]
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([code, contacts]) => {
      const path = [...above, code]
      return { code, path, count: contacts.length, parts: jurisdictionTree(contacts, path) }
    })
}

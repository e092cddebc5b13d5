/*
 * Filters the points of entry for the list, gathers them by province and finds the neighbours of
 * one point. The functions work on the rows they are given and leave them unchanged. Grouping and
 * neighbours share `provinceName`, so both agree on where a point belongs.
 */
import { groupBy } from '@/records/lists'
import { t } from '@/shell/language/translate'
import { matchesSearch } from '@/shell/lists/matchesSearch'
import type { PointOfEntry } from '../places'

/**
 * The fixed values also give `PoeFilters` its type, so a filter added here is allowed there at
 * once.
 */
export const MODE_FILTERS = [
  { value: 'ALL', label: 'All' },
  { value: 'land', label: 'Land' },
  { value: 'air', label: 'Air' },
  { value: 'water', label: 'Water' },
] as const

export const FLAG_FILTERS = [
  { value: 'ALL', label: 'All Types' },
  { value: 'major', label: 'Major' },
  { value: 'osbp', label: 'OSBP' },
  { value: 'national', label: 'National' },
] as const

/**
 * Needs an entry for each flag above except 'ALL', which `filterPoes` handles before looking here.
 */
const FLAG_FIELDS = {
  major: 'is_major_entry',
  osbp: 'is_recommended_osbp',
  national: 'is_national_level',
} as const

const SEARCHED_FIELDS = [
  'poe_name',
  'district',
  'province',
  'poe_code',
  'admin_level_1',
  'border_country',
  'regional_cluster_or_rpheoc',
] as const

export interface PoeFilters {
  mode: (typeof MODE_FILTERS)[number]['value']
  flag: (typeof FLAG_FILTERS)[number]['value']
  search: string
}

export function filterPoes(
  poes: readonly PointOfEntry[],
  { mode = 'ALL', flag = 'ALL', search = '' }: Partial<PoeFilters>,
) {
  // A point must pass all three tests. A filter left out counts as 'ALL', or as an empty search.
  return poes.filter(poe => {
    const searched = SEARCHED_FIELDS.map(field => poe[field])
    return (
      (mode === 'ALL' || poe.transport_mode === mode) &&
      (flag === 'ALL' || poe[FLAG_FIELDS[flag]]) &&
      matchesSearch(search, searched)
    )
  })
}

export const provinceName = (poe: PointOfEntry) => poe.admin_level_1 || poe.province

export const isUnderPheoc = (poe: PointOfEntry) => poe.admin_level_1_type === 'PHEOC'

/** The first point of a province says what kind of province it is. */
export function groupByProvince(all: readonly PointOfEntry[]) {
  // A group exists only because a point fell into it, so `poes[0]` is always there. Points with no
  // province name share one group.
  return [...groupBy(all, poe => provinceName(poe) || t('Unknown'))]
    .map(([name, poes]) => ({ name, isPheoc: isUnderPheoc(poes[0]), poes }))
    .sort((a, b) => a.name.localeCompare(b.name))
}

/** The other points of the same province, and of the same district. */
export function neighboursOf(poe: PointOfEntry, all: readonly PointOfEntry[]) {
  // Left out by id, not by object, so the point is also recognised after a refresh has made new
  // rows. A neighbour in the same province and district is in both lists.
  const others = all.filter(({ id }) => id !== poe.id)
  return {
    siblings: others.filter(other => provinceName(other) === provinceName(poe)),
    sameDistrict: others.filter(other => other.district === poe.district),
  }
}

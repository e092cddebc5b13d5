import { row, text, textOrNull } from '@/records/rowReader'
import { isFlagSet, upperCode } from '@/records/values'
import type { SelfScreeningSummary } from '../selfScreeningSummary'

export const readFilters = row({
  riskFilter: textOrNull,
  passFilter: textOrNull,
  flaggedOnly: isFlagSet,
  suspectedOnly: isFlagSet,
  /** The search. */
  q: text,
})

export type ListFilters = ReturnType<typeof readFilters>

export const NO_FILTERS = {
  riskFilter: null,
  passFilter: null,
  flaggedOnly: false,
  suspectedOnly: false,
} as const

/** One thing to narrow the list to. It is on while its filter has its value. */
export interface FilterOption {
  label: string
  filter: keyof typeof NO_FILTERS
  value: string | true
}

export const SHEET_OPTIONS: FilterOption[] = [
  { label: 'Medium risk', filter: 'riskFilter', value: 'MEDIUM' },
  { label: 'Low risk', filter: 'riskFilter', value: 'LOW' },
  { label: 'Possible disease named', filter: 'suspectedOnly', value: true },
  { label: 'Pass not used yet', filter: 'passFilter', value: 'ISSUED' },
  { label: 'Pass revoked', filter: 'passFilter', value: 'REVOKED' },
]

export const isOn = (filters: ListFilters, { filter, value }: FilterOption) =>
  filters[filter] === value

export function toggled(filters: ListFilters, option: FilterOption): ListFilters {
  const { filter, value } = option
  return { ...filters, [filter]: isOn(filters, option) ? NO_FILTERS[filter] : value }
}

/** Whether anything but the search narrows the list. */
export const hasFilter = ({ riskFilter, passFilter, flaggedOnly, suspectedOnly }: ListFilters) =>
  Boolean(riskFilter || passFilter || flaggedOnly || suspectedOnly)

export function filterQuery(filters: ListFilters) {
  return {
    risk: filters.riskFilter,
    pass_status: filters.passFilter,
    flagged_only: filters.flaggedOnly || null,
    suspected_only: filters.suspectedOnly || null,
    q: filters.q,
  }
}

/** Filters as the server does, for rows that it did not choose. */
export function filterSummaries(rows: SelfScreeningSummary[], filters: ListFilters) {
  if (!hasFilter(filters) && !filters.q) return rows
  const { riskFilter, passFilter, flaggedOnly, suspectedOnly } = filters
  const search = filters.q.toLowerCase()
  const compact = search.replace(/[\s-]/g, '')
  const holds = (value: string | null, part: string) => part && value?.toLowerCase().includes(part)
  const isFound = ({ public_ref, poe_code, name }: SelfScreeningSummary) =>
    holds(public_ref, search) ||
    holds(public_ref, compact) ||
    holds(poe_code, search) ||
    (!name?.includes('•') && holds(name, search))

  return rows.filter(
    summary =>
      (!riskFilter || upperCode(summary.risk_band) === riskFilter) &&
      (!passFilter || upperCode(summary.pass_status) === passFilter) &&
      (!flaggedOnly || summary.is_flagged) &&
      (!suspectedOnly || (summary.is_flagged && summary.suspected_name)) &&
      (!search || isFound(summary)),
  )
}

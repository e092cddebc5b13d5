import { row, text, textOrNull } from '@/records/rowReader'
import { isFlagSet, upperCode } from '@/records/values'
import { hasEveryWord } from '@/shell/lists/matchesSearch'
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

/**
 * A server may look for the words just as they are typed, and a passport has them in another order than
 * the form. So it is asked for the longest word of a name, and the phone looks for all of them. What has
 * digits is a reference, which may be typed in parts.
 */
function wordToAsk(search: string) {
  if (/\d/.test(search)) return search
  const [longest = ''] = search.split(/\s+/).sort((a, b) => b.length - a.length)
  return longest
}

export function filterQuery(filters: ListFilters) {
  return {
    risk: filters.riskFilter,
    pass_status: filters.passFilter,
    flagged_only: filters.flaggedOnly || null,
    suspected_only: filters.suspectedOnly || null,
    q: wordToAsk(filters.q),
  }
}

const isMasked = (name: string | null) => name?.includes('•') === true

/** Tells whether one of a summary's fields holds every word. A masked name holds none. */
function finderOf(search: string) {
  const compact = search.toLowerCase().replace(/[\s-]/g, '')
  const isFound = hasEveryWord(search)
  return ({ public_ref, poe_code, name }: SelfScreeningSummary) =>
    (compact !== '' && public_ref.toLowerCase().includes(compact)) ||
    [public_ref, poe_code, isMasked(name) ? null : name].some(
      text => text && isFound(text.toLowerCase()),
    )
}

/** Of the rows that the server has found by one word, those with all. Only it can read a masked name. */
export function withAllWords(rows: SelfScreeningSummary[], search: string) {
  if (wordToAsk(search) === search) return rows
  const isFound = finderOf(search)
  return rows.filter(row => isMasked(row.name) || isFound(row))
}

/** Filters as the server does, for rows that it did not choose. */
export function filterSummaries(rows: SelfScreeningSummary[], filters: ListFilters) {
  if (!hasFilter(filters) && !filters.q) return rows
  const { riskFilter, passFilter, flaggedOnly, suspectedOnly } = filters
  const isFound = finderOf(filters.q)
  return rows.filter(
    summary =>
      (!riskFilter || upperCode(summary.risk_band) === riskFilter) &&
      (!passFilter || upperCode(summary.pass_status) === passFilter) &&
      (!flaggedOnly || summary.is_flagged) &&
      (!suspectedOnly || (summary.is_flagged && summary.suspected_name)) &&
      (!filters.q || isFound(summary)),
  )
}

/*
 * Defines the choices of the case filters, reads them from remembered state or a link, and applies
 * them to rows. Both sources end in `readFilters`, so the rest of the code can rely on known
 * option values, null or an empty date. `registerDateRange` turns the date fields into two
 * moments, and `caseMatchesFilters` combines these with the other filters and the search into one
 * test per row. Status groups are shared by that test and the tab counts, which keeps the two in
 * step.
 */
import type { LocationQuery } from 'vue-router'
import { isDateKey, MONTH_OPTIONS } from '@/records/time/calendar'
import { parseTimestamp } from '@/records/time/timestamps'
import { localDateKey } from '@/records/time/timeText'
import { trimmedText, upperCode } from '@/records/values'
import { hasEveryWord } from '@/shell/lists/matchesSearch'
import { optionValue } from '../filterValues'
import { isUnsent } from '../rowSync'
import { shortDisposition, shortSyndrome } from './codes'
import type { SecondaryRegisterRow } from './rows'

export const CASE_STATUS_TABS = [
  { v: 'OPEN', l: 'Open' },
  { v: 'IN_PROGRESS', l: 'In progress' },
  { v: 'CLOSED', l: 'Closed' },
] as const

/** What the status filter takes. */
export const CASE_STATUS_OPTIONS = [
  ...CASE_STATUS_TABS,
  { v: 'ACTIVE', l: 'Active (open or in progress)' },
] as const

export const CASE_RISK_OPTIONS = [
  { v: 'CRITICAL', l: 'Critical' },
  { v: 'HIGH', l: 'High' },
  { v: 'MEDIUM', l: 'Medium' },
  { v: 'LOW', l: 'Low' },
] as const

/**
 * These are short codes; a row's syndrome has to go through `shortSyndrome` before it is compared
 * with them.
 */
export const LEGACY_SYNDROME_OPTIONS = [
  { v: 'ILI', l: 'ILI' },
  { v: 'SARI', l: 'SARI' },
  { v: 'AWD', l: 'AWD' },
  { v: 'BLOODY_DIARRHEA', l: 'Bloody diarrhoea' },
  { v: 'VHF', l: 'VHF' },
  { v: 'RASH_FEVER', l: 'Rash/Fever' },
  { v: 'JAUNDICE', l: 'Jaundice' },
  { v: 'NEUROLOGICAL', l: 'Neurological' },
  { v: 'MENINGITIS', l: 'Meningitis' },
  { v: 'OTHER', l: 'Other' },
] as const

export const LEGACY_DISPOSITION_OPTIONS = [
  { v: 'RELEASED', l: 'Released' },
  { v: 'DELAYED', l: 'Delayed' },
  { v: 'QUARANTINED', l: 'Quarantined' },
  { v: 'ISOLATED', l: 'Isolated' },
  { v: 'REFERRED', l: 'Referred' },
  { v: 'TRANSFERRED', l: 'Transferred' },
  { v: 'DENIED_BOARDING', l: 'Denied Boarding' },
] as const

export const CASE_PERIOD_OPTIONS = [
  { v: 'all', l: 'All time' },
  { v: 'today', l: 'Today' },
  { v: 'week', l: '7 days' },
  { v: 'month', l: '30 days' },
  { v: 'custom', l: 'Custom' },
] as const

/**
 * The position in the list is the value, so months run from 0 to 11, as the Date constructor
 * expects.
 */
export const CASE_MONTH_OPTIONS = MONTH_OPTIONS.map((l, v) => ({ v, l }))

/**
 * A filter value without an entry stands for just itself. DISPOSITIONED cases are found under
 * CLOSED.
 */
const STATUS_GROUPS = new Map([
  ['ACTIVE', ['OPEN', 'IN_PROGRESS']],
  ['CLOSED', ['CLOSED', 'DISPOSITIONED']],
])

/**
 * The values must be presets from `CASE_PERIOD_OPTIONS`, or `readFilters` would turn them into
 * 'all'.
 */
const DRILL_DOWN_PERIODS = new Map([
  ['today', 'today'],
  ['7d', 'week'],
  ['week', 'week'],
  ['30d', 'month'],
  ['month', 'month'],
])

export type CaseFilters = ReturnType<typeof readFilters>

const dateOrEmpty = (value: unknown) => (isDateKey(value) ? value : '')

/** The filters out of whatever was remembered; without anything, none is set. */
export function readFilters(saved: Record<string, unknown> = {}) {
  // A remembered DISPOSITIONED becomes CLOSED, whose group includes it; otherwise it would match
  // no option and be dropped. The year must be a number: the text "2024" gives null.
  const { statusFilter: status, yearFilter: year } = saved
  return {
    statusFilter: optionValue(CASE_STATUS_OPTIONS, status === 'DISPOSITIONED' ? 'CLOSED' : status),
    riskFilter: optionValue(CASE_RISK_OPTIONS, saved.riskFilter),
    synFilter: optionValue(LEGACY_SYNDROME_OPTIONS, saved.synFilter),
    dispFilter: optionValue(LEGACY_DISPOSITION_OPTIONS, saved.dispFilter),
    datePreset: optionValue(CASE_PERIOD_OPTIONS, saved.datePreset) ?? 'all',
    showUnsynced: Boolean(saved.showUnsynced),
    customDateFrom: dateOrEmpty(saved.customDateFrom),
    customDateTo: dateOrEmpty(saved.customDateTo),
    /** 0 is January. */
    monthFilter: optionValue(CASE_MONTH_OPTIONS, saved.monthFilter),
    yearFilter: typeof year === 'number' && isDateKey(`${year}-01-01`) ? year : null,
  }
}

/**
 * `setDate` carries over month and year ends and returns milliseconds. The time of day stays: 7
 * days before 10 March 09:30 is 3 March 09:30. A count beyond what a Date can hold gives NaN.
 */
function daysBack(days: number) {
  const date = new Date()
  return date.setDate(date.getDate() - days)
}

/** The filters that another screen asks for; null when the address asks for none. */
export function filtersOfLink(query: LocationQuery) {
  const riskFilter = upperCode(query.risk)
  const statusFilter = upperCode(query.status)
  const period = trimmedText(query.period)
  if (!riskFilter && !statusFilter && !period) return null
  const preset = DRILL_DOWN_PERIODS.get(period)
  // The empty array leaves `days` undefined when the period is not a number followed by "d".
  const [, days] = /^(\d+)d$/.exec(period) ?? []
  // Named periods win, so "30d" becomes the 'month' preset and "90d" a custom start date. One day
  // is taken off because today counts as the first.
  const dates =
    days && !preset
      ? { datePreset: 'custom', customDateFrom: localDateKey(daysBack(Number(days) - 1)) }
      : { datePreset: preset }
  // Values from the address are still unchecked here; `readFilters` drops an unknown risk or
  // status, turns a missing preset into 'all' and empties an impossible date.
  return readFilters({ riskFilter, statusFilter, ...dates })
}

/** The status filter is not counted: its tab shows it. */
export function activeFilterCount(filters: CaseFilters) {
  const { riskFilter, synFilter, dispFilter, datePreset, monthFilter, yearFilter } = filters
  const set = [riskFilter, synFilter, dispFilter, yearFilter, filters.showUnsynced]
  // The month is compared with null because January is 0 and would be lost as falsy. February 2024
  // counts as three: year, preset and month.
  return [...set, datePreset !== 'all', monthFilter !== null].filter(Boolean).length
}

/** The statuses of the cases that the status filter lets pass. */
export const statusesOf = (filter: string) => STATUS_GROUPS.get(filter) ?? [filter]

/**
 * A status missing from the map counts as 0. With 4 CLOSED and 3 DISPOSITIONED cases, the CLOSED
 * tab shows 7.
 */
export function statusTabCount(filter: string, byStatus: ReadonlyMap<string, number>) {
  return statusesOf(filter).reduce((sum, status) => sum + (byStatus.get(status) ?? 0), 0)
}

/**
 * Milliseconds; null leaves that end open.
 */
interface DateRange {
  from: number | null
  to: number | null
}

/** The moments between which the date filter lets cases pass, by the phone's own clock. */
export function registerDateRange(filters: CaseFilters): DateRange {
  switch (filters.datePreset) {
    case 'today':
      return { from: new Date().setHours(0, 0, 0, 0), to: null }
    case 'week':
      // Counts back from the present time of day, not from midnight, unlike 'today'.
      return { from: daysBack(7), to: null }
    case 'month':
      return { from: daysBack(30), to: null }
    case 'custom':
      return customRange(filters)
    default:
      return { from: null, to: null }
  }
}

function customRange({ monthFilter, yearFilter, customDateFrom, customDateTo }: CaseFilters) {
  if (monthFilter === null && yearFilter === null) {
    // An empty date must become null, not 0, to leave its end open. The end day is included up to
    // 23:59:59.
    return {
      from: parseTimestamp(customDateFrom) || null,
      to: parseTimestamp(customDateTo && `${customDateTo} 23:59:59`, 'wall') || null,
    }
  }
  // A month alone means that month of the current year; a year alone runs from January to
  // December. Day 0 of the following month is the last day of the chosen one, so February 2024
  // ends on the 29th without a table of month lengths.
  const year = yearFilter ?? new Date().getFullYear()
  return {
    from: new Date(year, monthFilter ?? 0).getTime(),
    to: new Date(year, (monthFilter ?? 11) + 1, 0, 23, 59, 59).getTime(),
  }
}

/** The test of a row against all filters and the search, made once for a pass over many rows. */
export function caseMatchesFilters(filters: CaseFilters, search: string) {
  // Filters and range are read once, here, so a test made earlier does not notice later changes to
  // the filters or the passing of time; make a new one for each pass.
  const { statusFilter, riskFilter, synFilter, dispFilter, showUnsynced } = filters
  const { from, to } = registerDateRange(filters)
  const isFound = hasEveryWord(search)
  // A time of 0 means that the row has none: it passes only while both ends are open. An open end
  // is replaced by the row's own time, which makes that comparison true.
  const isInRange = (time: number) =>
    (from === null && to === null) || (time !== 0 && time >= (from ?? time) && time <= (to ?? time))
  return (row: SecondaryRegisterRow) =>
    isInRange(row.time) &&
    (!statusFilter || statusesOf(statusFilter).includes(row.case_status)) &&
    (!riskFilter || row.risk_level === riskFilter) &&
    (!synFilter || shortSyndrome(row.syndrome_classification) === synFilter) &&
    (!dispFilter || shortDisposition(row.final_disposition) === dispFilter) &&
    (!showUnsynced || isUnsent(row)) &&
    isFound(row.searchText)
}

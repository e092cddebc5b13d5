/*
 * Defines the register's filters and applies them in two ways: as a query for the server and as a
 * test for rows on the phone. `readFilters` is the common entry for remembered values and links,
 * checking each against its options or as a date. The chosen period becomes calendar days in
 * `registerDateRange` and then milliseconds in `registerDateBounds`, which both ways share. The
 * server counts in UTC days and may therefore answer with rows outside the period, so its rows
 * need the local test as well.
 */
import type { LocationQuery } from 'vue-router'
import type { Query } from '@/records/server/requestJson'
import { isSettled } from '@/records/sync'
import { FEVER_THRESHOLD_C, isFever } from '@/records/temperature'
import {
  ALL_TIME_START,
  addDays,
  isDateKey,
  serverDayEndMs,
  serverDayStartMs,
  serverToday,
} from '@/records/time/calendar'
import { t, tf } from '@/shell/language/translate'
import { hasEveryWord } from '@/shell/lists/matchesSearch'
import { optionLabel, optionValue } from '../filterValues'
import { utcDate } from '../listedRows'
import type { PrimaryRegisterRow } from './rows'

export const STATUS_OPTIONS = [
  { v: 'COMPLETED', l: 'Completed' },
  { v: 'VOIDED', l: 'Voided' },
] as const

export const GENDER_OPTIONS = [
  { v: 'MALE', l: 'Male' },
  { v: 'FEMALE', l: 'Female' },
] as const

/**
 * The values are strings because '0' is truthy: "No" then counts as a set filter, where a number 0
 * would look like none.
 */
export const SYMPTOM_OPTIONS = [
  { v: '1', l: 'Yes (Symptomatic)' },
  { v: '0', l: 'No (Asymptomatic)' },
] as const

export const REFERRAL_OPTIONS = [
  { v: '1', l: 'Referred' },
  { v: '0', l: 'Not Referred' },
] as const

export const SYNC_OPTIONS = [
  { v: 'SYNCED', l: 'Synced' },
  { v: 'UNSYNCED', l: 'Pending' },
  { v: 'FAILED', l: 'Failed' },
] as const

export const PERIOD_OPTIONS = [
  { v: 'all', l: 'All time' },
  { v: 'today', l: 'Today' },
  { v: 'yesterday', l: 'Yesterday' },
  { v: 'week', l: '7 days' },
  { v: 'month', l: '30 days' },
  { v: 'this_month', l: 'This month' },
  { v: 'last_month', l: 'Last month' },
  { v: 'this_year', l: 'This year' },
  { v: 'last_year', l: 'Last year' },
  { v: 'custom', l: 'Custom range' },
] as const

export const TEMPERATURE_OPTIONS = [
  { v: 38, l: '≥38.0 (Fever)' },
  { v: 38.5, l: '≥38.5 (High)' },
] as const

/**
 * Translates the period names used in links, such as `7d`, into this register's own. An unknown
 * name gives undefined, which `readFilters` turns into "all".
 */
const DRILL_DOWN_PERIODS = new Map<unknown, string>([
  ['today', 'today'],
  ['7d', 'week'],
  ['30d', 'month'],
])

export type PrimaryRegisterFilters = ReturnType<typeof readFilters>

const dateOrNull = (value: unknown) => (isDateKey(value) ? value : null)

/** The filters out of whatever was remembered; without anything, none is set. */
export function readFilters(saved: Record<string, unknown> = {}) {
  return {
    record_status: optionValue(STATUS_OPTIONS, saved.record_status),
    gender: optionValue(GENDER_OPTIONS, saved.gender),
    symptoms_present: optionValue(SYMPTOM_OPTIONS, saved.symptoms_present),
    referral_created: optionValue(REFERRAL_OPTIONS, saved.referral_created),
    sync_status: optionValue(SYNC_OPTIONS, saved.sync_status),
    datePreset: optionValue(PERIOD_OPTIONS, saved.datePreset) ?? 'all',
    tempPreset: optionValue(TEMPERATURE_OPTIONS, saved.tempPreset),
    showFeverOnly: Boolean(saved.showFeverOnly),
    customDateFrom: dateOrNull(saved.customDateFrom),
    customDateTo: dateOrNull(saved.customDateTo),
  }
}

/** No filter is set, but the custom dates stay filled in. */
export function clearedFilters({ customDateFrom, customDateTo }: PrimaryRegisterFilters) {
  return readFilters({ customDateFrom, customDateTo })
}

/** The filters that another screen asks for; null when the address asks for none. */
export function filtersOfLink(query: LocationQuery) {
  // A search goes through all records, so it starts from cleared filters and wins over the other
  // parameters.
  if (query.q) return readFilters()
  if (query.from !== 'report' && query.from !== 'dashboard') return null
  // UNSYNCED is the one sync state that a link can ask for; another value leaves this false, which
  // sets no filter.
  const sync_status = query.sync === 'UNSYNCED' && query.sync
  return readFilters({
    // No figure counts a voided screening, but that of the unsent.
    record_status: !sync_status && 'COMPLETED',
    sync_status,
    symptoms_present: query.symptoms,
    referral_created: query.referral === '1' && query.referral,
    showFeverOnly: query.fever === '1',
    ...drillDownPeriod(query),
  })
}

function drillDownPeriod({ date_from, date_to, period }: LocationQuery) {
  // Both dates must be readable to make a custom range. With one missing, the named period is used
  // instead.
  if (!isDateKey(date_from) || !isDateKey(date_to)) {
    return { datePreset: DRILL_DOWN_PERIODS.get(period) }
  }
  // A range from the very start is the same as no period, so the filter stays at "all" and no chip
  // for a custom range appears.
  if (date_from === ALL_TIME_START) return {}
  return { datePreset: 'custom', customDateFrom: date_from, customDateTo: date_to }
}

export function activeFilterCount(filters: PrimaryRegisterFilters) {
  // The custom dates are taken out because they may stay filled in while unused. The period counts
  // once: Male with "7 days" makes 2, also when dates are left over.
  const { datePreset, customDateFrom, customDateTo, ...others } = filters
  return [datePreset !== 'all', ...Object.values(others)].filter(Boolean).length
}

interface DateRange {
  from: string | null
  /** Null for "up to now". */
  to: string | null
}

/** The days of the date filter, on the server's calendar. */
export function registerDateRange(filters: PrimaryRegisterFilters): DateRange {
  const today = serverToday()
  // Keeps the year and month with their dash and puts the first day behind: 2026-03-10 becomes
  // 2026-03-01.
  const monthOf = (day: string) => `${day.slice(0, 8)}01`
  const year = Number(today.slice(0, 4))
  const yesterday = addDays(today, -1)
  // The day before the first of this month, which gets the month's length and the turn of the year
  // right: from 2026-03-10 it is 2026-02-28.
  const lastMonthsEnd = addDays(monthOf(today), -1)
  const ranges: Record<typeof filters.datePreset, (string | null)[]> = {
    all: [],
    today: [today],
    yesterday: [yesterday, yesterday],
    week: [addDays(today, -6)],
    month: [addDays(today, -29)],
    this_month: [monthOf(today)],
    last_month: [monthOf(lastMonthsEnd), lastMonthsEnd],
    this_year: [`${year}-01-01`],
    last_year: [`${year - 1}-01-01`, `${year - 1}-12-31`],
    custom: filters.customDateFrom ? [filters.customDateFrom, filters.customDateTo] : [],
  }
  // A single entry leaves `to` null, so "Today" and "7 days" have no upper end.
  const [from = null, to = null] = ranges[filters.datePreset]
  return { from, to }
}

/** From the first day's start to the last day's last millisecond. */
export function registerDateBounds({ from, to }: DateRange) {
  return { from: from ? serverDayStartMs(from) : null, to: to ? serverDayEndMs(to) : null }
}

/** The order of the server's lists. */
export const NEWEST_FIRST = { sort_by: 'captured_at', sort_dir: 'desc' }

/** The filters as the server takes them; it counts days in UTC. */
export function serverFilters(filters: PrimaryRegisterFilters): Query {
  const { record_status, gender, symptoms_present, referral_created, sync_status } = filters
  const { from, to } = registerDateBounds(registerDateRange(filters))
  return {
    record_status,
    gender,
    symptoms_present,
    referral_created,
    sync_status,
    temp_min: filters.tempPreset ?? (filters.showFeverOnly ? FEVER_THRESHOLD_C : null),
    date_from: utcDate(from),
    date_to: utcDate(to),
  }
}

/** A row without a readable time lies in no range. */
export function withinDays(range: DateRange) {
  // The bounds are worked out once, outside the returned test. Without a start every row passes,
  // even one whose time is 0; without an end a row's time is compared with itself, so the upper
  // check holds.
  const { from, to } = registerDateBounds(range)
  return ({ time }: PrimaryRegisterRow) =>
    from === null || (time !== 0 && time >= from && time <= (to ?? time))
}

/** The test of a row against all filters and the search, made once for a pass over many rows. */
export function filterLocalRecords(filters: PrimaryRegisterFilters, search: string) {
  const { record_status, gender, sync_status, symptoms_present, referral_created } = filters
  const { tempPreset, showFeverOnly } = filters
  // Today's date is fixed at this point, so the test has to be made anew when the day changes.
  const isInRange = withinDays(registerDateRange(filters))
  const isFound = hasEveryWord(search)
  // Filters that are not set let a row pass. A settled row matches no sync state, since it is
  // neither sent nor waiting, and a row without a temperature counts as 0 and fails a minimum.
  return (row: PrimaryRegisterRow) =>
    isInRange(row) &&
    (!record_status || row.record_status === record_status) &&
    (!gender || row.gender === gender) &&
    (!sync_status || (row.sync_status === sync_status && !isSettled(row))) &&
    (!symptoms_present || row.symptoms_present === (symptoms_present === '1')) &&
    (!referral_created || row.referral_created === (referral_created === '1')) &&
    (!tempPreset || (row.temperature_c ?? 0) >= tempPreset) &&
    (!showFeverOnly || isFever(row.temperature_c)) &&
    isFound(row.searchText)
}

/** The period inside a sentence: "7 days", "2026-03-01 to today". */
export function periodWords({ datePreset, customDateFrom, customDateTo }: PrimaryRegisterFilters) {
  if (datePreset !== 'custom') return t(optionLabel(PERIOD_OPTIONS, datePreset)).toLowerCase()
  // Matches `registerDateRange`, where a custom period without a first day covers all time.
  if (!customDateFrom) return t('All time').toLowerCase()
  return tf('{from} to {to}', {
    from: customDateFrom,
    to: customDateTo ?? t('Today').toLowerCase(),
  })
}

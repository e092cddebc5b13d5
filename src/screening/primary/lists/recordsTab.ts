/*
 * Fills the list of stored screenings from a period of days, three filters and a page number, all
 * held in the shared capture state. A load reads the days from the device, then filters, sorts and
 * cuts out one page in memory. Loading comes in two ways: replacing, for a new choice by the user,
 * and renewing, for fresh data under the same choice. Without a post in the session nothing is
 * read and the state stays as it is.
 */
import { readSession } from '@/records/access/session'
import type { TravelDirection } from '@/records/kinds/codes'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { addDays, serverToday } from '@/records/time/calendar'
import { compareByTimeDesc } from '@/records/time/timeText'
import type { CaptureState } from '../captureState'
import { screeningsOfDays } from './storedScreenings'
import { useTabList } from './useTabList'

export const RECORD_PERIODS = ['Today', 'Yesterday', 'Last 7 days'] as const
export const RECORDS_PAGE_SIZE = 50

const DIRECTION_FILTERS: readonly ('ALL' | TravelDirection)[] = ['ALL', 'ENTRY', 'EXIT', 'TRANSIT']

/** The days of a period, both included; any other label stands for the chosen day. */
export function recordPeriodRange(label: string, customDay: string, now?: number) {
  const today = serverToday(now)
  const days = (from: string, to = from) => ({ from, to })
  if (label === 'Yesterday') return days(addDays(today, -1))
  if (label === 'Last 7 days') return days(addDays(today, -6), today)
  // The chosen day counts only under a label other than Today; if it is empty, today is used.
  return days((label !== 'Today' && customDay) || today)
}

/** A server's id is kept under either name. */
export function withServerId<T extends { id?: unknown; server_id?: unknown }>(record: T): T {
  return { ...record, id: record.id ?? record.server_id ?? null }
}

function passesFilters(record: PrimaryScreeningRecord, state: CaptureState): boolean {
  // A record whose symptoms_present is neither 1 nor 0 passes only when that filter is ALL.
  const { symptomFilter, syncFilter, directionFilter } = state
  return (
    (symptomFilter === 'ALL' || record.symptoms_present === (symptomFilter === 'YES' ? 1 : 0)) &&
    (syncFilter === 'ALL' || record.sync_status === syncFilter) &&
    (directionFilter === 'ALL' || record.traveler_direction === directionFilter)
  )
}

export function recordsTab(state: CaptureState) {
  const list = useTabList('loadRecords')

  function showPage(stored: PrimaryScreeningRecord[]) {
    // filter makes a new array, so sorting leaves the stored one in its order.
    const records = stored
      .filter(record => passesFilters(record, state))
      .sort(compareByTimeDesc('captured_at'))
    // With 122 records: ceil(2.44) - 1 = 2. An empty list would give -1 and is held at page 0.
    const lastPage = Math.max(0, Math.ceil(records.length / RECORDS_PAGE_SIZE) - 1)
    // Records may have left the list since the page was chosen, which would otherwise show an
    // empty page.
    state.recordPage = Math.min(state.recordPage, lastPage)
    const start = state.recordPage * RECORDS_PAGE_SIZE
    state.recordTotal = records.length
    state.recordRows = records.slice(start, start + RECORDS_PAGE_SIZE).map(withServerId)
  }

  async function readRecords(by: typeof list.replace) {
    const poeCode = readSession()?.poe_code
    if (!poeCode) return
    const { from, to } = recordPeriodRange(state.periodLabel, state.customDay)
    await by(() => screeningsOfDays(poeCode, from, to), showPage)
  }

  function loadRecords(resetPage = true) {
    if (resetPage) state.recordPage = 0
    return readRecords(list.replace)
  }

  function showPeriod(label: string, customDay: string) {
    state.periodLabel = label
    state.customDay = customDay
    state.filterSheetOpen = false
    void loadRecords()
  }

  function chooseDay(day: string) {
    // Other text, such as an empty date field, changes nothing.
    if (/^\d{4}-\d{2}-\d{2}$/.test(day)) showPeriod(day, day)
  }

  function cycleDirectionFilter() {
    const next = DIRECTION_FILTERS.indexOf(state.directionFilter) + 1
    // After TRANSIT the index runs past the end, and the filter starts again at ALL.
    state.directionFilter = DIRECTION_FILTERS[next] ?? 'ALL'
    void loadRecords()
  }

  return {
    recordsLoading: list.loading,
    loadRecords,
    // Leaves the page where it is, unlike a load with its default.
    renewRecords: () => readRecords(list.renew),
    choosePeriod: (label: string) => showPeriod(label, ''),
    chooseDay,
    cycleDirectionFilter,
  }
}

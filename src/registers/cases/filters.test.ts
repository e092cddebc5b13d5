/*
 * Checks the case filters against a fixed clock: the date range with its chip text and filter
 * count, the filters read from a link, and the name shown for a case without one. Saved values go
 * through `readFilters` first, so its checks are tested along with the rest.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { caseDisplayName, dateChipText } from './describe'
import { activeFilterCount, filtersOfLink, readFilters, registerDateRange } from './filters'
import { toRegisterRow } from './rows'

/**
 * A date and time without a zone is read as local time, so the expectations hold in any time zone;
 * null stays null for an open end.
 */
const local = (time: string | null) => time && new Date(time).getTime()

// Only Date is faked, so real timers keep running. The returned function is the clean-up after
// each test.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-10T09:30') })
  return () => vi.useRealTimers()
})

// biome-ignore format: a period a line
test.each([
  [{ datePreset: 'today' }, '2026-03-10T00:00', null, 'Today', 1],
  [{ datePreset: 'week' }, '2026-03-03T09:30', null, '7 days', 1],
  [{ monthFilter: 0 }, '2026-01-01T00:00', '2026-01-31T23:59:59', 'Jan', 2],
  [{ monthFilter: 1, yearFilter: 2024 }, '2024-02-01T00:00', '2024-02-29T23:59:59', 'Feb 2024', 3],
  [{ yearFilter: 2025 }, '2025-01-01T00:00', '2025-12-31T23:59:59', '2025', 2],
  [{ customDateFrom: '2025-03-01' }, '2025-03-01T00:00', null, '2025-03-01 → …', 1],
  [{ customDateTo: '2025-03-01' }, null, '2025-03-01T23:59:59', '… → 2025-03-01', 1],
  [{ customDateFrom: '2026-13-45', statusFilter: 'OPEN' }, null, null, 'Custom', 1],
])('the period %o, by the phone’s clock', (saved, from, to, chip, count) => {
  // 'custom' is merely the default here; a row with its own `datePreset` overrides it.
  const filters = readFilters({ datePreset: 'custom', ...saved })
  expect(registerDateRange(filters)).toEqual({ from: local(from), to: local(to) })
  expect([dateChipText(filters), activeFilterCount(filters)]).toEqual([chip, count])
})

// 90 days count today, so the start lies 89 days before 10 March 2026, on 11 December 2025. A day
// count too large for a date leaves the start empty, and an unknown status still gives filters,
// with none set.
test.each([
  [{ period: '90d' }, { datePreset: 'custom', customDateFrom: '2025-12-11' }],
  [{ period: '99999999999d' }, { datePreset: 'custom' }],
  [
    { period: '30d', risk: ' high ' },
    { datePreset: 'month', riskFilter: 'HIGH' },
  ],
  [{ status: 'VOIDED' }, {}],
])('the drill-down %o', (query, expected) => {
  expect(filtersOfLink(query)).toEqual(readFilters(expected))
})

test.each([
  [{ traveler_full_name: '  ' }, 'Anonymous · Unknown'],
  [{ traveler_gender: 'OTHER' }, 'Anonymous · —'],
  [{ traveler_gender: 'MALE', case_status: 'CLOSED' }, 'Name missing'],
])('a case without a name: %o', (record, name) => {
  expect(caseDisplayName(toRegisterRow(record))).toBe(name)
})

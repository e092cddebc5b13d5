/*
 * Checks the register's rules on fixed data: the dates and words of a period, the export window,
 * filters taken from a link, temperature flags, place and device names, and cells that hold typed
 * names. The clock is pinned before each test, so the expected dates can be plain literals. The
 * tables of cases hold the input first and the expected results after it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { shortDeviceId } from '@/shell/wording'
import { nameCell } from '../exportRows'
import { districtPlaceName, poePlaceName, provincePlaceName } from '../words'
import { filtersOfLink, periodWords, readFilters, registerDateRange } from './filters'
import { toListedRow, toRegisterRow } from './rows'
import { exportWindow } from './useScreeningExport'

// The server's 10 March has begun.
beforeEach(() => {
  // Only Date is faked, so real timers keep running. At 23:30 UTC on 9 March the expected today is
  // already 10 March, which catches code that takes the day from UTC. Vitest runs the returned
  // function after each test, which restores the clock.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-09T23:30:00Z') })
  return () => vi.useRealTimers()
})

// A null end leaves the period open. Day counts include today: 4 to 10 March is 7 days, and 9
// February to 10 March is 20 + 10 = 30. An impossible start date, or an end without a start, gives
// all time.
test.each([
  [{ datePreset: 'today' }, '2026-03-10', null, 'today'],
  [{ datePreset: 'yesterday' }, '2026-03-09', '2026-03-09', 'yesterday'],
  [{ datePreset: 'week' }, '2026-03-04', null, '7 days'],
  [{ datePreset: 'month' }, '2026-02-09', null, '30 days'],
  [{ datePreset: 'last_month' }, '2026-02-01', '2026-02-28', 'last month'],
  [{ datePreset: 'last_year' }, '2025-01-01', '2025-12-31', 'last year'],
  [
    { datePreset: 'custom', customDateFrom: '2026-03-01' },
    '2026-03-01',
    null,
    '2026-03-01 to today',
  ],
  [{ datePreset: 'custom', customDateTo: '2026-03-01' }, null, null, 'all time'],
  [{ datePreset: 'custom', customDateFrom: '2026-13-45' }, null, null, 'all time'],
])('the period %o', (saved, from, to, words) => {
  expect(registerDateRange(readFilters(saved))).toEqual({ from, to })
  expect(periodWords(readFilters(saved))).toBe(words)
})

// Both ends count: 11 December to 10 March is 21 + 31 + 28 + 10 = 90 days. Clamping moves the
// start and keeps the end, so last year still ends on 31 December. An open end is filled with
// today.
test.each([
  ['all', { from: '2025-12-11', to: '2026-03-10', clamped: true, label: 'last 90 days' }],
  ['last_year', { from: '2025-10-03', to: '2025-12-31', clamped: true, label: 'last 90 days' }],
  ['week', { from: '2026-03-04', to: '2026-03-10', clamped: false, label: '7 days' }],
])('an export of "%s" spans no more than 90 days', (datePreset, days) => {
  expect(exportWindow(readFilters({ datePreset }))).toEqual(days)
})

// A date range with an impossible start gives way to the period in the same link.
test.each([
  [
    { period: '7d', referral: '0', symptoms: '0' },
    { datePreset: 'week', symptoms_present: '0' },
  ],
  [{ date_from: '2000-01-01', date_to: '2026-03-10', fever: '1' }, { showFeverOnly: true }],
  [{ date_from: '2026-13-45', date_to: '2026-03-10', period: 'today' }, { datePreset: 'today' }],
  [
    { sync: 'UNSYNCED', referral: '1' },
    { sync_status: 'UNSYNCED', referral_created: '1', record_status: null },
  ],
])('the link %o asks for all filters', (query, expected) => {
  // The expected fields lie over COMPLETED, so the null in the last case replaces it.
  const filters = readFilters({ record_status: 'COMPLETED', ...expected })
  expect(filtersOfLink({ from: 'report', ...query })).toEqual(filters)
  // Without its from, the same query is not taken as a link.
  expect(filtersOfLink(query)).toBeNull()
})

// The third case parts the two paths: the stored row rounds 38.499 to 38.5 before flagging, the
// listed row flags 38.499 itself. Both show 38.5.
test.each([
  [100.4, 'F', 38, 'HIGH', 'HIGH'],
  [35.9, 'C', 35.9, 'LOW', 'LOW'],
  [38.499, 'C', 38.5, 'CRITICAL', 'HIGH'],
  [null, null, null, null, null],
])('the flag of %s °%s, stored and listed', (value, unit, celsius, stored, listed) => {
  const record = { temperature_value: value, temperature_unit: unit }
  expect(toRegisterRow(record)).toMatchObject({ temperature_c: celsius, temperature_flag: stored })
  expect(toListedRow(record)).toMatchObject({ temperature_c: celsius, temperature_flag: listed })
})

test('a place is never shown by its code, and a device by the start of its id', () => {
  // Only QV-P1 matches the province in this user's session, so QV-P2 has no name to show.
  const user = { id: 1, role_key: 'SCREENER', pheoc_code: 'QV-P1', pheoc_name: 'Lakeside' } as const
  expect([
    poePlaceName('QV-XYZ-001', user),
    districtPlaceName('QV-NO-RIVERSIDE', user),
    districtPlaceName('QV-NO-AB-12', user),
    provincePlaceName('QV-P1', user),
    provincePlaceName('QV-P2', user),
    shortDeviceId('0a1b2c3d-4e5f-4000-8000-000000000000'),
    shortDeviceId('SERVER'),
  ]).toEqual([
    'Point of entry not named',
    'Riverside District',
    'District not named',
    'Lakeside',
    'Province not named',
    '0A1B2C3D',
    'SERVER',
  ])
})

test('a typed name never runs as a formula', () => {
  // A leading =, +, -, @ or tab gets an apostrophe. The carriage return becomes a space, so no new
  // line can start with the = behind it. The hyphen inside Ann-Marie is left alone.
  const typed = ['=1+1', '+1', '-1', '@a', '\tb', 'Ann\r=1', 'Ann-Marie', null]
  const written = ["'=1+1", "'+1", "'-1", "'@a", "'\tb", 'Ann =1', 'Ann-Marie', '']
  expect(typed.map(nameCell)).toEqual(written)
})

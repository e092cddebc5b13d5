/*
 * Pins down the reporting model: which periods are offered and how they are named, when a period
 * counts as reported, how values are checked and stored, and how screenings are counted. Many
 * cases are table rows run through one shared assertion, with small builders supplying columns and
 * values so that a row states only what it varies. The expected figures are worked out by hand and
 * often hang on a single day, second or typed zero.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { periodLabelLong, periodLabelShort } from './periodLabels'
import { recentReportingPeriods } from './periods'
import { buildAggregatedSubmission } from './reportRows'
import { countsFromPrimaryScreenings } from './screeningCounts'
import { groupByCategory, reportSections } from './sections'
import { CORE_KEYS, firstOpenPeriod, readSubmissionValue, uploadStatusOf } from './submissions'
import { readColumn, readTemplate } from './template'
import { type ReportValue, validateReportValues } from './values'

/**
 * `more` is spread last, so a case can override the defaults, as `is_enabled: 0` does below.
 */
const column = (column_key: string, more: object = {}) =>
  readColumn({ column_key, data_type: 'INTEGER', is_enabled: 1, ...more })
/**
 * Keeps the order of `CORE_KEYS`, on which the expected arrays of the storing test depend.
 */
const TOTALS = CORE_KEYS.map(key => column(key))
const valuesOf = (values: Record<string, ReportValue>) => new Map(Object.entries(values))
const WEEK = { start: '2025-03-03', end: '2025-03-09' }

// Puts back the time zone that the screening test stubs, also when that test fails.
afterEach(() => vi.unstubAllEnvs())

describe('periods', () => {
  // A period still running is left out: 16 March 2025 is a Sunday, so the week of 10 to 16 March
  // has not ended and the list starts with 3 to 9 March. The MONTHLY row for 31 March 2024 checks
  // that going back a month gives February with its 29 days.
  it.each([
    ['DAILY', '2025-03-12', '2025-03-11_2025-03-11', '2025-03-10_2025-03-10'],
    ['WEEKLY', '2025-03-16', '2025-03-03_2025-03-09', '2025-02-24_2025-03-02'],
    ['EVENT', '2025-03-17', '2025-03-10_2025-03-16', '2025-03-03_2025-03-09'],
    ['MONTHLY', '2025-01-15', '2024-12-01_2024-12-31', '2024-11-01_2024-11-30'],
    ['MONTHLY', '2024-03-31', '2024-02-01_2024-02-29', '2024-01-01_2024-01-31'],
    ['QUARTERLY', '2025-02-10', '2024-10-01_2024-12-31', '2024-07-01_2024-09-30'],
  ])('%s on %s begins with the last one that has ended', (frequency, today, ...keys) => {
    // A date and time without a zone is read as local time, so this is ten minutes past midnight
    // on the phone's own calendar.
    const periods = recentReportingPeriods(frequency, new Date(`${today}T00:10`).getTime(), 2)
    expect(periods.map(({ key }) => key)).toEqual(keys)
  })

  it.each([
    ['2025-09-02', '2025-09-02', 'Tue 2 Sep', '2 Sep'],
    ['2025-03-01', '2025-03-31', 'March 2025', 'Mar 2025'],
    ['2025-01-01', '2025-03-31', 'Jan – Mar 2025', 'Jan – Mar 2025'],
    ['2024-12-01', '2025-01-31', 'Sun 1 Dec 2024 – Fri 31 Jan 2025', '1 Dec 2024 – 31 Jan 2025'],
    ['2025-02-24', '2025-03-02', 'Mon 24 Feb – Sun 2 Mar', '24 Feb – 2 Mar'],
    ['2025-03-03', '2025-03-09', 'Mon 3 – Sun 9 Mar', '3–9 Mar'],
    ['2025-03-03', '', '', ''],
  ])('names %s to %s', (start, end, long, short) => {
    expect([periodLabelLong({ start, end }), periodLabelShort({ start, end })]).toEqual([
      long,
      short,
    ])
  })

  it('takes a period for open until a live report of that template covers it', () => {
    // Months count from zero here, so this is 12 March 2025. The two periods are 3 to 9 March and
    // 24 February to 2 March.
    const periods = recentReportingPeriods('WEEKLY', new Date(2025, 2, 12).getTime(), 2)
    // The id is text and the two dates carry differing time parts, yet the rows must still match
    // template 7 and the plain dates of the periods.
    const [latest, before] = periods.map(({ start, end }) => ({
      template_id: '7',
      period_start: `${start} 00:00:00`,
      period_end: `${end}T23:59:59Z`,
    }))
    const openWith = (...rows: object[]) => firstOpenPeriod(periods, rows, 7)
    // Each change alone keeps the row from covering the period: a draft, a deleted report, or one
    // of another template.
    for (const other of [{ sync_status: 'DRAFT' }, { deleted_at: 'x' }, { template_id: 8 }]) {
      expect(openWith({ ...latest, ...other })).toBe(periods[0])
    }
    expect(openWith({ ...latest })).toBe(periods[1])
    // With both periods covered the answer falls back to the latest one, not to null.
    expect(openWith({ ...latest }, { ...before })).toBe(periods[0])
  })
})

describe('values', () => {
  // A row without a third entry expects no message. Flags and limits may come as text: '0' is not
  // required, and '2.50' is shown as 2.5. An empty maximum sets no limit, whereas 0 does. A
  // required SELECT with no options passes while empty.
  it.each<[object, ReportValue, string?]>([
    [{}, ''],
    [{ is_required: '1' }, '', 'Enter a number'],
    [{ is_required: '0' }, ''],
    [{}, -1, 'Cannot be below 0'],
    [{}, 1.5, 'Whole numbers only'],
    [{ data_type: 'PERCENT' }, 101, 'Cannot be more than 100'],
    [{ min_value: '2.50' }, 2, 'Cannot be below 2.5'],
    [{ max_value: 0 }, 1, 'Cannot be more than 0'],
    [{ max_value: '' }, 1],
    [{ data_type: 'TEXT', is_required: 1 }, '  ', 'Required'],
    [{ data_type: 'BOOLEAN', is_required: 1 }, false],
    [{ data_type: 'SELECT', is_required: 1, select_options: ['Low'] }, '', 'Required'],
    [{ data_type: 'SELECT', is_required: 1, select_options: null }, ''],
  ])('checks a column of %o with %o', (more, value, message) => {
    // Plain objects inherit a property called `constructor`, so a lookup by key in one would find
    // something even where no message was set.
    const values = new Map([['constructor', value]])
    expect(validateReportValues([column('constructor', more)], values).get('constructor')).toBe(
      message,
    )
  })

  it('refuses more travellers with symptoms than men and women together', () => {
    // The typed total of 40 must be ignored: 5 men and no women make 5, and 7 with symptoms is
    // more than that. Against 40 the figures would pass.
    const values = valuesOf({ total_screened: 40, total_male: 5, total_symptomatic: 7 })
    expect([...validateReportValues(TOTALS, values)]).toEqual([
      ['total_symptomatic', 'Cannot be more than the total screened'],
    ])
  })

  it('stores derived totals, a zero and a no, and reads them back', () => {
    const [no, zero, empty] = [
      column('ok', { data_type: 'BOOLEAN' }),
      column('zero'),
      column('notes'),
    ]
    const columns = [...TOTALS, no, zero, empty, column('off', { is_enabled: 0 })]
    // The stored total is 3 + 2 = 5 instead of the typed 40, and those without symptoms are 5 - 1
    // = 4, though nobody typed that figure.
    const typed = { total_screened: 40, total_male: 3, total_female: 2, total_symptomatic: 1 }
    const values = valuesOf({ ...typed, ok: false, zero: 0, notes: '', off: 4 })
    const report = {
      template: readTemplate({ id: 7, columns }),
      period: WEEK,
      values,
      note: ' 12 ',
    }
    const stored = buildAggregatedSubmission({ id: 4 }, report)

    expect(stored).toMatchObject({ period_end: '2025-03-09 23:59:59', notes: '12' })
    const read = (row: object) => columns.map(each => readSubmissionValue(row, each))
    // The no and the zero come back as such, not as null. Null stands for the blank `notes` and
    // for `off`, whose typed 4 is left out because its column is disabled.
    expect(read(stored)).toEqual([5, 3, 2, 1, 4, false, 0, null, null])
    // Damaged `template_values` must not throw. The derived 4 is still read, so it does not depend
    // on that text, while the four template columns read as null.
    expect(read({ ...stored, template_values: '[damaged' }).slice(4)).toEqual([
      4,
      null,
      null,
      null,
      null,
    ])
  })
})

// A report that needs attention says so even when SYNCED, and a server receipt time outweighs a
// status of UNSYNCED.
it.each([
  [{ sync_status: 'SYNCED', needs_attention: true }, 'attention'],
  [{ sync_status: 'FAILED' }, 'attention'],
  [{ sync_status: 'UNSYNCED', server_received_at: '2025-03-10 08:00:00' }, 'received'],
  [{ sync_status: 'UNSYNCED' }, 'waiting'],
])('tells where %o stands', (report, state) => {
  expect(uploadStatusOf(report).state).toBe(state)
})

it('counts screenings by the days of the phone, also when its clocks change', () => {
  // New York moves its clocks forward on 9 March 2025, so the week runs from 05:00 UTC on 3 March
  // to just before 04:00 UTC on 10 March. The first and fourth screenings miss it by a second at
  // either end.
  vi.stubEnv('TZ', 'America/New_York')
  const screenings = [
    { captured_at: '2025-03-03 04:59:59' },
    { captured_at: '2025-03-03 05:00:00', gender: 'MALE', symptoms_present: '1' },
    { captured_at: '2025-03-10 03:59:59', temperature_value: 100.4, temperature_unit: 'f' },
    { captured_at: '2025-03-10 04:00:00' },
    { gender: 'FEMALE', symptoms_present: 0, temperature_value: '' },
    { record_status: 'VOIDED' },
    // As earlier releases have stored what the case form fetched.
    { record_status: undefined, symptoms_present: 1 },
    { deleted_at: '2025-03-06 08:00:00' },
  ].map(fields => ({ record_status: 'COMPLETED', captured_at: '2025-03-05 08:00:00', ...fields }))
  // Four rows count: the two just inside the week, the FEMALE one and the one with an undefined
  // status. The third tells nothing of symptoms, so 2 with and 1 without do not add up to 4. Its
  // 100.4 °F is exactly 38 °C and still counts as fever.
  expect(countsFromPrimaryScreenings(screenings, WEEK)).toEqual({
    total_screened: 4,
    total_male: 1,
    total_female: 1,
    total_symptomatic: 2,
    total_asymptomatic: 1,
    fever_above_38: 1,
  })
})

it('sections a long report by title, and groups columns by category', () => {
  const categories = ['NEW', 'SYMPTOMS', 'CORE', 'GENDER', 'CUSTOM']
  const columns = [...categories, ...categories].map(category => ({ category }))
  const titles = (count: number) =>
    reportSections(columns.slice(0, count)).map(({ title }) => title)
  // Eight columns stay in one untitled section, and the ninth brings titles. Five categories then
  // share three titles.
  expect(titles(8)).toEqual([''])
  expect(titles(9)).toEqual(['Other', 'Symptoms', 'Travellers'])
  expect(
    groupByCategory(columns)
      .map(({ category }) => category)
      .join(),
  ).toBe('CORE,GENDER,SYMPTOMS,CUSTOM,NEW')
})

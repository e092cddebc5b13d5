/*
 * Runs raw dataset answers through readDatasets, assess and generatePDFReport, then checks the
 * text of the PDF that comes out. reportOf is the shared path: it fixes the date, catches the
 * download and gives each page as one string. Most checks turn on the difference between a dataset
 * that loaded empty, which prints zeros, and one that did not load, which must be named as a gap.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { AuthSession } from '@/records/access/session'
import { catchDownloads } from '../../pdf/testing'
import { readDatasets } from '../figures/datasets'
import { assess } from '../signals/assess'
import { generatePDFReport } from './generatePDFReport'

// reportOf replaces Date and does not put it back, so the real clock is restored here even when a
// test fails.
afterEach(() => {
  vi.useRealTimers()
})

/**
 * An empty object stands for a dataset that loaded without counts. Datasets left out here, such as
 * weekly and alertsData, count as not loaded.
 */
const ALL_LOADED = { todaySum: {}, fun: {}, epi: {} }
const USERS = {
  post: { id: 1, poe_code: 'Northgate Land Post' },
  district: { id: 2, role_key: 'DISTRICT_SUPERVISOR', district_name: 'Lakeside District' },
  province: { id: 3, role_key: 'PHEOC_OFFICER', pheoc_name: 'QV-NP', pheoc_code: 'QV-NP' },
  nation: { id: 4, role_key: 'NATIONAL_ADMIN', district_name: 'Lakeside District' },
}
/**
 * asOf is built from local date parts (month 1 is February), so the expected "16 Feb 2026, 09:05"
 * holds in whichever time zone the tests run.
 */
const LAST_MONTH = {
  englishLabel: 'Last month',
  range: { from: '2026-02-01', to: '2026-02-28' },
  asOf: new Date(2026, 1, 16, 9, 5).toISOString(),
}

async function reportOf(
  answers: object,
  {
    phone = { unsent: 0, failed: 0 },
    user = USERS.nation as AuthSession,
    coverage = LAST_MONTH,
  } = {},
) {
  // Fakes Date alone. Real timers keep running, so asynchronous work during PDF writing is not
  // held up by a stopped clock.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-07T12:00:00Z') })
  // The catcher must be in place before the report is handed over, or there would be no download
  // to read.
  const downloads = catchDownloads()
  const figures = assess(readDatasets({ sum: {}, ...answers }), phone)
  const name = figures && (await generatePDFReport(figures, user, coverage))
  const pages = (await downloads[0]?.pages()) ?? []
  // Joining with "|" lets a check such as "|text|" prove that the text fills a whole line.
  return { name, pages: pages.map(lines => lines.join('|')) }
}

test('a quiet post gets its all-clear, but no zeros for what was never loaded', async () => {
  const { pages } = await reportOf(ALL_LOADED)
  expect(pages).toHaveLength(8)
  // The missing average is turned into null and printed as a dash, which the PDF's character
  // folding writes as " - ". The same folding turns "≥38.5°C" into ">=38.5 deg C".
  expect(pages[0]).toContain('High Fever (>=38.5 deg C)|0|Avg Temperature Today| - |')
  expect(pages[1]).toContain('All indicators within normal parameters.')
  // Anchoring at the page start and ending at the footer's "Halvern" proves that nothing but the
  // notice stands under the heading.
  expect(pages[4]).toMatch(/^5\. IHR Alert Intelligence\|Not available for this report\.\|Halvern/)
  expect(pages[5]).toMatch(/Current Week\|Not available for this report\.\|Halvern/)
  expect(pages[7]).toMatch(/No action items at this time.*Page 8\/8 - Kavelia - /)
})

test.each([
  [{ todaySum: null }, "today's fevers"],
  [{ epi: null, fun: null }, 'critical cases, syndromes'],
])('without %j there is no all-clear, and the report says what it lacks', async (gaps, named) => {
  const quiet = await reportOf({ ...ALL_LOADED, ...gaps })
  // The second report has a finding as well, to show that a raised signal does not hide the list
  // of gaps.
  const alarmed = await reportOf({
    sum: { alerts: { critical_open: 1 } },
    ...ALL_LOADED,
    ...gaps,
  })
  for (const { pages } of [quiet, alarmed]) {
    expect(pages[1]).toContain(`|Not assessed: ${named}|`)
    expect(pages[7]).toContain(`|Not assessed: ${named}|`)
    // The match is case-sensitive, so it looks for the all-clear sentences and not for row labels
    // that begin with "Normal".
    expect(pages.join()).not.toMatch(/normal|No action items/)
  }
  expect(alarmed.pages[7]).toContain('1. [IHR] 1 Critical IHR Alert')
  // A null todaySum makes the fever count unknown and prints a dash; an empty one prints 0.
  const fevers = 'todaySum' in gaps ? ' - ' : '0'
  expect(quiet.pages[0]).toContain(`|High Fever (>=38.5 deg C)|${fevers}|`)
})

// The national user also carries a district name, yet the report must name the whole country.
test.each([
  [USERS.post, 'Northgate Land Post', 'at Northgate Land Post Point of Entry', 'POE'],
  [USERS.district, 'Lakeside District', 'in Lakeside District', 'Area'],
  [USERS.province, 'QV-NP', 'in QV-NP', 'Area'],
  [USERS.nation, 'Kavelia', 'in Kavelia', 'Area'],
])('the report of %j names %s', async (user, place, where, kind) => {
  const { name, pages } = await reportOf(ALL_LOADED, { user })
  expect(name).toBe(`POE_Intelligence_${place.replaceAll(' ', '_')}_2026-03-07.pdf`)
  expect(pages[0]).toContain(`|This report summarizes screening operations ${where}. `)
  expect(pages[7]).toContain(`${kind}: ${place}|`)
})

test('the first page tells the period and how old its figures are', async () => {
  const { pages } = await reportOf(ALL_LOADED)
  const period = 'Period: Last month (2026-02-01 to 2026-02-28)'
  expect(pages[0]).toContain(`|${period} - Figures as of 16 Feb 2026, 09:05|`)
  // The "|" straight after the period shows that the line ends there when the age is unknown.
  const unsaved = await reportOf(ALL_LOADED, { coverage: { ...LAST_MONTH, asOf: '' } })
  expect(unsaved.pages[0]).toContain(`|${period}|`)
})

test('a loaded dataset prints zeros for its gaps, its lists are cut and its names kept', async () => {
  const many = (count: number, row: (n: number) => object) =>
    Array.from({ length: count }, (_, n) => row(n + 1))
  const { name, pages } = await reportOf({
    sum: { scope: { poe_code: 'POE-7/B 2' } },
    weekly: {},
    alertsData: {
      recent_open: many(12, n => ({
        risk_level: 'HIGH',
        alert_title: `${n} ${'long '.repeat(40)}`,
      })),
    },
    officers: { screeners: many(15, n => ({ full_name: `José Araújo ${n}` })) },
    devices: { devices: [] },
  })
  // The post code in the server's scope wins over the user's own area. The slash and the space
  // each become an underscore, while the hyphen stays.
  expect(name).toBe('POE_Intelligence_POE-7_B_2_2026-03-07.pdf')
  // Twelve alerts go in and eight come out. Each title runs to about 200 characters, so it must be
  // shortened and end in dots.
  expect(pages[4]?.match(/\[HIGH\] \d+ [^|]*long\.\.\.\|/g)).toHaveLength(8)
  expect(pages[5]).toContain('Total Screened This Week|0|')
  expect(pages[6]?.match(/Jose Araujo/g)).toHaveLength(10)
  // A device list that loaded empty gets neither a heading nor a notice.
  expect(pages[6]).not.toContain('DEVICE HEALTH')
})

test('all eleven signals are explained, and each becomes an action item', async () => {
  const { pages } = await reportOf(
    {
      sum: {
        today: { total: 10, symptomatic: 5, vs_yesterday: 9 },
        referral_queue: { critical_open: 1, oldest_open_minutes: 95 },
        alerts: { critical_open: 1 },
      },
      todaySum: { fever_count: 2, high_fever_count: 1 },
      fun: { secondary_cases: { risk_critical: 1, quarantined: 1 } },
      weekly: { report: { vs_previous_week: 60 } },
      epi: {
        by_gender: [{ gender: 'MALE', total: 30 }],
        syndromes: [
          { syndrome: 'VHF', count: 1 },
          { syndrome: 'MENINGITIS', count: 2 },
        ],
      },
    },
    { phone: { unsent: 1, failed: 1 } },
  )
  expect(pages[1]).toMatch(/11 signals detected.*EQUITY.*RECOMMENDED ACTION: Review screening lane/)
  // Action items are numbered in order, so an item 11 shows that none of the eleven signals was
  // dropped.
  expect(pages[7]).toContain('11. [EQUITY] Gender Screening Gap')
})

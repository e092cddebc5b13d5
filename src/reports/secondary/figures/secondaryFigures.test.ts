/*
 * Checks the report's figures, sentences, filters and merging against small sets of made-up cases.
 * Records pass through `toReportCase` or `toListedCase` as real ones do, so reading and counting
 * are tested together. Times are given as minutes before the fixed `NOW`, which is also handed to
 * the figures and the filters, so the results do not depend on the day of the run. That moment is
 * half past midnight, which puts 30 and 31 minutes ago on two different days.
 */
import { describe, expect, test } from 'vitest'
import { sqlTimestamp } from '@/records/time/timestamps'
import type { ReportPeriod } from '../../reportPeriod'
import { filterCases, SECONDARY_REPORT_DEFAULTS } from '../filters'
import { mergeCachedAndServer, toListedCase, toReportCase } from './reportCase'
import { type SuspectedDisease, secondaryFigures } from './secondaryFigures'

const MINUTE_MS = 60_000
/** Half past midnight, wherever the phone is. */
const NOW = new Date(2026, 2, 10, 0, 30).getTime()

/**
 * A negative number gives a time after `NOW`.
 */
const ago = (minutes: number) => sqlTimestamp(NOW - minutes * MINUTE_MS)
/**
 * The fields of a record come last and so replace the defaults. The ids `c0`, `c1` and so on
 * follow the position in the list, and later tests refer to cases by them.
 */
const casesOf = (records: object[]) =>
  records.map((fields, n) => toReportCase({ client_uuid: `c${n}`, opened_at: ago(0), ...fields }))
const figuresOf = (
  records: object[],
  suspected: SuspectedDisease[] = [],
  period: ReportPeriod = '30d',
) => secondaryFigures(casesOf(records), suspected, period, NOW)
const cells = (rows: { label: string; count: number; pct: number }[]) =>
  rows.map(({ label, count, pct }) => `${label} ${count} ${pct}%`)

test('no cases', () => {
  const { metrics, funnel, narratives } = figuresOf([])
  // A share of no cases is 0, not `NaN`.
  expect(metrics).toMatchObject({ total: 0, dispRate: 0, medianTtd: '—' })
  expect(funnel.map(({ pct }) => pct)).toEqual([0, 0, 0, 0])
  // Compares by position, so the order of the keys in `narratives` matters here as well as the
  // texts.
  expect(Object.values(narratives)).toEqual([
    'No cases were opened in this period.',
    'No cases were opened in the last 14 days.',
    'No case has a recorded decision time yet.',
    'No cases in this period.',
  ])
})

test('a case is decided by its outcome or its status, and an unknown risk is never low', () => {
  // The first case is decided by its outcome although its status is still in progress; the third
  // by its status alone. `high` is read regardless of letter case, while `moderate` is no known
  // level and counts as not assessed.
  const figures = figuresOf([
    {
      case_status: 'IN_PROGRESS',
      final_disposition: 'RELEASED_UNDER_FOLLOWUP',
      risk_level: 'high',
    },
    { case_status: 'DISPOSITIONED', final_disposition: 'released', risk_level: 'LOW' },
    { case_status: 'CLOSED', risk_level: 'CRITICAL' },
    { case_status: 'OPEN', risk_level: 'moderate' },
  ])
  expect(cells(figures.funnel)).toEqual([
    'Opened 4 100%',
    'In progress 3 75%',
    'Dispositioned 3 75%',
    'Closed 1 25%',
  ])
  // In the order low, medium, high, critical, not assessed; an empty band keeps its row.
  expect(figures.riskRows.map(({ count }) => count)).toEqual([1, 0, 1, 1, 1])
  // The open case has no row, yet the shares are still of all four cases: one of four is 25%,
  // where one of three would be 33%.
  expect(cells(figures.dispositionRows)).toEqual([
    'Allowed to continue 2 50%',
    'Closed, no outcome recorded 1 25%',
  ])
  expect(figures.narratives).toMatchObject({
    funnel: '75% of 4 cases reached a decision; 1 still waiting. 1 case has no risk recorded.',
    risk: '50% of cases are high or critical (2 of 4). 1 not assessed.',
  })
})

describe('times to decision', () => {
  const taking = (...minutes: number[]) =>
    figuresOf(minutes.map(taken => ({ opened_at: ago(taken), closed_at: ago(0) })))

  // In the fifth row -5 is a closing before the opening and gives no time, and the zeros are
  // dropped. That leaves 10, 20, 30, 40, whose upper middle value is 30. The last row needs a
  // numeric sort: sorted as text, 100 would come first and the median would be 20.
  test.each([
    [[59.4], '59m', '1 decided case took 59 min or less; 0'],
    [[59.6], '1h', 'took 1 h or less'],
    [[1440], '1d', 'took 1 day or less; 0'],
    [[2880], '2d', 'took 2 days or less; 1'],
    [[40, 10, 30, 20, 0, 0, -5], '30m', '4 decided cases took 30 min'],
    [[100, 20, 30], '30m', '3 decided cases took 30 min'],
  ])('of %j minutes the median is %s', (minutes, short, told) => {
    const { metrics, narratives } = taking(...minutes)
    expect(metrics.medianTtd).toBe(short)
    expect(narratives.decisionTimes).toContain(told)
  })

  test('a bucket holds its bound, the first also a decision that took no time', () => {
    const { buckets } = taking(-1, 0, 30, 30.5, 240, 1440, 1441)
    // The case of -1 is in no bucket, so seven cases give six. 0 and 30 share the first, 30.5
    // opens the second, 240 and 1440 stay within their bounds, and 1441 falls in the last.
    expect(buckets.map(({ count }) => count)).toEqual([2, 1, 1, 0, 1, 1])
  })
})

test('days are the phone’s; the earlier of two is the busiest, and three serious cases a spike', () => {
  // Three serious cases fall at midnight on 10 March and three medium ones at 23:59 on the 9th,
  // dated by `created_at` because `opened_at` is missing. The case of 14 days ago lies one day
  // before the first row, and the unreadable date belongs to no day, so 6 of the 8 cases are told.
  const { dailyRows, narratives } = figuresOf([
    ...['HIGH', 'HIGH', 'CRITICAL'].map(risk_level => ({ risk_level, opened_at: ago(30) })),
    ...[1, 2, 3].map(() => ({ risk_level: 'MEDIUM', opened_at: null, created_at: ago(31) })),
    { opened_at: ago(14 * 1440) },
    { opened_at: 'some day' },
  ])
  expect(dailyRows.map(({ short }) => short).join()).toBe('25,26,27,28,1,2,3,4,5,6,7,8,9,10')
  expect(narratives.daily).toBe(
    '6 cases in 14 days, 3 high or critical. Busiest day 9 Mar with 3. 1 day had 3 or more high or critical cases.',
  )
})

test.each([
  ['today', 1, '1 case today, 0 high or critical. Busiest day 10 Mar with 1.'],
  ['7d', 2, '2 cases in the last 7 days, 0 high'],
  ['90d', 2, '2 cases in 14 days, 0 high'],
  ['today', 0, 'No cases were opened today.'],
] as const)('under %s the days speak of that time alone', (period, count, told) => {
  // Empty records take the default opening time, which is `NOW` itself.
  const records = Array.from({ length: count }, () => ({}))
  expect(figuresOf(records, [], period).narratives.daily).toContain(told)
})

test.each([
  [{ period: 'today' }, 1],
  [{ period: '7d' }, 3],
  [{ period: 'all' }, 5],
  [{ period: 'all', risk_level: 'NONE' }, 4],
] as const)('%o lets %i pass', (filters, count) => {
  // Under `7d` the case of exactly seven days ago still passes and the one a minute older does
  // not. `today` goes by the calendar day, so 31 minutes ago is already out.
  const times = [30, 31, 7 * 1440, 7 * 1440 + 1].map(minutes => ({ opened_at: ago(minutes) }))
  // The last case has no readable time: it passes only under `all`, and its low risk then keeps it
  // out of the `NONE` row.
  const cases = casesOf([...times, { opened_at: null, risk_level: 'LOW' }])
  expect(filterCases(cases, { ...SECONDARY_REPORT_DEFAULTS, ...filters }, NOW)).toHaveLength(count)
})

test('every syndrome is listed, and breakdowns take their shares of what they count', () => {
  const top_disease = { disease_code: 'yellow_fever' }
  const figures = figuresOf(
    [
      { top_disease, journey_start_country_code: 'ken', traveler_nationality_country_code: 'QV' },
      { top_disease, traveler_nationality_country_code: 'KE' },
      { top_disease, traveler_nationality_country_code: 'XX' },
      ...Array.from('ABCDEFGH', letter => ({ syndrome_classification: `RASH_${letter}` })),
    ],
    [
      { caseKey: 'c0', code: 'measles', isTop: true },
      { caseKey: 'c1', code: 'cholera', isTop: false },
      { caseKey: 'not shown', code: 'plague', isTop: true },
    ],
  )
  // The top entry of the suspected list, measles, stands for `c0` in place of its own
  // `top_disease`. Cholera is not a top entry and plague belongs to no case here, so neither is
  // listed. Shares are of the two cases counted, not of all eleven.
  expect(cells(figures.diseaseRows)).toEqual(['measles 1 50%', 'yellow fever 1 50%'])
  // `ken` is cut to `KE` and goes before the nationality `QV` of the same case.
  expect(cells(figures.originRows)).toEqual(['KE 2 100%'])
  expect(figures.syndromeRows).toHaveLength(9)
  // Three of eleven cases have no syndrome, which is 27%; each of the eight others is 9%.
  expect(cells(figures.syndromeRows).slice(0, 2)).toEqual(['NO SYNDROME 3 27%', 'RASH A 1 9%'])
})

test('the phone’s case wins until it is sent, and a deleted or doubled one is gone', () => {
  const device = casesOf([
    { sync_status: 'FAILED' },
    { sync_status: 'SYNCED' },
    { sync_status: 'SYNCED' },
    { sync_status: 'SYNCED', server_id: 9 },
  ])
  const listed = [
    { client_uuid: 'new' },
    { client_uuid: 'c0' },
    { client_uuid: 'c1' },
    { client_uuid: 'c2', deleted_at: ago(0) },
    { client_uuid: 'twin', id: 9 },
  ].map(row => toListedCase({ ...row, case_status: 'CLOSED' }))
  const merged = mergeCachedAndServer(device, listed)
  // `c0` was not sent yet, so it keeps its empty status. `c1` is replaced by the server's copy in
  // its old place, `c2` is gone as deleted, and `c3` and `twin` share the server id 9, so one of
  // them remains.
  expect(merged.map(one => one.client_uuid + one.status)).toEqual([
    'c0',
    'c1CLOSED',
    'twinCLOSED',
    'newCLOSED',
  ])
})

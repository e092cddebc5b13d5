// @vitest-environment node
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { formatDocumentDate } from './documentDate'
import { type DateKind, findLabelledDate, looseIsoDate, parsePrintedDate } from './printedDate'

// Two-digit years are split by the current year, so the clock stands in 2025; another year here
// would move the expected centuries below.
beforeEach(() => vi.useFakeTimers({ now: new Date('2025-06-15T12:00:00Z') }))
afterEach(() => vi.useRealTimers())

// The forms are tried in turn, and one that matches without giving a date hands on to the next: in
// 12 ABC 1990 01.02.2003 the word ABC is no month, so the numeric form reads 2003-02-01. In
// 04/13/2020 the second part exceeds 12 and is taken as the day.
it.each([
  ['12 JAN 1990', '1990-01-12'],
  ['12-jan-1990', '1990-01-12'],
  ['12JAN1990', '1990-01-12'],
  ['12 JAN / JANV, 1990', '1990-01-12'],
  ['15 JUILLET 2001', '2001-07-15'],
  ['15 août 2001', '2001-08-15'],
  ['3 SEPTEMBER 2001', '2001-09-03'],
  ['XX JUN 1985', '1985-06-00'],
  ['XX/XX/1985', '1985-00-00'],
  ['03/04/2020', '2020-04-03'],
  ['04/13/2020', '2020-04-13'],
  ['31/02/2020', '2020-02-31'],
  ['1990.01.12', '1990-01-12'],
  ['1990-1-2', '1990-01-02'],
  ['19900112', '1990-01-12'],
  ['12 ABC 1990 01.02.2003', '2003-02-01'],
  ['12 ABC 1990', null],
  ['JAN 12 2020', null],
  ['13/13/2020', null],
  ['18900112', null],
  ['01.01.2101', null],
  ['', null],
])('reads "%s" as %s', (text, iso) => {
  expect(parsePrintedDate(text)?.iso ?? null).toBe(iso)
})

it('tells a whole date from one with a missing part', () => {
  expect(parsePrintedDate('XX JUN 1985')).toMatchObject({ month: 6, day: 0, partial: true })
  expect(parsePrintedDate('1 JUN 1985')?.partial).toBe(false)
})

// With the clock in 2025, a birth year up to 25 falls in the 2000s, one of kind any up to 25 + 10
// = 35, and an expiry year whatever its digits.
it.each<[string, DateKind, number]>([
  ['30', 'dob', 1930],
  ['25', 'dob', 2025],
  ['99', 'expiry', 2099],
  ['35', 'any', 2035],
  ['36', 'any', 1936],
])('puts the year %s of kind %s in %i', (digits, kind, year) => {
  expect(parsePrintedDate(`12 JAN ${digits}`, kind)?.year).toBe(year)
})

// One date below both ISSUED and EXPIRES gives null, since it may belong to either; of two, the
// expiry is the later one, whatever the order of the labels.
it.each([
  [['ISSUED 01.02.2021 EXPIRES 01.02.2031'], '2031-02-01'],
  [['01.02.2031 EXPIRES'], '2031-02-01'],
  [['EXPIRES', 'EXPIRE LE', '01.02.2031'], '2031-02-01'],
  [['EXPIRES', 'A', 'B', '01.02.2031'], null],
  [['ISSUED', 'EXPIRES', '01.02.2021', '01.02.2031'], '2031-02-01'],
  [['EXPIRES', 'ISSUED', '01.02.2031', '01.02.2021'], '2031-02-01'],
  [['ISSUED', 'EXPIRES', '01.02.2021'], null],
  [['ISSUED 01.02.2021 EXPIRES', '01.02.2031'], '2031-02-01'],
  [['EXPIRES 01.02.2021 - 01.02.2031'], '2031-02-01'],
  [['EXPIRES 01.02.2031 - ISSUED 01.02.2021'], '2031-02-01'],
  [['EXPIRES', 'A', 'B', 'EXPIRES 01.02.2031'], '2031-02-01'],
])('finds the date of the label in %j', (lines, iso) => {
  expect(findLabelledDate(lines, /EXPIRES/, 'expiry')?.iso ?? null).toBe(iso)
})

it('takes a date from a number when month and day are in range', () => {
  expect(looseIsoDate('1990', '02', '31')).toBe('1990-02-31')
  // Both calls must give null: a text from the first would become the result of ?? and fail the
  // check.
  expect(looseIsoDate('1990', '13', '01') ?? looseIsoDate('1990', '01', '00')).toBeNull()
})

it.each([
  ['1990-09-05', '05 Sep 1990'],
  ['1990-03-00', '?? Mar 1990'],
  ['1990-00-00', '?? ?? 1990'],
  ['', '—'],
])('shows "%s" as %s', (iso, text) => {
  expect(formatDocumentDate(iso)).toBe(text)
})

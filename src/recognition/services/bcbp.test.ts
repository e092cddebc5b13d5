// @vitest-environment node
import { beforeEach, expect, it, vi } from 'vitest'
import { iataToCountry, parseBCBP } from './bcbp'

/**
 * Exactly 23 characters: M, the leg count, a name padded to 20 and the E of an electronic ticket.
 * Losing one of the blanks would shift every item of the leg.
 */
const HEADER = 'M1SMITH/JOHN MR       E'
/**
 * The 35 characters of a leg before its two hexadecimal digits of conditional length, which each
 * test appends.
 */
const LEG = 'ABC123 NBOQVAKQ 00715061Y012A0034 1'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
})

it('reads the traveller and the journey', () => {
  expect(parseBCBP(`${HEADER}${LEG}00`)).toEqual({
    ok: true,
    data: { pax_name: 'JOHN SMITH', pax_name_raw: 'SMITH/JOHN MR', n_legs: 1, e_ticket: true },
    legs: [
      {
        pnr: 'ABC123',
        from_iata: 'NBO',
        to_iata: 'QVA',
        carrier: 'KQ',
        flight_number: '715',
        flight_date: '2026-03-02',
        compartment: 'Y',
        seat: '012A',
        sequence: '0034',
        pax_status: '1',
        cond_field_len: 0,
      },
    ],
  })
})

// MR glued to JAMES is dropped as a title, but the same letters in AMR, like the MS in ADAMS,
// belong to the name and stay.
it.each([
  ['OTIENO/JAMESMR', 'JAMES OTIENO'],
  ['DOE/JANEMRS', 'JANE DOE'],
  ['DOE/JANE MS.', 'JANE DOE'],
  ['BOATENG/ADAMS', 'ADAMS BOATENG'],
  ['HASSAN/AMR', 'AMR HASSAN'],
  ['SUKARNO', 'SUKARNO'],
])('reads the name %s as %s', (item, name) => {
  const result = parseBCBP(`M1${item.padEnd(20)}E${LEG}00`)
  expect(result.ok && result.data.pax_name).toBe(name)
})

it('finds the second leg behind the conditional items of the first', () => {
  const second = LEG.replace('NBOQVA', 'QVAJNB')
  // 0A announces ten characters, and >518000000 is exactly ten, so the second leg starts right
  // behind them. ZZ is no hexadecimal number, but no leg follows whose start would depend on it.
  const result = parseBCBP(`M2${HEADER.slice(2)}${LEG}0A>518000000${second}ZZ`)
  expect(result.ok && result.legs.map(leg => leg.to_iata)).toEqual(['QVA', 'JNB'])
})

// The first text is 59 characters long, one less than a header and a leg take.
it.each([
  [42, 'not-a-string'],
  [`${HEADER}${LEG}0`, 'too-short'],
  [`X${HEADER.slice(1)}${LEG}00`, 'not-bcbp'],
  [`M5${HEADER.slice(2)}${LEG}00`, 'invalid-leg-count'],
  [`M1${' '.repeat(20)}E${LEG}00`, 'no-name'],
  [`M2${HEADER.slice(2)}${LEG}00`, 'leg-2-truncated'],
  [`${HEADER}${LEG.replace('NBO', 'N1O')}00`, 'leg-1-invalid-iata'],
])('refuses %o as %s', (text, reason) => {
  expect(parseBCBP(text)).toEqual({ ok: false, reason })
})

// A day of the year carries no year, so the nearest fitting one is expected: on 2 January 2026,
// day 364 is 30 December 2025. Day 366 needs a leap year, here 2024.
it.each([
  ['2026-03-01', '060', '2026-03-01'],
  ['2026-01-02', '364', '2025-12-30'],
  ['2025-01-02', '366', '2024-12-31'],
  ['2026-03-01', '367', null],
])('on %s takes day %s as %s', (today, day, date) => {
  vi.setSystemTime(new Date(`${today}T10:00:00Z`))
  const result = parseBCBP(`${HEADER}${LEG.replace('061Y', `${day}Y`)}00`)
  // For day 367 the pass must still be accepted with a null date; a refusal would give false here
  // and fail.
  expect(result.ok && result.legs[0]?.flight_date).toBe(date)
})

it.each([
  ['nbo', 'KE'],
  ['KIN', 'JM'],
  ['QVA', 'QV'],
  ['XXX', null],
  [null, null],
])('places the airport %s in %s', (airport, country) => {
  expect(iataToCountry(airport)).toBe(country)
})

// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { decodeBarcode } from '../decodeBarcode'
import { bcbpLeg, boardingPassText, sized } from '../testPayloads'
import { parseBcbpFull } from './parseBcbpFull'

// 21 December 2025 in local time, as months count from 0. The parser takes its default `now` from
// this clock, so the expected years below hang on it.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2025, 11, 21) }))
afterEach(() => void vi.useRealTimers())

const decode = (rawValue: string) => decodeBarcode({ format: 'AZTEC', rawValue })
/**
 * By offset: passenger description at 0, check-in source at 1, issue date at 3 to 6, document type
 * at 7, airline at 8 to 10. The default 5354 is day 354 of a year ending in 5: 20 December 2025.
 */
const unique = (issued = '5354', type = 'B') => `>6${sized(`2WW${issued}${type}KQ 0706123456001`)}`
/** With a blank baggage allowance and fast track. */
const REPEATED = sized(`7062345678901 1KQ KQ ${'99887766'.padEnd(16)}     `)
const passWith = (leg: Parameters<typeof bcbpLeg>[0]) => boardingPassText([bcbpLeg(leg)])

describe('a boarding pass', () => {
  it('is read from its mandatory items alone, and says that its year is a guess', () => {
    // The closing 00 is the size of an empty conditional section, so there is no issue date and
    // day 326 falls in the clock's year.
    const draft = decode('M1DESMARAIS/LUC       EABC123 YULFRAAC 0834 326J001A0025 100')
    expect(draft).toMatchObject({
      category: 'boarding_pass',
      confidence: 'unverified',
      surname: 'DESMARAIS',
      givenNames: 'LUC',
      fullName: 'DESMARAIS/LUC',
    })
    expect(draft.extra).toEqual({
      flight: 'AC0834',
      route: 'YUL→FRA',
      flightDate: '2025-11-22',
      seat: '001A',
      pnr: 'ABC123',
      compartment: 'J',
      sequence: '0025',
      flightDateBasis: 'year inferred from scan date; confirm',
      electronicTicket: 'yes',
    })
    expect(draft.notes).toEqual([
      expect.stringContaining('not proof of identity'),
      expect.stringContaining('Flight year is inferred'),
    ])
  })

  it('gives its conditional items, its further legs and its security data', () => {
    // Day 005 lies far before the issue date: 31 + 5 + 60 = 96 is below 12 * 31 + 20 = 392, so the
    // second leg flies in 2026. Its section has 13 characters, too few to reach the fast track,
    // hence null there and a blank in the first leg.
    const text = `${boardingPassText([
      bcbpLeg({ day: '365', conditional: `${unique()}${REPEATED}AIRLINE` }),
      bcbpLeg({ route: 'JNBCPT', flight: '0010', day: '005', conditional: sized('7062345678902') }),
    ])}^104SIGN`
    expect(parseBcbpFull(text)).toMatchObject({
      version: '6',
      passengerDescription: 'female',
      checkinSource: 'W',
      issueDate: '2025-12-20',
      documentType: 'boarding pass',
      securityData: '^104SIGN',
      legs: [
        { ticketNumber: '2345678901', fastTrack: ' ' },
        { ticketNumber: '2345678902', ffNumber: null, fastTrack: null },
      ],
    })
    expect(decode(text).extra).toMatchObject({
      frequentFlyer: 'KQ99887766',
      issuingAirline: 'KQ',
      flightDateBasis: 'year derived from issue date',
      legs: 'KQ0762 NBO→JNB 2025-12-31 seat 014C; KQ0010 JNB→CPT 2026-01-05 seat 014C',
    })
  })

  it('may end in blanks that its length counts', () => {
    const text = passWith({ conditional: unique() + REPEATED })
    expect(decode(`\n${text}`)).toMatchObject({
      docLabel: 'Boarding pass (IATA BCBP)',
      rawPayload: text.trim(),
    })
  })

  it('is a receipt when it says so', () => {
    expect(decode(passWith({ conditional: unique('5354', 'I') }))).toMatchObject({
      category: 'other',
      docLabel: 'E-ticket itinerary receipt (IATA BCBP)',
      notes: [expect.stringMatching(/^Itinerary receipt: /)],
    })
  })

  // In December 2025 the digit 6 means 2026, the furthest year allowed, while 7 would be 2027 and
  // becomes 2017. Day 330 stays in 2025, since 367 + 60 is not below 392. Day 366 exists in 2024
  // but not in 2025, where the date is null and the leg still stands.
  it.each([
    ['6001', '010', '2026-01-10'],
    ['7001', '010', '2017-01-10'],
    ['5354', '330', '2025-11-26'],
    ['4300', '366', '2024-12-31'],
    ['5354', '366', null],
    ['    ', '99 ', '2025-04-09'],
  ])('issued %j for day %j flies on %s', (issued, day, date) => {
    expect(parseBcbpFull(passWith({ day, conditional: unique(issued) }))?.legs[0].date).toBe(date)
  })

  // M2 promises a second leg where no text is left. The sizes are hexadecimal: 0A promises 10
  // characters, 18 promises 24 and 2A promises 42, more than follow them. NB0 holds a zero, not a
  // letter.
  it.each([
    ['a missing leg', boardingPassText().replace('M1', 'M2')],
    ['a name in small letters', boardingPassText(undefined, 'Wanjiru/Grace')],
    ['a length that is no number', boardingPassText().replace(/00$/, 'ZZ')],
    ['a section past the end', boardingPassText().replace(/00$/, '0A')],
    ['no airport', passWith({ route: 'NB0JNB' })],
    ['a blank day', passWith({ day: '   ' })],
    ['day 367', passWith({ day: '367' })],
    ['a cut version', passWith({ conditional: '>6' })],
    ['unique items past their section', passWith({ conditional: '>6182WW' })],
    ['repeated items past their section', passWith({ conditional: `${unique()}2A706` })],
  ])('with %s is left to the other decoders', (_, text) => {
    expect(decode(text).docLabel).toBe('AZTEC text payload')
  })
})

// @vitest-environment node
import { describe, expect, it } from 'vitest'
import { detectDocumentFamily } from './detectDocumentFamily'

/**
 * Flattens a result for comparison; if a key occurs twice, the last value wins.
 */
function summary(...scan: Parameters<typeof detectDocumentFamily>) {
  const result = detectDocumentFamily(...scan)
  if (!result) return null
  const values = Object.fromEntries(result.values.map(({ key, value }) => [key, value]))
  return { family: result.family, score: result.score, ...values }
}

describe('a printed boarding pass', () => {
  it('gives the passenger and the journey', () => {
    const lines = [
      "Carte d'embarquement",
      'SMITH/JOHN PAUL MR',
      'From: NBO  To: JNB',
      'KQ 0762  5 Mar  14C',
      'Booking reference X7Y8Z9',
      'ETKT 999 1234567890',
    ]
    // The score is 3 for the title, 2 for EMBARQUEMENT, 1 for ETKT and 1 for the name with a
    // slash, then 4 for the seat and 1 for the surname beside a flight.
    expect(summary(lines)).toEqual({
      family: 'boarding',
      score: 12,
      surname: 'SMITH',
      givenNames: 'JOHN',
      flight: 'KQ762',
      seat: '14C',
      flightDate: '05MAR',
      pnr: 'X7Y8Z9',
      ticketNumber: '9991234567890',
      route: 'NBO-JNB',
    })
  })

  it.each([
    [['Flight: 5H 7'], { flight: '5H7' }],
    [['AT 12.30', 'MAR 2O25'], {}],
    [['12A 05MAR'], { flightDate: '05MAR' }],
    [['ZONE 2 12A 05MAR'], { seat: '12A', flightDate: '05MAR' }],
    [['ZONE 2 12A MAR'], {}],
    [['7F'], { seat: '7F' }],
    [['BOOKING REFERENCE'], {}],
    [['9991234567890', '706-1234567890'], { ticketNumber: '7061234567890' }],
    [['FROM NBO', 'TO NBO'], {}],
    [['NBO → JNB'], { route: 'NBO-JNB' }],
    [['NBO', 'JNB'], { route: 'NBO-JNB' }],
    [['NBO', 'JNB', 'CPT'], {}],
  ])('reads %j', (lines, values) => {
    // The title alone gives 3. Rows with a seat have no flight and the row with a flight has no
    // seat, so nothing is added.
    expect(summary(['BOARDING PASS', ...lines])).toEqual({
      family: 'boarding',
      score: 3,
      ...values,
    })
  })
})

describe('an e-ticket', () => {
  it('gives its number, its airline and the booking', () => {
    const lines = [
      'Electronic ticket receipt',
      'Passenger: Doe/Jane',
      'Booking ref: ABCDEF',
      'Ticket number 071-2345678901',
      'ET 0308',
      'Fare',
    ]
    expect(summary(lines)).toEqual({
      family: 'eticket',
      score: 6,
      ticketNumber: '0712345678901',
      issuingAirline: 'ET',
      pnr: 'ABCDEF',
      surname: 'DOE',
      givenNames: 'JANE',
      flight: 'ET308',
    })
  })
})

describe('a bag tag', () => {
  // The default plate is a leading 0, carrier 706 and serial 123456.
  const code = (format: string, rawValue = '0706123456') => ({ format, rawValue })

  it('is told by its barcode, and gives every plate', () => {
    expect(summary(['E-TICKET'], [code('ITF')])).toEqual({
      family: 'bagtag',
      score: 4,
      bagTag: '0706123456',
      bagTagCarrierCode: '706',
      bagTagAirline: 'KQ',
    })
    // Two Code 128 tags score 2 each and so reach the least score of 3 together. The full list is
    // compared because `summary` would keep one value a key; 999 has no airline in the table,
    // which leaves five values.
    const twoTags = detectDocumentFamily([], [code('CODE_128'), code('CODE_128', '0999000001')])
    expect(twoTags?.values.map(({ value }) => value)).toEqual([
      '0706123456',
      '706',
      'KQ',
      '0999000001',
      '999',
    ])
    // One Code 128 gives 2; the QR code has no score and "123" is not ten digits.
    expect(summary([], [code('CODE_128'), code('QR_CODE'), code('ITF', '123')])).toBeNull()
  })

  it('is told by its print, and wins a tie with a later family', () => {
    // BAGGAGE and CLAIM match across the line break for 2 points, and the printed number adds 1.
    expect(summary(['Baggage', 'claim', 'KQ 123456', 'E-TICKET'])).toEqual({
      family: 'bagtag',
      score: 3,
      bagTagPrinted: 'KQ123456',
    })
  })
})

it('finds no family on an identity card or an empty frame', () => {
  // SURNAME/NOM looks like a passenger's name with a slash, but that is worth only 1 point.
  expect(summary(['REPUBLIC OF KENYA', 'SURNAME/NOM', 'DATE OF ISSUE 01.02.2021'])).toBeNull()
  expect(summary([])).toBeNull()
})

// @vitest-environment node
import { describe, expect, it } from 'vitest'
import { mrzCheckDigit, replaceAt } from './characters'
import { ISSUER_NUMBER_PATTERNS, issuerNumberPattern } from './issuerNumberPattern'
import { mrzLookalikeVariants } from './lookalikes'
import { ageInYears, expandMrzDate } from './mrzDates'
import { readMrz } from './readMrz'
import { passportLines } from './testDocuments'

// The specimens of the standard, whose check digits were worked out by others.
const SPECIMEN_NAME = 'P<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<<<<<<<<<'
/**
 * Position 10 holds the number's check digit, 6; the last two places hold that of the optional
 * data, 1, and the composite one, 0.
 */
const SPECIMEN_DATA = 'L898902C36UTO7408122F1204159ZE184226B<<<<<10'

/**
 * Overwrites the start of the data line and keeps its length. Nine characters leave the check
 * digit 6 in place, a tenth replaces it; the composite digit stays that of the true number.
 */
const specimenWithNumber = (printed: string) =>
  readMrz(`${SPECIMEN_NAME}\n${printed}${SPECIMEN_DATA.slice(printed.length)}`)

describe('readMrz', () => {
  it.each([
    [
      'TD3',
      [SPECIMEN_NAME, SPECIMEN_DATA],
      { documentCode: 'P', documentNumber: 'L898902C3', optionalData: 'ZE184226B' },
    ],
    [
      'TD2',
      ['I<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<', 'D231458907UTO7408122F1204159<<<<<<<6'],
      { documentCode: 'I', documentNumber: 'D23145890', optionalData: '' },
    ],
    [
      'TD1',
      [
        'I<UTOD231458907<<<<<<<<<<<<<<<',
        '7408122F1204159UTO<<<<<<<<<<<6',
        'ERIKSSON<<ANNA<MARIA<<<<<<<<<<',
      ],
      { documentCode: 'I', documentNumber: 'D23145890', optionalData: '|' },
    ],
  ])('reads the standard %s specimen', (layout, lines, fields) => {
    const reading = readMrz(lines.join('\r\n'))
    expect(reading).toMatchObject({
      layout,
      surname: 'ERIKSSON',
      givenNames: 'ANNA MARIA',
      issuingState: 'UTO',
      nationality: 'UTO',
      dateOfBirth: '740812',
      dateOfExpiry: '120415',
      sex: 'F',
      valid: true,
      score: 4,
      nameTruncated: false,
      ...fields,
    })
    // Without line ends the text is 88, 72 or 90 characters long, and the layout must still be
    // told.
    expect(readMrz(lines.join(''))?.layout).toBe(layout)
  })

  it('reads a visa, which has no composite check', () => {
    // The 6 after the expiry date's check digit 9 already belongs to the optional data, which
    // starts at position 29 on a visa.
    const lines = [`V${SPECIMEN_NAME.slice(1)}`, 'L8988901C4XXX4009078F96121096ZE184226B<<<<<<']
    expect(readMrz(lines.join('\n'))).toMatchObject({
      layout: 'MRV-A',
      documentNumber: 'L8988901C',
      optionalData: '6ZE184226B',
      valid: true,
    })
  })

  it('reads a card number that goes on in the optional data', () => {
    const number = 'AB1234567890'
    // The filler in the place of the check digit says that the number goes on: "890" and then the
    // check digit of all twelve characters follow it.
    const upper = `I<KEN${number.slice(0, 9)}<${number.slice(9)}${mrzCheckDigit(number)}`
    const first = upper.padEnd(30, '<')
    const data = `900214${mrzCheckDigit('900214')}F310630${mrzCheckDigit('310630')}KEN`
    // Takes the fields in the order of the composite check. The slices leave out the sex at index
    // 7 and the nationality from index 15; the eleven fillers are the empty second optional field.
    const checked = first.slice(5) + data.slice(0, 7) + data.slice(8, 15) + '<'.repeat(11)
    const second = `${data.padEnd(29, '<')}${mrzCheckDigit(checked)}`
    const reading = readMrz([first, second, 'WANJIRU<<GRACE'.padEnd(30, '<')].join('\n'))
    expect(reading).toMatchObject({ layout: 'TD1', documentNumber: number, valid: true })
  })

  it('reads a long number on a card of two lines too', () => {
    const name = 'I<UTOSTEVENSON<<PETER<JOHN'.padEnd(36, '<')
    // "7349" holds the last three characters of the number and its check digit 9.
    const reading = readMrz(`${name}\nD23145890<UTO3407127M95071227349<<<8`)
    expect(reading).toMatchObject({ layout: 'TD2', documentNumber: 'D23145890734', valid: true })
  })

  // One repaired character may still count as proven. Two may not, although the composite check
  // holds, so the score is 3. A filler as check digit never holds for a filled number, and it also
  // takes 6 × 7 = 42 out of the composite sum, which leaves only the two dates: score 2.
  it.each([
    ['one misread character', 'L8989O2C3', 'L898902C3', true, 4],
    ['two misread characters', 'LB989O2C3', 'L898902C3', false, 3],
    ['a number without its check digit', 'L898902C3<', 'L898902C3', false, 2],
  ])('repairs %s no further than the checks allow', (_, printed, documentNumber, valid, score) => {
    const reading = specimenWithNumber(printed)
    expect(reading).toMatchObject({ documentNumber, valid, score })
    expect(reading?.documentNumberAlternatives).not.toContain(documentNumber)
  })

  it('holds a number against the form that its issuer is known to print', () => {
    // Pins the number of usable forms in the reference data, those of LOW confidence left out, so
    // it changes along with that data.
    expect(ISSUER_NUMBER_PATTERNS.size).toBe(49)
    // Only the first letter of the document code enters the key, so "PP" finds the form for "P".
    expect(issuerNumberPattern('D', 'PP')?.strict).toBe(true)
    expect(issuerNumberPattern('ARE', 'P')).toBeUndefined()
    expect(issuerNumberPattern('GBR', 'V')).toBeUndefined()

    const [name, data] = passportLines({ issuer: 'GBR', number: '501234567' })
    // S and 5 are taken for each other, so a single change restores the number and the reading can
    // stay valid.
    const misread = readMrz(`${name}\n${replaceAt(data, 0, 'S')}`)
    expect(misread).toMatchObject({ documentNumber: '501234567', valid: true })
    const impossible = passportLines({ issuer: 'GBR', number: 'XY1234567' })
    expect(readMrz(impossible.join('\n'))?.valid).toBe(false)
  })

  it('mends line ends and finds the zone among other text', () => {
    const [name, data] = passportLines()
    // The name line is two characters too long, and the data line has a blank at its start and
    // another inside.
    const text = ['REPUBLIC OF KENYA', `${name}<K`, ` ${data.slice(0, 20)} ${data.slice(20)}`, 'x']
    expect(readMrz(text.join('\n'))).toMatchObject({ documentNumber: 'AK0512345', valid: true })
    expect(readMrz('no zone here')).toBeNull()
  })
})

// Today is 1 March 2026 in these rows, as months count from 0. A birth date of that very day stays
// in this century, the next day's falls back to 1926. Filler gives "00", but month 13 spoils the
// whole date.
it.each([
  ['300101', 'dob', '1930-01-01'],
  ['300101', 'expiry', '2030-01-01'],
  ['260301', 'dob', '2026-03-01'],
  ['260302', 'dob', '1926-03-02'],
  ['74<<<<', 'dob', '1974-00-00'],
  ['7413AB', 'dob', null],
  ['7401', 'dob', null],
] as const)('expands %s as %s', (text, kind, expected) => {
  expect(expandMrzDate(text, kind, new Date(2026, 2, 1))).toBe(expected)
})

// Without month and day the birthday counts as 15 June, still to come on 1 March 2026, hence 35.
// The birthday itself already counts as a full year. An age of 136 is beyond the limit of 120 and
// gives null.
it.each([
  ['1990-00-00', 35],
  ['1990-03-01', 36],
  ['1990-03-02', 35],
  ['1890-01-01', null],
  ['', null],
])('counts the years since %s', (date, years) => {
  expect(ageInYears(date, new Date(2026, 2, 1))).toBe(years)
})

it('offers look-alike numbers', () => {
  // Variants go by position first, then by the order of the look-alike list, where "OE" stands
  // before "O0".
  expect(mrzLookalikeVariants('O1<', 10)).toEqual(['E1<', '01<', 'OI<', 'O1K'])
})

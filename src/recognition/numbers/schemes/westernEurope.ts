/*
 * Checks the numbers of Western Europe, mostly by a remainder that selects a check letter or must
 * equal a key. Several schemes only confirm the number; the others add what its fields tell, from
 * a full birth date down to a two-digit year. Letters are turned into digits where the arithmetic
 * or the date needs them. Belgium also depends on the clock of the point of entry, as its year is
 * read against poeYear.
 */
import { calendarDate } from '../../calendarDate'
import { poeYear } from '../../poeClock'
import {
  base36Values,
  decimalRemainder,
  digitAt,
  gs1Mod10Valid,
  luhnSum,
  luhnValid,
  mod97Key,
  numberAt,
  sumOf,
  weightedDigitSum,
  weightsDown,
} from '../checkDigits'
import { bornOn, dayFirstDate, expandBirthYear, oddIsMale, reading, validating } from '../readings'

/** Births since 2000 are told apart by their key alone, which counts a 2 before the number. */
function belgianBirthYear(number: string): number | null {
  const body = number.slice(0, 9)
  const key = numberAt(number, 9)
  const year = numberAt(number, 0)
  // The 1900s are tried first and win if the key fits. The second reading also needs a year that
  // has begun: with poeYear at 2026, a 30 is never taken as 2030.
  if (mod97Key(body) === key) return 1900 + year
  return 2000 + year <= poeYear() && mod97Key(`2${body}`) === key ? 2000 + year : null
}

export const belgium = reading(/^(?!0+$)\d{11}$/, number => {
  const year = belgianBirthYear(number)
  const month = numberAt(number, 2)
  const day = numberAt(number, 4)
  if (year === null || month > 12) return null
  // A month or day of 00 is let through as a date known in part, such as 1985-00-00. When either
  // is missing the day is written as 00, even if the number gives one.
  const dob = month && day ? calendarDate(year, month, day) : `${year}-${number.slice(2, 4)}-00`
  return { dob, sex: oddIsMale(numberAt(number, 6, 3)) }
})

const spanishLetterHolds = (number: string) =>
  'TRWAGMYFPDXBNJZSQVHLCKE'[decimalRemainder(number.slice(0, 8), 23)] === number[8]

export const spainCitizen = validating(/^\d{8}[A-Z]$/, spanishLetterHolds)

/**
 * X, Y and Z stand for 0, 1 and 2, so X1234567 is checked as 01234567. Adding the index to a
 * string joins the two rather than summing them.
 */
export const spainForeigner = reading(/^[XYZ]\d{7}[A-Z]$/, number =>
  spanishLetterHolds('XYZ'.indexOf(number.charAt(0)) + number.slice(1))
    ? { extra: { holderClass: 'foreign resident' } }
    : null,
)

export const france = reading(/^\d{5}(?:\d\d|2A|2B)\d{8}$/, number => {
  // Corsica's two departments count as 19 and 18.
  const digits = number.replace('2A', '19').replace('2B', '18')
  // The key covers the first thirteen digits, with Corsica's letters already replaced. The year
  // has two digits and no century, so no birth date is returned.
  if (mod97Key(digits.slice(0, 13)) !== numberAt(digits, 13)) return null
  return {
    sex: number.startsWith('1') ? 'M' : 'F',
    extra: { birthYY: number.slice(1, 3), birthMonth: number.slice(3, 5) },
  }
})

/**
 * The place of a letter is its value, from W as 0 to V as 22.
 */
const IRISH_LETTERS = 'WABCDEFGHIJKLMNOPQRSTUV'

export const ireland = validating(/^\d{7}[A-W][ABHWTX]?$/, number => {
  const suffix = number.slice(8)
  // Only A, B and H add to the sum, A by 9 and H by 72. W, T, X and a missing suffix count as 0.
  const suffixValue = /[ABH]/.test(suffix) ? IRISH_LETTERS.indexOf(suffix) : 0
  const sum = weightedDigitSum(number, weightsDown(8, 2)) + 9 * suffixValue
  return IRISH_LETTERS[sum % 23] === number[7]
})

/**
 * The place gives the month: A is January, H is June and T is December.
 */
const ITALIAN_MONTHS = 'ABCDEHLMPRST'
const ITALIAN_ODD_PLACE_VALUES = [
  1, 0, 5, 7, 9, 13, 15, 17, 19, 21, 2, 4, 18, 20, 11, 3, 6, 8, 12, 14, 16, 10, 22, 25, 24, 23,
]

function italianCheckLetter(number: string): string {
  // Digits and letters share values, so 0 and A both count as 0. Even indexes, the odd places when
  // counting from one, go through the table, where that 0 becomes 1.
  const values = base36Values(number.slice(0, 15))
    .map(value => (value > 9 ? value - 10 : value))
    .map((value, index) => (index % 2 ? value : (ITALIAN_ODD_PLACE_VALUES[value] ?? 0)))
  return String.fromCharCode(65 + (sumOf(values) % 26))
}

/** Where two people would get one code, letters take the place of some of its digits. */
const italianNumber = (field: string) =>
  Number(field.replace(/[L-V]/g, letter => String('LMNPQRSTUV'.indexOf(letter))))

export const italy = reading(/^[A-Z0-9]{16}$/, number => {
  // The check letter is worked out on the code as printed, before italianNumber turns any letters
  // back into digits.
  if (italianCheckLetter(number) !== number[15]) return null
  const year = expandBirthYear(italianNumber(number.slice(6, 8)))
  const month = ITALIAN_MONTHS.indexOf(number.charAt(8)) + 1
  const day = italianNumber(number.slice(9, 11))
  // Women have 40 added to the day: 55 is the 15th.
  return bornOn(calendarDate(year, month, day % 40), { sex: day > 40 ? 'F' : 'M' })
})

/**
 * The weight of -1 takes the check digit off the sum, which must then divide by 11. Zeros alone
 * would pass, so the pattern bars them.
 */
export const netherlands = validating(
  /^(?!0+$)\d{9}$/,
  number => weightedDigitSum(number, [...weightsDown(9, 2), -1]) % 11 === 0,
)

/**
 * At least one of the two characters before the last digit must be a letter; it enters the Luhn
 * sum by its base 36 value.
 */
export const portugal = validating(
  /^\d{9}(?!\d\d)[A-Z0-9]{2}\d$/,
  number => luhnSum(base36Values(number)) % 10 === 0,
)

export const switzerland = validating(/^756\d{10}$/, gs1Mod10Valid)

/**
 * The check digit sits at position 3, where a weight of 0 keeps it out of its own sum. A remainder
 * of 10 matches no digit.
 */
export const austria = reading(/^[1-9]\d{9}$/, number =>
  weightedDigitSum(number, [3, 7, 9, 0, 5, 8, 4, 2, 1, 6]) % 11 === digitAt(number, 3)
    ? { dob: dayFirstDate(number, 4) }
    : null,
)

export const greece = reading(/^\d{11}$/, number =>
  luhnValid(number)
    ? bornOn(dayFirstDate(number, 0), { sex: oddIsMale(digitAt(number, 9)) })
    : null,
)

/**
 * The pattern is the whole test, with some pairs of first letters ruled out.
 */
export const unitedKingdom = validating(/^(?!BG|GB|KN|NK|NT|TN|ZZ)[A-Z]{2}\d{6}[A-D]$/)

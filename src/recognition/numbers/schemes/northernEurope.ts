/*
 * Checks the numbers of the Nordic and Baltic states and reads birth date, sex and special kinds
 * of holder from them. Most of the work lies in finding the century, which comes from a marker
 * digit, a sign or a range of serial numbers, often weighed together with the two-digit year.
 * Special holders are told by an amount added to the day or month, which has to come off before
 * calendarDate sees the field. Denmark and Norway test their dates with notAfterPoeToday
 * themselves; the others hand theirs to bornOn.
 */
import { calendarDate } from '../../calendarDate'
import {
  complement,
  decimalRemainder,
  digitAt,
  luhnValid,
  numberAt,
  weightedDigitSum,
} from '../checkDigits'
import {
  bornOn,
  dayFirstDate,
  expandBirthYear,
  holderClassIf,
  notAfterPoeToday,
  oddIsMale,
  reading,
  yearFirstDate,
} from '../readings'

function danishCentury(marker: number, year: number): number {
  if (marker <= 3) return 1900
  // Here the year decides: 36 means 2036 and 37 means 1937. Markers 5 to 8 divide at 58 in the
  // same way, between 1858 and 2057.
  if (marker === 4 || marker === 9) return year >= 37 ? 1900 : 2000
  return year >= 58 ? 1800 : 2000
}

export const denmark = reading(/^\d{10}$/, number => {
  const dob = dayFirstDate(number, 0, danishCentury(digitAt(number, 6), numberAt(number, 4)))
  // No check digit is tested here, so beyond the pattern the date alone can turn a number down.
  return notAfterPoeToday(dob) ? { dob, sex: oddIsMale(digitAt(number, 9)) } : null
})

export const estoniaAndLithuania = reading(/^[1-8]\d{10}$/, number => {
  const first = weightedDigitSum(number, [1, 2, 3, 4, 5, 6, 7, 8, 9, 1]) % 11
  const second = weightedDigitSum(number, [3, 4, 5, 6, 7, 8, 9, 1, 2, 3]) % 11
  // The second set of weights counts only when the first leaves 10. If it leaves 10 as well, the
  // check digit is 0.
  if ((first < 10 ? first : second % 10) !== digitAt(number, 10)) return null
  const marker = digitAt(number, 0)
  // Two markers share a century, the odd one for men: 1 and 2 give 1800, 3 and 4 give 1900, 7 and
  // 8 give 2100.
  const century = 1700 + 100 * Math.ceil(marker / 2)
  return bornOn(yearFirstDate(number, 1, century), { sex: oddIsMale(marker) })
})

function finnishCentury(sign: string): number {
  if (sign === '+') return 1800
  return /[A-F]/.test(sign) ? 2000 : 1900
}

export const finland = reading(/^\d{6}[-+A-FU-Y]\d{3}[0-9A-Y]$/, number => {
  const individual = numberAt(number, 7, 3)
  // The sign at position 6 is left out, and the nine digits around it are divided as one number.
  // The remainder, 0 to 30, picks one of 31 characters, among which G, I, O, Q and Z are missing.
  const remainder = decimalRemainder(number.slice(0, 6) + number.slice(7, 10), 31)
  if ('0123456789ABCDEFHJKLMNPRSTUVWXY'[remainder] !== number[10]) return null
  if (individual < 2 || individual > 899) return null
  const dob = dayFirstDate(number, 0, finnishCentury(number.charAt(6)))
  return bornOn(dob, { sex: oddIsMale(individual) })
})

/**
 * The number of weights is also the position of the check digit: nine weights test digit 9, and
 * ten test digit 10 with digit 9 included in the sum. A complement of 10 equals no digit, so such
 * numbers fail.
 */
const norwegianCheckHolds = (number: string, weights: number[]) =>
  complement(weightedDigitSum(number, weights), 11) === digitAt(number, weights.length)

/**
 * The order of the tests matters, as the ranges overlap. Individual number 600 gives 1860 with
 * year 60 but 2010 with year 10; 950 with 45 gives 1945, and 800 with 60 fits nothing and gives
 * null.
 */
function norwegianBirthYear(individual: number, year: number): number | null {
  if (individual < 500) return 1900 + year
  if (individual < 750 && year >= 54) return 1800 + year
  if (year < 40) return 2000 + year
  return individual >= 900 ? 1900 + year : null
}

/** Temporary numbers add 40 to the day, those of the health service to the month. */
const lessForty = (field: number) => (field > 40 ? field - 40 : field)

export const norway = reading(/^\d{11}$/, number => {
  if (!norwegianCheckHolds(number, [3, 7, 6, 1, 8, 9, 4, 5, 2])) return null
  if (!norwegianCheckHolds(number, [5, 4, 3, 2, 7, 6, 5, 4, 3, 2])) return null
  const day = numberAt(number, 0)
  // This must come before the date is worked out, because a day of 80 or more is no day even after
  // lessForty.
  if (day >= 80) return { extra: { holderClass: 'FH number' } }
  const year = norwegianBirthYear(numberAt(number, 6, 3), numberAt(number, 4))
  const dob = year ? calendarDate(year, lessForty(numberAt(number, 2)), lessForty(day)) : null
  if (!notAfterPoeToday(dob)) return null
  const sex = oddIsMale(digitAt(number, 8))
  return { dob, sex, ...holderClassIf(day > 40, 'D-number (temporary resident)') }
})

export const sweden = reading(/^(?:\d\d)?\d{6}[-+]\d{4}$/, number => {
  // The last ten digits are what the Luhn check covers, so a century written in front must not
  // take part in it.
  const digits = number.replace(/[-+]/, '').slice(-10)
  if (!luhnValid(digits)) return null
  // The sign turns into a plus in the year in which its holder becomes a hundred.
  const year =
    number.length === 13
      ? numberAt(number, 0, 4)
      : expandBirthYear(numberAt(digits, 0)) - (number.includes('+') ? 100 : 0)
  // A coordination number adds 60 to the day: 75 stands for the 15th.
  const day = numberAt(digits, 4)
  return bornOn(calendarDate(year, numberAt(digits, 2), day > 60 ? day - 60 : day), {
    sex: oddIsMale(digitAt(digits, 8)),
    ...holderClassIf(day > 60, 'coordination number'),
  })
})

export const iceland = reading(/^[0-7]\d{8}[09]$/, number => {
  // The ninth weight takes in the check digit. The tenth digit has no weight, as it only tells the
  // century.
  if (weightedDigitSum(number, [3, 2, 7, 6, 5, 4, 3, 2, 1]) % 11) return null
  const year = (number.endsWith('9') ? 1900 : 2000) + numberAt(number, 4)
  const day = numberAt(number, 0)
  // Organisations add 40 to the day, so 45 is the 5th. Their date has to exist, too, but is not
  // returned as a birth date.
  const date = calendarDate(year, numberAt(number, 2), day % 40)
  return date && day >= 40 ? { extra: { holderClass: 'organisation' } } : bornOn(date)
})

export const latvia = reading(/^[0-3]\d{10}$/, number => {
  const sum = 1 + weightedDigitSum(number, [10, 5, 8, 4, 2, 1, 6, 3, 7, 9])
  // The check digit is tested before the prefix, so codes beginning with 32 must pass it as well.
  if ((sum % 11) % 10 !== digitAt(number, 10)) return null
  // Newer codes begin with 32 and hold no birth date.
  if (number.startsWith('32')) return {}
  // The seventh digit counts centuries from 1800: 1 gives 1900 and 2 gives 2000.
  return bornOn(dayFirstDate(number, 0, 1800 + 100 * digitAt(number, 6)))
})

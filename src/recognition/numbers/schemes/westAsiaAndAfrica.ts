/*
 * Checks numbers from Türkiye, the Middle East, Kazakhstan, Egypt and Mauritius. Some schemes only
 * confirm a number by its check digits, while others go on to read a birth date, sex or kind of
 * holder. Kuwait and Egypt share one way of reading the date and rest on format and date, with no
 * check digit tested.
 */
import {
  base36Values,
  complement,
  digitAt,
  luhnValid,
  numberAt,
  weightedDigitSum,
  weightedSum,
  weightsDown,
} from '../checkDigits'
import { bornOn, dayFirstDate, oddIsMale, reading, validating, yearFirstDate } from '../readings'

export const turkiye = validating(/^[1-9]\d{10}$/, number => {
  const tenth = complement(weightedDigitSum(number, [3, 1, 3, 1, 3, 1, 3, 1, 3]), 10)
  const eleventh = weightedDigitSum(number, [1, 1, 1, 1, 1, 1, 1, 1, 1, 1]) % 10
  // Both check digits are compared at once, so 4 and 7 must read 47. The eleventh is summed over
  // the number's own tenth digit.
  return numberAt(number, 9) === tenth * 10 + eleventh
})

/**
 * Zeros alone would pass the Luhn sum, so the pattern bars them.
 */
export const israel = validating(/^(?!0+$)\d{8,9}$/, luhnValid)

/**
 * The four digits after 784 are passed on as a hint, not as a birth date.
 */
export const emirates = reading(/^784\d{12}$/, number =>
  luhnValid(number) ? { extra: { birthYearHint: number.slice(3, 7) } } : null,
)

export const saudiArabia = reading(/^[12]\d{9}$/, number => {
  const holderClass = number.startsWith('1') ? 'citizen' : 'resident (Iqama)'
  return luhnValid(number) ? { extra: { holderClass } } : null
})

/**
 * The pattern refuses one digit repeated ten times. A remainder of 0 or 1 is itself the check
 * digit; otherwise 4, for example, asks for 7.
 */
export const iran = validating(/^(?!(\d)\1+$)\d{10}$/, number => {
  const remainder = weightedDigitSum(number, weightsDown(10, 2)) % 11
  return (remainder < 2 ? remainder : 11 - remainder) === digitAt(number, 9)
})

function kazakhCentury(marker: number): number {
  if (marker <= 2) return 1800
  return marker <= 4 ? 1900 : 2000
}

export const kazakhstan = reading(/^\d{12}$/, number => {
  const first = weightedDigitSum(number, [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]) % 11
  const second = weightedDigitSum(number, [3, 4, 5, 6, 7, 8, 9, 10, 11, 1, 2]) % 11
  // The second weights count only when the first leave 10. If both do, no digit can match and the
  // number is refused.
  if ((first < 10 ? first : second) !== digitAt(number, 11)) return null
  const marker = digitAt(number, 6)
  return bornOn(yearFirstDate(number, 0, kazakhCentury(marker)), { sex: oddIsMale(marker) })
})

/** A first digit of 2 stands for the 1900s, one of 3 for the 2000s. */
const dateAfterCenturyDigit = (number: string) =>
  yearFirstDate(number, 1, 1700 + 100 * digitAt(number, 0))

export const kuwait = reading(/^[23]\d{11}$/, number => bornOn(dateAfterCenturyDigit(number)))

/**
 * Allows 01 to 04, 11 to 19, 21 to 29, 31 to 35 and 88.
 */
const EGYPTIAN_GOVERNORATE = /^(?:0[1-4]|[12][1-9]|3[1-5]|88)$/

export const egypt = reading(/^[23]\d{13}$/, number =>
  EGYPTIAN_GOVERNORATE.test(number.slice(7, 9))
    ? bornOn(dateAfterCenturyDigit(number), { sex: oddIsMale(digitAt(number, 12)) })
    : null,
)

export const mauritius = reading(/^[A-Z]\d{12}[0-9A-Z]$/, number => {
  const values = base36Values(number)
  // Letters count by their base 36 value, A as 10. Thirteen weights leave out the last character,
  // which must itself have the value of the result, so 16 is written as G.
  const check = complement(weightedSum(values, weightsDown(14, 2)), 17)
  return check === values[13] ? { dob: dayFirstDate(number, 1) } : null
})

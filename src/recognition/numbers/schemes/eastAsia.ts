/*
 * Parses for East and Southeast Asian identification numbers, given compacted and upper-cased.
 * Each tests the form first, then whatever check characters or ranges it knows, and only then
 * derives birth date, sex or holder class. A number whose birth date is read in full is refused
 * when that date is invalid.
 */
import { calendarDate } from '../../calendarDate'
import { poeYear } from '../../poeClock'
import {
  base36Values,
  complement,
  digitAt,
  numberAt,
  weightedDigitSum,
  weightedSum,
  weightsDown,
} from '../checkDigits'
import {
  bornOn,
  expandBirthYear,
  holderClassIf,
  oddIsFemale,
  oddIsMale,
  reading,
  validating,
  yearFirstDate,
} from '../readings'

/** ISO/IEC 7064 MOD 11-2: the powers of two, modulo 11. */
const CHINESE_WEIGHTS = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]

export const china = reading(/^\d{17}[\dX]$/, number => {
  // For 11010519491231002X the sum is 167 and the remainder 2, which selects the X.
  if ('10X98765432'[weightedDigitSum(number, CHINESE_WEIGHTS) % 11] !== number[17]) return null
  return bornOn(yearFirstDate(number, 8, 100 * numberAt(number, 6)), {
    sex: oddIsMale(digitAt(number, 16)),
    extra: { regionCode: number.slice(0, 6) },
  })
})

/** The last digit is 11 less the remainder of the weighted others, without its tens. */
const endsInMod11Check = (number: string, weights: number[]) =>
  (11 - (weightedDigitSum(number, weights) % 11)) % 10 === digitAt(number, weights.length)

/** By the seventh digit. */
const KOREAN_CENTURIES = [1800, 1900, 1900, 2000, 2000, 1900, 1900, 2000, 2000, 1800]

export const korea = reading(/^\d{13}$/, number => {
  if (!endsInMod11Check(number, [2, 3, 4, 5, 6, 7, 8, 9, 2, 3, 4, 5])) return null
  if (numberAt(number, 7) > 96) return null
  const marker = digitAt(number, 6)
  // The marker gives both century and sex: 9 means the 1800s and, being odd, male, so 971013-9 is
  // a man born in 1897.
  return bornOn(yearFirstDate(number, 0, KOREAN_CENTURIES[marker]), {
    sex: oddIsMale(marker),
    ...holderClassIf(marker >= 5 && marker <= 8, 'foreign resident'),
  })
})

export const japan = validating(/^\d{12}$/, number => {
  const sum = weightedDigitSum(number, [6, 5, 4, 3, 2, 7, 6, 5, 4, 3, 2])
  return complement(sum, 11) % 10 === digitAt(number, 11)
})

export const hongKong = validating(/^[A-Z]{1,2}\d{6}[0-9A]$/, number => {
  // The blank before a single letter is worth 36.
  const values = [36, ...base36Values(number)].slice(-9)
  // A two-letter prefix makes ten values, and the slice then drops the blank. For A123456(3) the
  // sum is 484, which is 44 times 11.
  return weightedSum(values, weightsDown(9, 1)) % 11 === 0
})

/** In the order of their values, which begin with 10. */
const TAIWANESE_LETTERS = 'ABCDEFGHJKLMNPQRSTUVXYWZIO'

export const taiwan = reading(/^[A-Z][1289]\d{8}$/, number => {
  // The letter becomes two digits, so eleven digits meet eleven weights: A123456789 turns into
  // 10123456789, with a sum of 130.
  const digits = `${10 + TAIWANESE_LETTERS.indexOf(number.charAt(0))}${number.slice(1)}`
  if (weightedDigitSum(digits, [1, ...weightsDown(9, 1), 1]) % 10) return null
  const marker = digitAt(number, 1)
  return {
    sex: marker === 1 || marker === 8 ? 'M' : 'F',
    ...holderClassIf(marker >= 8, 'resident certificate'),
  }
})

export const singapore = reading(/^[STFG]\d{7}[A-Z]$/, number => {
  const isForeigner = /^[FG]/.test(number)
  const sinceTwoThousand = /^[TG]/.test(number) ? 4 : 0
  // S1234567 gives 106 and the remainder 7, hence D. The prefixes T and G shift the sum by 4.
  const sum = weightedDigitSum(number.slice(1), [2, 7, 6, 5, 4, 3, 2]) + sinceTwoThousand
  if ((isForeigner ? 'XWUTRQPNMLK' : 'JZIHGFEDCBA')[sum % 11] !== number[8]) return null
  return { extra: { holderClass: isForeigner ? 'foreigner (FIN)' : 'citizen / PR' } }
})

export const malaysia = reading(/^\d{12}$/, number =>
  bornOn(yearFirstDate(number, 0), { sex: oddIsMale(digitAt(number, 11)) }),
)

export const indonesia = reading(/^\d{16}$/, number => {
  const day = numberAt(number, 6)
  const year = expandBirthYear(numberAt(number, 10))
  // Women have 40 added to the day, so 57 is read as the 17th and as female.
  return bornOn(calendarDate(year, numberAt(number, 8), day % 40), {
    sex: day > 40 ? 'F' : 'M',
    extra: { regionCode: number.slice(0, 6) },
  })
})

export const thailand = validating(/^[1-8]\d{12}$/, number =>
  endsInMod11Check(number, weightsDown(13, 2)),
)

export const vietnam = reading(/^0\d{11}$/, number => {
  const province = numberAt(number, 0, 3)
  const marker = digitAt(number, 3)
  // Each pair of markers covers a century, even for men and odd for women: 3 followed by 01 gives
  // a woman born in 2001.
  const year = 1900 + 100 * Math.floor(marker / 2) + numberAt(number, 4)
  if (province < 1 || province > 96 || year > poeYear()) return null
  return { sex: oddIsFemale(marker), extra: { birthYearHint: String(year) } }
})

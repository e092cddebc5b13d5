/*
 * Checks national numbers against a pattern and, but for one scheme that gets by with its format
 * and date, against a check digit, then reads what the digits tell of the holder. A callback
 * returns null as soon as a check fails, so dates are worked out after the checksum. The century
 * is hidden in the month, in a leading marker, in a three-digit year or in the length of the
 * number, and each scheme settles it before building the date that goes to bornOn.
 */
import { calendarDate } from '../../calendarDate'
import {
  complement,
  decimalRemainder,
  digitAt,
  mod11_10Valid,
  numberAt,
  weightedDigitSum,
} from '../checkDigits'
import {
  bornOn,
  holderClassIf,
  oddIsFemale,
  oddIsMale,
  reading,
  validating,
  yearFirstDate,
} from '../readings'

/** The date YYMMDD of a number that adds 20 to the month for each step along its centuries. */
function dateWithCenturyInMonth(number: string, centuries: number[]): string | null {
  const month = numberAt(number, 2)
  // The order of the list carries the meaning. With Bulgaria's three centuries, month 45 gives
  // index 2, so 2000, and 45 % 20 leaves May. Month 60 or more runs past that list and yields
  // null.
  const century = centuries[Math.floor(month / 20)]
  if (!century) return null
  return calendarDate(century + numberAt(number, 0), month % 20, numberAt(number, 4))
}

export const bulgaria = reading(/^\d{10}$/, number => {
  // Nine weights leave the tenth digit out of the sum, as it is the check digit. A remainder of 10
  // fits no single digit and counts as 0.
  const sum = weightedDigitSum(number, [2, 4, 8, 5, 10, 9, 7, 3, 6])
  if ((sum % 11) % 10 !== digitAt(number, 9)) return null
  const dob = dateWithCenturyInMonth(number, [1900, 1800, 2000])
  return bornOn(dob, { sex: oddIsFemale(digitAt(number, 8)) })
})

export const poland = reading(/^\d{11}$/, number => {
  // The eleventh weight takes in the check digit itself, so a valid number sums to a multiple of
  // 10 and needs no comparison.
  if (weightedDigitSum(number, [1, 3, 7, 9, 1, 3, 7, 9, 1, 3, 1]) % 10) return null
  // The 1800s come last because they add 80 to the month: 81 gives index 4 and January.
  const dob = dateWithCenturyInMonth(number, [1900, 2000, 2100, 2200, 1800])
  return bornOn(dob, { sex: oddIsMale(digitAt(number, 9)) })
})

/** The check digit came with the births of 1954. */
function czechBirthYear(number: string): number | null {
  const year = 1900 + numberAt(number, 0)
  if (number.length === 9) {
    // Of the nine-digit numbers, 85 is read as 1885 and 30 as 1930, while 54 to 79 fit neither
    // century and give null.
    if (year >= 1980) return year - 100
    return year < 1954 ? year : null
  }
  if (decimalRemainder(number.slice(0, 9), 11) % 10 !== digitAt(number, 9)) return null
  // Ten digits rule out births before 1954, so 53 means 2053 and 54 means 1954.
  return year < 1954 ? year + 100 : year
}

export const czechiaAndSlovakia = reading(/^\d{9,10}$/, number => {
  const year = czechBirthYear(number)
  const month = numberAt(number, 2)
  // Women have 50 added to the month, and either sex may have a further 20. Month 72 becomes 22,
  // then 2, and month 32 becomes 12. The 50 has to go first, since 62 % 20 would give 2 instead of
  // 12.
  const dob = year ? calendarDate(year, (month % 50) % 20, numberAt(number, 4)) : null
  return bornOn(dob, { sex: month > 50 ? 'F' : 'M' })
})

export const croatia = validating(/^\d{11}$/, mod11_10Valid)

const ROMANIAN_COUNTY = /^(?:0[1-9]|[1-3]\d|4[0-8]|5[12]|70|8[0-3])$/
/** By the first digit; the numbers of foreigners, 7 to 9, tell no century. */
const ROMANIAN_CENTURIES = [1900, 1900, 1800, 1800, 2000, 2000]

export const romania = reading(/^[1-9]\d{12}$/, number => {
  const remainder = weightedDigitSum(number, [2, 7, 9, 1, 4, 6, 3, 5, 8, 2, 7, 9]) % 11
  if ((remainder === 10 ? 1 : remainder) !== digitAt(number, 12)) return null
  if (!ROMANIAN_COUNTY.test(number.slice(7, 9))) return null
  const marker = digitAt(number, 0)
  // The marker counts from 1 and the list from 0, so 5 finds 2000. Markers 7 to 9 run past the end
  // and pass undefined as the century.
  return bornOn(yearFirstDate(number, 1, ROMANIAN_CENTURIES[marker - 1]), {
    sex: marker === 9 ? null : oddIsMale(marker),
    ...holderClassIf(marker >= 7, 'foreign resident'),
  })
})

const YUGOSLAV_REGIONS = [
  { a3: 'BIH', first: 10, last: 19 },
  { a3: 'MNE', first: 20, last: 29 },
  { a3: 'HRV', first: 30, last: 39 },
  { a3: 'MKD', first: 41, last: 49 },
  { a3: 'SVN', first: 50, last: 59 },
  { a3: 'SRB', first: 70, last: 89 },
  { a3: 'RKS', first: 91, last: 96 },
]

export const formerYugoslavia = reading(/^\d{13}$/, number => {
  const sum = weightedDigitSum(number, [7, 6, 5, 4, 3, 2, 7, 6, 5, 4, 3, 2])
  if (complement(sum, 11) % 10 !== digitAt(number, 12)) return null
  const threeDigitYear = numberAt(number, 4, 3)
  // The year comes without its thousands: 985 is 1985 and 005 is 2005, with 800 as the divide.
  const year = threeDigitYear + (threeDigitYear < 800 ? 2000 : 1000)
  // A code between the ranges, such as 40 or 60, leaves a3 undefined but does not turn the number
  // down; regionCode still keeps the digits.
  const region = numberAt(number, 7)
  return bornOn(calendarDate(year, numberAt(number, 2), numberAt(number, 0)), {
    sex: numberAt(number, 9, 3) < 500 ? 'M' : 'F',
    a3: YUGOSLAV_REGIONS.find(({ first, last }) => region >= first && region <= last)?.a3,
    extra: { regionCode: number.slice(7, 9) },
  })
})

/**
 * The first two digits are the century in hundreds, so 19 gives 1900, and the two-digit year
 * follows from position 2.
 */
export const ukraine = reading(/^\d{13}$/, number =>
  bornOn(yearFirstDate(number, 2, 100 * numberAt(number, 0))),
)

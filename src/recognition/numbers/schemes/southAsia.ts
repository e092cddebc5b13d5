/*
 * Checks identity, voter and tax numbers of South Asia and reads sex, province, kind of holder or
 * birth date where the digits tell them. The Indian identity and voter numbers are only confirmed
 * or refused. Sri Lanka's old form is rewritten as the new one and goes through the same reader.
 */
import { calendarDate } from '../../calendarDate'
import { digitAt, luhnValid, numberAt, verhoeffValid } from '../checkDigits'
import { oddIsMale, reading, validating } from '../readings'

/**
 * A number that reads the same backwards is refused even when its check digit holds.
 */
export const indiaAadhaar = validating(
  /^[2-9]\d{11}$/,
  number => verhoeffValid(number) && number !== [...number].reverse().join(''),
)

export const indiaVoter = validating(/^[A-Z]{3}\d{7}$/, number => luhnValid(number.slice(3)))

export const indiaTax = reading(/^[A-Z]{5}(?!0000)\d{4}[A-Z]$/, number => ({
  extra: { panHolderType: number[3] === 'P' ? 'individual' : number[3] },
}))

const PAKISTANI_PROVINCES = [
  'Khyber Pakhtunkhwa',
  'FATA',
  'Punjab',
  'Sindh',
  'Balochistan',
  'Islamabad',
  'Gilgit-Baltistan',
]

/**
 * The pattern keeps the first digit within 1 to 7, so the lookup finds a province for each: 3
 * gives Punjab.
 */
export const pakistan = reading(/^[1-7]\d{11}[1-9]$/, number => ({
  sex: oddIsMale(digitAt(number, 12)),
  extra: { province: PAKISTANI_PROVINCES[digitAt(number, 0) - 1] },
}))

/** Sri Lanka counts the days of every year as those of a leap year. */
const LEAP_YEAR = 2000

export const sriLanka = reading(/^(?:19|20)\d{10}$/, number => {
  // Women have 500 added to the day of the year: 545 is day 45, 14 February.
  const field = numberAt(number, 4, 3)
  const dayOfYear = field > 500 ? field - 500 : field
  if (dayOfYear < 1 || dayOfYear > 366) return null
  // Date.UTC carries days beyond January into later months, so day 60 is 29 February and day 61 is
  // 1 March, whatever the year of birth.
  const day = new Date(Date.UTC(LEAP_YEAR, 0, dayOfYear))
  return {
    dob: calendarDate(numberAt(number, 0, 4), day.getUTCMonth() + 1, day.getUTCDate()),
    sex: field > 500 ? 'F' : 'M',
  }
})

/** Read as the twelve digits into which such a number is converted. */
export const sriLankaOld = reading(/^\d{9}[VX]$/, number =>
  sriLanka(`19${number.slice(0, 5)}0${number.slice(5, 9)}`),
)

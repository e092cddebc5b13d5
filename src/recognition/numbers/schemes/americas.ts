/*
 * Parses for Latin American identification numbers, which expect text already compacted and
 * upper-cased. A pattern guards each parse, so the positions read afterwards are known to exist.
 * Null refuses a number, and an empty reading accepts one that tells nothing. Mexican and Cuban
 * numbers are also refused when their birth date is none of the calendar.
 */
import {
  complement,
  digitAt,
  luhnValid,
  sumOf,
  weightedDigitSum,
  weightedSum,
  weightsDown,
} from '../checkDigits'
import { bornOn, holderClassIf, oddIsFemale, reading, validating, yearFirstDate } from '../readings'

/**
 * The lookahead refuses eleven equal digits, which can satisfy both sums: nine ones weigh 54, and
 * 54 lacks 1 to the next multiple of 11.
 */
export const brazil = validating(/^(?!(\d)\1+$)\d{11}$/, number =>
  [9, 10].every(place => {
    const sum = weightedDigitSum(number, weightsDown(place + 1, 2))
    return complement(sum, 11) % 10 === digitAt(number, place)
  }),
)

export const chile = validating(/^\d{7,8}[\dK]$/, number => {
  const fromTheRight = [...number.slice(0, -1)].reverse()
  const sum = sumOf(fromTheRight.map((digit, index) => Number(digit) * (9 - (index % 6))))
  return '0123456789K'[sum % 11] === number.at(-1)
})

/** The ampersand stands where the official alphabet has Ñ. */
const MEXICAN_ALPHABET = '0123456789ABCDEFGHIJKLMN&OPQRSTUVWXYZ'
const MEXICAN_STATES = new Set(
  'AS BC BS CC CH CL CM CS DF DG GR GT HG JC MC MN MS NE NL NT OC PL QR QT SL SP SR TC TL TS VZ YN ZS'.split(
    ' ',
  ),
)

export const mexico = reading(/^[A-Z]{4}\d{6}[HM][A-Z]{5}[0-9A-Z]\d$/, number => {
  const values = [...number].map(character => MEXICAN_ALPHABET.indexOf(character))
  const state = number.slice(11, 13)
  if (weightedSum(values, weightsDown(18, 1)) % 10 || !MEXICAN_STATES.has(state)) return null
  return bornOn(yearFirstDate(number, 4, /\d/.test(number.charAt(16)) ? 1900 : 2000), {
    sex: number[10] === 'H' ? 'M' : 'F',
    ...holderClassIf(state === 'NE', 'born abroad'),
  })
})

export const ecuador = validating(/^(?:0[1-9]|1\d|2[0-4]|30|50)[0-6]\d{7}$/, luhnValid)

export const peru = validating(/^\d{8}[\dA-K]?$/, number => {
  // For 10117410 the sum is 70 and the remainder 4, so the check is 2 or G. The empty entry admits
  // a number printed without its check.
  const remainder = weightedDigitSum(number, [3, 2, 7, 6, 5, 4, 3, 2]) % 11
  const checks = ['', '65432110987'[remainder], 'KJIHGFEDCBA'[remainder]]
  return checks.includes(number.slice(8))
})

function cubanCentury(marker: number): number {
  if (marker === 9) return 1800
  return marker <= 5 ? 1900 : 2000
}

export const cuba = reading(/^\d{11}$/, number =>
  bornOn(yearFirstDate(number, 0, cubanCentury(digitAt(number, 6))), {
    sex: oddIsFemale(digitAt(number, 9)),
  }),
)

export const venezuela = reading(/^[VE]\d{6,8}$/, number => ({
  extra: { holderClass: number.startsWith('V') ? 'citizen' : 'foreigner' },
}))

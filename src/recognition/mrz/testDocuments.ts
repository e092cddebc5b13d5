/*
 * Builds the lines of machine-readable zones from a holder's data, for tests that need well-formed
 * ones. Both builders append a check digit to the number, the birth date and the expiry date, then
 * compute the composite digit over those checked pieces, so a changed field carries through to the
 * digits.
 */
import { mrzCheckDigit } from './characters'

export interface TestHolder {
  issuer?: string
  nationality?: string
  surname?: string
  givenNames?: string
  number?: string
  birth?: string
  sex?: 'M' | 'F' | 'X' | '<'
  expiry?: string
  personalNumber?: string
}

const withCheck = (text: string) => text + mrzCheckDigit(text)
const state = (code: string) => code.padEnd(3, '<')

/** The two lines of an invented passport, with check digits that hold: for tests only. */
export function passportLines({
  issuer = 'KEN',
  nationality = issuer,
  surname = 'WANJIRU',
  givenNames = 'GRACE<NJERI',
  number = 'AK0512345',
  birth = '900214',
  sex = 'F',
  expiry = '310630',
  personalNumber = '',
}: TestHolder = {}): [string, string] {
  const checkedNumber = withCheck(number.padEnd(9, '<'))
  const dates = [withCheck(birth), withCheck(expiry)]
  const optional = withCheck(personalNumber.padEnd(14, '<'))
  // Sex and nationality stay out of the composite, so the dates are joined with nothing here, but
  // with the sex between them in the line itself.
  const composite = mrzCheckDigit(checkedNumber + dates.join('') + optional)
  return [
    `P<${state(issuer)}${surname}<<${givenNames}`.padEnd(44, '<').slice(0, 44),
    checkedNumber + state(nationality) + dates.join(sex) + optional + composite,
  ]
}

/** The three lines of an invented identity card. */
export function cardLines(holder: Required<TestHolder>): [string, string, string] {
  const { issuer, nationality, surname, givenNames, number, birth, sex, expiry } = holder
  // A nine-character number fills ten places with its digit, which leaves fifteen for the personal
  // number.
  const checked = (withCheck(number.padEnd(9, '<')) + holder.personalNumber).padEnd(25, '<')
  const dates = [withCheck(birth), withCheck(expiry)]
  return [
    `I<${state(issuer)}${checked}`,
    (dates.join(sex) + state(nationality)).padEnd(29, '<') +
      mrzCheckDigit(checked + dates.join('')),
    `${surname}<<${givenNames}`.padEnd(30, '<').slice(0, 30),
  ]
}

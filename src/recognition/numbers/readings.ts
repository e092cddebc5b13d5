import { calendarDate } from '../calendarDate'
import { poeToday } from '../poeClock'
import { expandPrintedYear } from '../printed/printedDate'
import { numberAt } from './checkDigits'
import type { IdNumberParse, IdNumberReading } from './idNumberScheme'

/** For numbers that hold no century: the latest such year that is not yet to come. */
export const expandBirthYear = (twoDigits: number) => expandPrintedYear(twoDigits, 'dob')

export const notAfterPoeToday = (date: string | null) => date !== null && date <= poeToday()

function dateOf(twoDigitYear: number, month: number, day: number, century?: number) {
  const year = century === undefined ? expandBirthYear(twoDigitYear) : century + twoDigitYear
  return calendarDate(year, month, day)
}

/** The date written YYMMDD from `start`; without a century, its year is expanded as a birth's. */
export const yearFirstDate = (number: string, start: number, century?: number) =>
  dateOf(numberAt(number, start), numberAt(number, start + 2), numberAt(number, start + 4), century)

/** As `yearFirstDate`, for DDMMYY. */
export const dayFirstDate = (number: string, start: number, century?: number) =>
  dateOf(numberAt(number, start + 4), numberAt(number, start + 2), numberAt(number, start), century)

export const oddIsMale = (value: number) => (value % 2 ? 'M' : 'F')
export const oddIsFemale = (value: number) => (value % 2 ? 'F' : 'M')

/** The reading of a number that stands or falls with its birth date. */
export const bornOn = (dob: string | null, rest?: IdNumberReading): IdNumberReading | null =>
  dob ? { dob, ...rest } : null

export const holderClassIf = (holds: boolean, holderClass: string): IdNumberReading =>
  holds ? { extra: { holderClass } } : {}

/** The parse of a number that has a form and perhaps a check, and tells nothing of its holder. */
export const validating =
  (form: RegExp, check: (number: string) => boolean = () => true): IdNumberParse =>
  number =>
    form.test(number) && check(number) ? {} : null

/** The parse of a number that is read once it has its form. */
export const reading =
  (form: RegExp, read: IdNumberParse): IdNumberParse =>
  number =>
    form.test(number) ? read(number) : null

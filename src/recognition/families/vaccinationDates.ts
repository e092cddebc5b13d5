import { isoDateFromParts } from '../calendarDate'
import { poeTodayPlus } from '../poeClock'
import { parsePrintedDate } from '../printed/printedDate'
import { type PageLine, phrases } from './foldedPage'

const TABLE_HEAD = phrases(/VACCINE OR PROPHYLAXIS|VACCIN OU AGENT|DATE $|^ DATE\b/)
const DATE_RUN = new RegExp(
  phrases(
    /\b\d{1,2} [./-] (?:\d{1,2}|[IVX]{1,4}|[A-Za-z]{3,9}) [./-] \d{2,4}\b/,
    /\b\d{1,2}\s+[A-Za-z]{3,9}\.?\s+\d{2,4}\b/,
    /\b\d{4}-\d{2}-\d{2}\b/,
  ),
  'g',
)
const ROMAN_MONTHS = 'I II III IV V VI VII VIII IX X XI XII'.split(' ')
const EARLIEST_DATE = '1950-01-01'

const romanMonthToDigits = (run: string) =>
  run.replace(/(?<=\/)[IVX]+(?=\/)/i, numeral => {
    const month = ROMAN_MONTHS.indexOf(numeral.toUpperCase()) + 1
    return month ? String(month).padStart(2, '0') : numeral
  })

/** Null unless the run is a whole date, and one that the calendar has. */
function dateOfRun(run: string): string | null {
  const date = parsePrintedDate(romanMonthToDigits(run.replace(/\s*[./-]\s*/g, '/')))
  return date && isoDateFromParts(date.year, date.month, date.day)
}

/** The days in the certificate's table on which its holder may have been vaccinated. */
export function vaccinationDates(
  lines: PageLine[],
  dateOfBirth?: string,
): { date: string; raw: string }[] {
  const head = lines.findIndex(({ folded }) => TABLE_HEAD.test(folded))
  // Where the dose was given, it may be tomorrow already.
  const latest = poeTodayPlus(1)
  return lines.slice(Math.max(head, 0)).flatMap(({ printed }) =>
    [...printed.matchAll(DATE_RUN)].flatMap(([run]) => {
      const date = dateOfRun(run)
      const isPlausible = date && date !== dateOfBirth && date >= EARLIEST_DATE && date <= latest
      return isPlausible ? [{ date, raw: printed }] : []
    }),
  )
}

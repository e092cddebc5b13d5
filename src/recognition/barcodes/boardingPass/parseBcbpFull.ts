/*
 * Reads the text of an IATA boarding pass barcode into one record with its legs. The start and the
 * least length are checked first; then the first leg's sized section gives the items that are said
 * once, among them the issue date, which has to be known before a leg's day of the year can become
 * a date. What is left of the text passes from leg to leg, and after the last one it may be
 * security data. A fault in one leg makes the whole result null.
 */
import {
  BCBP_HEADER_LENGTH,
  BCBP_LEG_LENGTH,
  bcbpDayOfYear,
  bcbpLegItems,
  bcbpSlice,
  isAirportCode,
} from './bcbpText'
import {
  type RepeatedItems,
  readRepeatedItems,
  takeSizedField,
  takeUniqueItems,
  type UniqueItems,
} from './conditionalItems'
import { dayOfYearToDate, monthDayKey } from './passDates'

export interface BoardingPassLeg extends RepeatedItems {
  pnr: string
  from: string
  to: string
  carrier: string
  /** With its leading zeros. */
  flightNumber: string
  dayOfYear: number
  date: string | null
  compartment: string
  seat: string
  sequence: string
  passengerStatus: string
}

export interface BoardingPassRecord extends UniqueItems {
  format: string
  legs: [BoardingPassLeg, ...BoardingPassLeg[]]
  /** SURNAME/GIVEN NAMES, with any title. */
  passengerName: string
  surname: string
  givenNames: string
  electronicTicket: boolean
  securityData: string | null
  raw: string
}

const looksLikeBcbp = (text: string) =>
  /^M[1-4][A-Z /'.-]{20}/.test(text) && text.length >= BCBP_HEADER_LENGTH + BCBP_LEG_LENGTH

/** A leg's mandatory items end in the size of its conditional section. */
const takeSection = (leg: string) => takeSizedField(leg.slice(BCBP_LEG_LENGTH - 2))

/**
 * With an issue date, a day well before it moves to the next year: day 5 on a pass issued on
 * 2025-12-20 is 2026-01-05. Without one, the clock's year is taken as it is, so the same day
 * scanned in December 2025 is 2025-01-05.
 */
function flightDate(day: number, issueDate: string | null, now: Date): string | null {
  return issueDate
    ? dayOfYearToDate(day, Number(issueDate.slice(0, 4)), monthDayKey(issueDate))
    : dayOfYearToDate(day, now.getFullYear())
}

/** The leg that `text` begins with, and what stands in its section after any unique items. */
function readLeg(
  text: string,
  section: string,
  issueDate: string | null,
  now: Date,
): BoardingPassLeg | null {
  const { from, to, compartment, passengerStatus, ...items } = bcbpLegItems(text, 0)
  const dayOfYear = bcbpDayOfYear(items.day)
  const repeated = readRepeatedItems(section)
  // A date of null is no fault: day 366 passes here even when the flight's year lacks it.
  if (!dayOfYear || !repeated || !isAirportCode(from) || !isAirportCode(to)) return null
  return {
    pnr: items.pnr.trim(),
    from,
    to,
    carrier: items.carrier.trim(),
    flightNumber: items.flightNumber.trim(),
    dayOfYear,
    date: flightDate(dayOfYear, issueDate, now),
    compartment,
    seat: items.seat.trim(),
    sequence: items.sequence.trim(),
    passengerStatus,
    ...repeated,
  }
}

/** All that an IATA bar-coded boarding pass says; null for any fault in its structure. */
export function parseBcbpFull(text: string, now = new Date()): BoardingPassRecord | null {
  if (!looksLikeBcbp(text)) return null
  const journey = text.slice(BCBP_HEADER_LENGTH)
  const firstSection = takeSection(journey)
  const opening = firstSection && takeUniqueItems(firstSection.field, now)
  const firstLeg = opening && readLeg(journey, opening.rest, opening.unique.issueDate, now)
  if (!firstLeg) return null

  const legs: BoardingPassRecord['legs'] = [firstLeg]
  let { rest } = firstSection
  // The second character is the number of legs, held to 1 to 4 by `looksLikeBcbp`. Each turn needs
  // the `rest` of the one before, because a leg's length depends on its section.
  while (legs.length < Number(text.charAt(1))) {
    const section = takeSection(rest)
    const leg = section && readLeg(rest, section.field, opening.unique.issueDate, now)
    if (!leg) return null
    legs.push(leg)
    rest = section.rest
  }

  const passengerName = bcbpSlice(text, 2, 20).trim()
  const [surname = '', givenNames = ''] = passengerName.split('/').map(name => name.trim())
  return {
    ...opening.unique,
    format: text.charAt(0),
    legs,
    passengerName,
    surname,
    givenNames,
    electronicTicket: text.charAt(BCBP_HEADER_LENGTH - 1) === 'E',
    securityData: rest.startsWith('^') ? rest : null,
    raw: text,
  }
}

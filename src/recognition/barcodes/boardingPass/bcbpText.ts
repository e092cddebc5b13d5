import { dateKeyOf } from '@/records/time/calendar'

/** Format code, number of legs, name and ticket indicator: what stands before the first leg. */
export const BCBP_HEADER_LENGTH = 23
/** One leg without its conditional section, whose length it ends with. */
export const BCBP_LEG_LENGTH = 37

const DAY_MS = 86_400_000
const FURTHEST_FLIGHT_MS = 180 * DAY_MS

export const bcbpSlice = (text: string, start: number, length: number) =>
  text.slice(start, start + length)

export const bcbpTrim = (value: string | null | undefined) => (value ?? '').trim()

/** The mandatory items of the leg that begins at `start`, with the blanks that fill them. */
export function bcbpLegItems(text: string, start: number) {
  const item = (offset: number, length: number) => bcbpSlice(text, start + offset, length)
  return {
    pnr: item(0, 7),
    from: item(7, 3),
    to: item(10, 3),
    carrier: item(13, 3),
    flightNumber: item(16, 5),
    day: item(21, 3),
    compartment: item(24, 1),
    seat: item(25, 4),
    sequence: item(29, 5),
    passengerStatus: item(34, 1),
    conditionalLength: item(35, 2),
  }
}

export const isAirportCode = (code: string) => /^[A-Z]{3}$/.test(code)

/** 1 to 366, or null. */
export function bcbpDayOfYear(item: string): number | null {
  const day = /^\s*\d+\s*$/.test(item) ? Number(item) : 0
  return day >= 1 && day <= 366 ? day : null
}

/** The hexadecimal number that a text begins with, or 0. */
export const bcbpHexLength = (text: string) =>
  Number.parseInt(/^\s*([0-9a-f]+)/i.exec(text)?.[1] ?? '0', 16)

/**
 * A title at the end of the given names. Airlines often leave out the blank before it; without one,
 * MS and DR stay, because names end in them: ADAMS, BADR.
 */
const TITLE = /(?:(?:^|\s+)(?:MRS|MR|MISS|MS|DR|PROF)|([A-Z]{3})(?:MRS|MR|MISS))\.?$/i

/** "SMITH/JOHN MR" as "JOHN SMITH". */
export function bcbpPassengerName(item: string): string {
  const name = item.trim()
  const [surname = '', givenNames] = name.split('/')
  if (givenNames === undefined) return name
  const untitled = givenNames.trim().replace(TITLE, '$1')
  return `${untitled} ${surname}`.trim()
}

/**
 * The date of a flight of which the pass tells only the day of the year: this year's, or last
 * year's when this year's is too far ahead for a pass to exist.
 */
export function bcbpFlightDate(dayText: string, now = new Date()): string | null {
  const day = bcbpDayOfYear(dayText)
  if (!day) return null
  const year = now.getUTCFullYear()
  const thisYear = new Date(Date.UTC(year, 0, day))
  const isTooFar = thisYear.getTime() - now.getTime() > FURTHEST_FLIGHT_MS
  return dateKeyOf(isTooFar ? new Date(Date.UTC(year - 1, 0, day)) : thisYear)
}

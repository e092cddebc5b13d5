import { utcDateIso } from './poeClock'

/** Format code, number of legs, name and ticket indicator: what stands before the first leg. */
export const BCBP_HEADER_LENGTH = 23
/** One leg without its conditional section, whose length it ends with. */
export const BCBP_LEG_LENGTH = 37

const DAY_MS = 86_400_000
const FURTHEST_FLIGHT_MS = 180 * DAY_MS

export const bcbpSlice = (text: string, start: number, length: number) =>
  text.slice(start, start + length)

export const bcbpTrim = (value: string | null | undefined) => (value ?? '').trim()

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
  const day = /^\s*\d+\s*$/.test(dayText) ? Number(dayText) : 0
  if (day < 1 || day > 366) return null
  const year = now.getUTCFullYear()
  const thisYear = new Date(Date.UTC(year, 0, day))
  const isTooFar = thisYear.getTime() - now.getTime() > FURTHEST_FLIGHT_MS
  return utcDateIso(isTooFar ? new Date(Date.UTC(year - 1, 0, day)) : thisYear)
}

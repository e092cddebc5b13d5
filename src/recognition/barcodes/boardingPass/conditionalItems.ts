import { bcbpSlice } from './bcbpText'
import { dayOfYearToDate, yearFromLastDigit } from './passDates'

/** @english */
const BCBP_PASSENGER_DESCRIPTIONS = new Map([
  ['0', 'adult'],
  ['1', 'male'],
  ['2', 'female'],
  ['3', 'child'],
  ['4', 'infant'],
  ['5', 'no passenger (cabin baggage)'],
  ['6', 'adult travelling with infant'],
  ['7', 'unaccompanied minor'],
])

/** @english */
const DOCUMENT_TYPES = new Map([
  ['B', 'boarding pass'],
  ['I', 'itinerary receipt'],
])

/** What a pass says once, in its first leg. */
export interface UniqueItems {
  version: string | null
  passengerDescription: string | null
  checkinSource: string | null
  issueDate: string | null
  documentType: string | null
  issuingAirline: string | null
}

/** What a pass may say in each leg. */
export interface RepeatedItems {
  ticketNumber: string | null
  ffAirline: string | null
  ffNumber: string | null
  fastTrack: string | null
}

const SIZE = /^[0-9A-F]{2}/i

/** Parts the field that begins with its size from what follows; null when it is not all there. */
export function takeSizedField(text: string): { field: string; rest: string } | null {
  if (!SIZE.test(text)) return null
  const end = 2 + Number.parseInt(text.slice(0, 2), 16)
  return end <= text.length ? { field: text.slice(2, end), rest: text.slice(end) } : null
}

const characterAt = (items: string, offset: number) => items.charAt(offset) || null
const trimmedAt = (items: string, offset: number, length: number) =>
  bcbpSlice(items, offset, length).trim() || null

function issueDateOf(item: string, now: Date): string | null {
  if (!/^\d{4}$/.test(item)) return null
  return dayOfYearToDate(Number(item.slice(1)), yearFromLastDigit(Number(item.charAt(0)), now))
}

/** Reads the start of the first leg's conditional section; null when it is malformed. */
export function takeUniqueItems(
  section: string,
  now: Date,
): { unique: UniqueItems; rest: string } | null {
  const hasItems = section.startsWith('>')
  const taken = hasItems ? takeSizedField(section.slice(2)) : { field: '', rest: section }
  if (!taken) return null
  const { field: items, rest } = taken
  const unique = {
    version: hasItems ? section.charAt(1) : null,
    passengerDescription: BCBP_PASSENGER_DESCRIPTIONS.get(items.charAt(0)) ?? characterAt(items, 0),
    checkinSource: characterAt(items, 1),
    issueDate: issueDateOf(bcbpSlice(items, 3, 4), now),
    documentType: DOCUMENT_TYPES.get(items.charAt(7)) ?? characterAt(items, 7),
    issuingAirline: trimmedAt(items, 8, 3),
  }
  return { unique, rest }
}

/** Null when they run past their section. What follows them is the airline's own. */
export function readRepeatedItems(section: string): RepeatedItems | null {
  const items = SIZE.test(section) ? takeSizedField(section)?.field : ''
  if (items === undefined) return null
  return {
    ticketNumber: trimmedAt(items, 3, 10),
    ffAirline: trimmedAt(items, 18, 3),
    ffNumber: trimmedAt(items, 21, 16),
    fastTrack: characterAt(items, 41),
  }
}

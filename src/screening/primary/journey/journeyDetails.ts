import type { ConveyanceType } from './conveyance'

/** The choice "Not known" in place of a country of origin. */
export const UNKNOWN_ORIGIN = 'UNKNOWN'

/** The journey and contact part of the capture form, as the officer fills it. */
export interface JourneyDetails {
  /** Alpha-2 code, `UNKNOWN_ORIGIN`, or empty while not answered. */
  origin: string
  /** Alpha-2 codes of the other countries of the last 21 days. */
  visited: string[]
  /** "Nowhere else" was chosen: it holds whatever `visited` still lists. */
  visitedNone: boolean
  conveyanceType: ConveyanceType | ''
  /** Flight, vehicle or boat. */
  conveyanceId: string
  email: string
  phone: string
  noContact: boolean
  /** In the home country. */
  address: string
}

export function emptyJourney(): JourneyDetails {
  return {
    origin: '',
    visited: [],
    visitedNone: false,
    conveyanceType: '',
    conveyanceId: '',
    email: '',
    phone: '',
    noContact: false,
    address: '',
  }
}

export const isLeaving = (direction: string | null | undefined) =>
  direction?.toUpperCase() === 'EXIT'

/** What is asked of a traveller by direction; before one is chosen, all but the address. */
export function journeyRules(direction: string | null | undefined) {
  const isAsked = !isLeaving(direction)
  return {
    visited: isAsked,
    conveyance: isAsked,
    contact: isAsked,
    address: direction?.toUpperCase() === 'ENTRY',
  }
}

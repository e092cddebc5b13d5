/*
 * Turns the text of a boarding pass barcode into the passenger's name and the legs of the journey,
 * and separately finds the country of an airport. The parser checks type, length, first letter,
 * leg count and name in that order, then reads the legs one after the other. Each leg has fixed
 * items at a given offset, and its conditional length tells where the next one starts, so none can
 * be skipped. A failed check ends the parse with a short reason and without partial data.
 */
import {
  BCBP_HEADER_LENGTH,
  BCBP_LEG_LENGTH,
  bcbpFlightDate,
  bcbpHexLength,
  bcbpLegItems,
  bcbpPassengerName,
  bcbpSlice,
  bcbpTrim,
  isAirportCode,
} from '../barcodes/boardingPass/bcbpText'
import { AIRPORT_COUNTRIES } from '../barcodes/data/airportCountries'

export interface BcbpLeg {
  pnr: string
  from_iata: string
  to_iata: string
  carrier: string
  flight_number: string
  /**
   * Null when the day fits no date, such as 367; the leg counts all the same.
   */
  flight_date: string | null
  compartment: string
  seat: string
  sequence: string
  pax_status: string
  cond_field_len: number
}

export type BcbpParseResult =
  | {
      ok: true
      data: { pax_name: string; pax_name_raw: string; n_legs: number; e_ticket: boolean }
      legs: BcbpLeg[]
    }
  | { ok: false; reason: string }

const refuse = (reason: string): BcbpParseResult => ({ ok: false, reason })

/**
 * Expects a whole leg from start on, which the caller has checked. Leading zeros of the flight
 * number go, 00715 becoming 715, and one of zeros alone becomes 0 instead of an empty text.
 */
function readLeg(text: string, start: number): BcbpLeg {
  const items = bcbpLegItems(text, start)
  return {
    pnr: bcbpTrim(items.pnr),
    from_iata: items.from,
    to_iata: items.to,
    carrier: bcbpTrim(items.carrier),
    flight_number: bcbpTrim(items.flightNumber).replace(/^0+/, '') || '0',
    flight_date: bcbpFlightDate(items.day),
    compartment: bcbpTrim(items.compartment),
    seat: bcbpTrim(items.seat),
    sequence: bcbpTrim(items.sequence),
    pax_status: bcbpTrim(items.passengerStatus),
    cond_field_len: bcbpHexLength(items.conditionalLength),
  }
}

/** Reads the journey on a boarding pass from its barcode's text, or tells why it cannot. */
export function parseBCBP(value: unknown): BcbpParseResult {
  if (typeof value !== 'string') return refuse('not-a-string')
  // Must come before the length test and the slicing, since a carriage return inside would shift
  // all later positions.
  const text = value.replaceAll('\r', '')
  if (text.length < BCBP_HEADER_LENGTH + BCBP_LEG_LENGTH) return refuse('too-short')
  if (!text.startsWith('M')) return refuse('not-bcbp')
  // Any character but 1 to 4 ends up as 0, which the next line refuses.
  const legCount = Number(/^[1-4]$/.exec(text.charAt(1))?.[0] ?? 0)
  if (!legCount) return refuse('invalid-leg-count')
  const nameItem = bcbpSlice(text, 2, 20)
  const name = bcbpPassengerName(nameItem)
  if (!name) return refuse('no-name')

  const legs: BcbpLeg[] = []
  let start = BCBP_HEADER_LENGTH
  for (let number = 1; number <= legCount; number += 1) {
    // The length test above covers one leg only, and conditional items may have used up the rest.
    if (text.length - start < BCBP_LEG_LENGTH) return refuse(`leg-${number}-truncated`)
    const leg = readLeg(text, start)
    if (!isAirportCode(leg.from_iata) || !isAirportCode(leg.to_iata)) {
      return refuse(`leg-${number}-invalid-iata`)
    }
    legs.push(leg)
    // With 0A in the first leg the second starts at 23 + 37 + 10 = 70.
    start += BCBP_LEG_LENGTH + leg.cond_field_len
  }
  const data = {
    pax_name: name,
    pax_name_raw: bcbpTrim(nameItem),
    n_legs: legCount,
    e_ticket: text.charAt(BCBP_HEADER_LENGTH - 1) === 'E',
  }
  return { ok: true, data, legs }
}

/** The two-letter country code of an airport, or null for one that is not listed. */
export function iataToCountry(code: unknown): string | null {
  if (typeof code !== 'string') return null
  return AIRPORT_COUNTRIES.get(code.toUpperCase()) ?? null
}

import { AIRPORT_COUNTRIES } from '../airportCountries'
import {
  BCBP_HEADER_LENGTH,
  BCBP_LEG_LENGTH,
  bcbpFlightDate,
  bcbpHexLength,
  bcbpPassengerName,
  bcbpSlice,
  bcbpTrim,
} from '../bcbpText'

export interface BcbpLeg {
  pnr: string
  from_iata: string
  to_iata: string
  carrier: string
  flight_number: string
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

function readLeg(text: string, start: number): BcbpLeg {
  const item = (offset: number, length: number) => bcbpSlice(text, start + offset, length)
  const trimmed = (offset: number, length: number) => bcbpTrim(item(offset, length))
  return {
    pnr: trimmed(0, 7),
    from_iata: trimmed(7, 3),
    to_iata: trimmed(10, 3),
    carrier: trimmed(13, 3),
    flight_number: trimmed(16, 5).replace(/^0+/, '') || '0',
    flight_date: bcbpFlightDate(item(21, 3)),
    compartment: trimmed(24, 1),
    seat: trimmed(25, 4),
    sequence: trimmed(29, 5),
    pax_status: trimmed(34, 1),
    cond_field_len: bcbpHexLength(item(35, 2)),
  }
}

const isAirport = (code: string) => /^[A-Z]{3}$/.test(code)

/** Reads the journey on a boarding pass from its barcode's text, or tells why it cannot. */
export function parseBCBP(value: unknown): BcbpParseResult {
  if (typeof value !== 'string') return refuse('not-a-string')
  const text = value.replaceAll('\r', '')
  if (text.length < BCBP_HEADER_LENGTH + BCBP_LEG_LENGTH) return refuse('too-short')
  if (!text.startsWith('M')) return refuse('not-bcbp')
  const legCount = Number(/^[1-4]$/.exec(text.charAt(1))?.[0] ?? 0)
  if (!legCount) return refuse('invalid-leg-count')
  const nameItem = bcbpSlice(text, 2, 20)
  const name = bcbpPassengerName(nameItem)
  if (!name) return refuse('no-name')

  const legs: BcbpLeg[] = []
  let start = BCBP_HEADER_LENGTH
  for (let number = 1; number <= legCount; number += 1) {
    if (text.length - start < BCBP_LEG_LENGTH) return refuse(`leg-${number}-truncated`)
    const leg = readLeg(text, start)
    if (!isAirport(leg.from_iata) || !isAirport(leg.to_iata)) {
      return refuse(`leg-${number}-invalid-iata`)
    }
    legs.push(leg)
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

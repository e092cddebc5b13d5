/*
 * Turns a parsed boarding pass into the identity draft that the barcode decoders share. The names
 * come from the pass as a whole, while the flight facts under `extra` come from its first leg,
 * with a line of text for every leg added when there are several. A boarding pass and an itinerary
 * receipt go the same way and differ in label, category and first note.
 */
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import { barcodeDraft } from '../barcodeDraft'
import type { BoardingPassLeg, BoardingPassRecord } from './parseBcbpFull'

const flightOf = (leg: BoardingPassLeg) => leg.carrier + leg.flightNumber
const routeOf = (leg: BoardingPassLeg) => `${leg.from}→${leg.to}`

const describeLeg = (leg: BoardingPassLeg) =>
  `${flightOf(leg)} ${routeOf(leg)} ${leg.date ?? 'date unknown'} seat ${leg.seat || 'unknown'}`

function journeyFacts(pass: BoardingPassRecord): Record<string, string> {
  const [leg] = pass.legs
  const stated = statedTexts({
    flight: flightOf(leg),
    route: routeOf(leg),
    seat: leg.seat,
    pnr: leg.pnr,
    compartment: leg.compartment,
    sequence: leg.sequence,
    frequentFlyer: leg.ffNumber && (leg.ffAirline ?? '') + leg.ffNumber,
    flightDateBasis: pass.issueDate
      ? 'year derived from issue date'
      : 'year inferred from scan date; confirm',
    legs: pass.legs.length > 1 ? pass.legs.map(describeLeg).join('; ') : null,
    issuingAirline: pass.issuingAirline,
    electronicTicket: pass.electronicTicket ? 'yes' : 'no',
  })
  // Added after `statedTexts` has run, so the key is present even when the leg has no date; the
  // value is then an empty string.
  return { ...stated, flightDate: leg.date ?? '' }
}

/** The draft keeps the pass's text, which the screening form reads again for the journey. */
export function boardingPassDraft(pass: BoardingPassRecord): IdentityDraft {
  const isReceipt = pass.documentType === 'itinerary receipt'
  // The parser needs the blanks that a section's size counts, so they are cut here, after parsing,
  // and not before it.
  const text = pass.raw.trim()
  const base = isReceipt
    ? barcodeDraft('E-ticket itinerary receipt (IATA BCBP)', 'other', 'IATA-BCBP', text)
    : barcodeDraft('Boarding pass (IATA BCBP)', 'boarding_pass', 'IATA-BCBP', text)
  const notes = [
    isReceipt
      ? 'Itinerary receipt: journey data only, not proof of identity or permission to board.'
      : 'Boarding pass: journey data only, not proof of identity or permission to board.',
  ]
  if (!pass.issueDate) {
    notes.push(
      'Flight year is inferred from scan date because the barcode has no issue date; confirm it on the printed pass.',
    )
  }
  return {
    ...base,
    surname: pass.surname || null,
    givenNames: pass.givenNames || null,
    fullName: pass.passengerName || null,
    extra: journeyFacts(pass),
    notes,
  }
}

/*
 * Recognises a boarding pass from its printed text and collects the journey from it. Each line
 * yields candidate findings, the ticket number and route come from the whole page, and
 * `firstValues` reduces them to the values kept. Those values then add to the score of the marker
 * words, so they must be gathered before the page can be accepted or refused.
 */
import { type DocumentFamilyResult, type Finding, firstValues } from './documentFamily'
import { type FoldedPage, type Marker, markerScore, type PageLine, phrases } from './foldedPage'
import {
  bookingAfter,
  findFlightDay,
  findPassengerName,
  findSeat,
  findTicketNumber,
  flightNumberFromLine,
  routeFromLines,
} from './journeyText'

const LEAST_SCORE = 3

const MARKERS: Marker[] = [
  [3, phrases(/BOARDING PASS|CARTE D.?EMBARQUEMENT|(?:CARTAO|TARJETA) DE EMBARQUE/)],
  [2, phrases(/BOARDING (?:GATE|TIME)|GATE (?:CLOSES|WILL BE CLOSED)|EMBARQUEMENT/)],
  [1, /\b(?:SEAT|SIEGE|ASSENTO)\b/],
  [1, /\b(?:GATE|PORTE)\b/],
  [1, phrases(/\b(?:E-?TKT|ELECTRONIC TKT)\b/)],
  [1, /\b[A-Z]{2,}\/[A-Z]{2,}\b/],
]

const BOOKING = bookingAfter(/PNR|BOOKING REF(?:ERENCE)?|RECORD LOCATOR|REF/)
/**
 * The blank or start in front keeps names that end like a title: "ADA MRS" loses MRS, "ADAMS"
 * stays whole.
 */
const TITLE = /(?:^|\s)(?:MRS?|MS|MISS|MSTR|DR)$/

function findingsOfLine({ printed, folded }: PageLine): Finding[] {
  const name = findPassengerName(folded)
  return [
    ['surname', name?.surname, printed, 0.6],
    ['givenNames', name?.givenNames.replace(TITLE, ''), printed, 0.55],
    ['flight', flightNumberFromLine(folded), printed, 0.55],
    ['seat', findSeat(folded), printed, 0.5],
    ['pnr', BOOKING.exec(folded)?.[1], printed, 0.55],
    ['flightDate', findFlightDay(folded), printed, 0.45],
  ]
}

/** A boarding pass by its printed face, for when its barcode cannot be read. */
export function readBoardingPassText(page: FoldedPage): DocumentFamilyResult | null {
  const values = firstValues([
    ...page.lines.flatMap(findingsOfLine),
    ['ticketNumber', findTicketNumber(page.text)?.number, 'printed', 0.6],
    ['route', routeFromLines(page), 'printed route codes (confirm direction)', 0.45],
  ])
  const keys = new Set(values.map(({ key }) => key))
  // Seat and surname count only beside a flight. Flight and seat alone give 4 and pass without any
  // marker; flight and surname give 1 and need two points more from markers.
  const besideFlight = (keys.has('seat') ? 4 : 0) + (keys.has('surname') ? 1 : 0)
  const score = markerScore(MARKERS, page.text) + (keys.has('flight') ? besideFlight : 0)
  if (score < LEAST_SCORE) return null
  return {
    family: 'boarding',
    label: 'Boarding pass (printed text)',
    category: 'boarding_pass',
    score,
    values,
    notes: ['Read from the printed text; the barcode was not decoded. Confirm route and flight.'],
  }
}

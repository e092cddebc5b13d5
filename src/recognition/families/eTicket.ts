/*
 * Weighs a folded page by its wording and gives it up as null below the threshold. Past that, the
 * ticket number is sought in the joined text, while booking code, name and flight are sought line
 * by line. Both sets of findings end in firstValues, so the topmost line that yields a key wins.
 */
import { type DocumentFamilyResult, type Finding, firstValues } from './documentFamily'
import { type FoldedPage, type Marker, markerScore, type PageLine, phrases } from './foldedPage'
import {
  bookingAfter,
  findPassengerName,
  findTicketNumber,
  flightNumberFromLine,
} from './journeyText'

/**
 * A title reaches it alone (3), as do a booking label and a fare word together (2 + 1); a booking
 * label by itself does not.
 */
const LEAST_SCORE = 3

const MARKERS: Marker[] = [
  [
    3,
    phrases(
      /ELECTRONIC TICKET|E-?TICKET|ITINERARY RECEIPT|PASSENGER ITINERARY/,
      /BILLET ELECTRONIQUE|RECU DE BILLET/,
    ),
  ],
  [2, phrases(/TICKET (?:NUMBER|NO)|BOOKING REF|RESERVATION CODE|PNR/)],
  [1, phrases(/FARE|TARIF|BAGGAGE ALLOWANCE|ENDORSEMENTS|ISSUING AIRLINE|DATE OF ISSUE/)],
]

const BOOKING = bookingAfter(
  /BOOKING REF(?:ERENCE)?|RESERVATION CODE|RECORD LOCATOR|PNR|AIRLINE REF/,
)

function findingsOfLine({ printed, folded }: PageLine): Finding[] {
  const name = findPassengerName(folded)
  return [
    ['pnr', BOOKING.exec(folded)?.[1], printed, 0.6],
    ['surname', name?.surname, printed, 0.55],
    ['givenNames', name?.givenNames, printed, 0.5],
    ['flight', flightNumberFromLine(folded), printed, 0.45],
  ]
}

export function readETicket({ lines, text }: FoldedPage): DocumentFamilyResult | null {
  const score = markerScore(MARKERS, text)
  if (score < LEAST_SCORE) return null
  // Searched in the joined text, where a label may stand on the line above its digits.
  const ticket = findTicketNumber(text)
  return {
    family: 'eticket',
    label: 'E-ticket / itinerary receipt',
    category: 'other',
    score,
    values: firstValues([
      ['ticketNumber', ticket?.number, 'printed', 0.7],
      ['issuingAirline', ticket?.airline, 'ticket prefix', 0.6],
      ...lines.flatMap(findingsOfLine),
    ]),
    notes: [],
  }
}

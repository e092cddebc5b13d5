import { MONTH_ABBREVIATIONS } from '../printed/documentDate'
import { collapseBlanks } from '../textMatching'
import { TICKET_PREFIX_AIRLINES } from './data/ticketPrefixes'
import { type FoldedPage, phrases } from './foldedPage'

// What boarding passes and tickets print about a journey. All of it is sought in folded text.

const MONTH = `(?:${MONTH_ABBREVIATIONS.join('|').toUpperCase()})`

const LABELLED_FLIGHT = phrases(/\b(?:FLIGHT|FLT|VOL|VOO) [:.]? ([A-Z0-9]{2})\s?(\d{1,4})\b/)
/** Not the year after a month, nor a piece of a date or an amount. */
const BARE_FLIGHT = new RegExp(
  String.raw`(?<![\d./-])\b([A-Z]{2}|(?<!${MONTH}\s?)(?:[A-Z]\d|\d[A-Z]))\s?(\d{2,4})\b(?![./-]\s?[\dO])`,
)

const matchFlightNumber = (line: string) => LABELLED_FLIGHT.exec(line) ?? BARE_FLIGHT.exec(line)

/** Without leading zeros: KQ 0412 is KQ412. */
export function flightNumberFromLine(line: string): string | null {
  const [, designator, digits] = matchFlightNumber(line) ?? []
  return designator ? designator + Number(digits) : null
}

const LABELLED_SEAT = phrases(/SEAT [:.]? (\d{1,2}[A-L])\b/)
const LONE_SEAT = phrases(/^ (\d{1,2}[A-L]) $/)
const SEAT_TOKEN = new RegExp(String.raw`(?<!\S)\d{1,2}[A-L](?!\S)(?!\s?${MONTH})`)

/** Without its label, a seat counts only alone on its line or in a row of boarding details. */
export function findSeat(line: string): string | null {
  const [, seat] = LABELLED_SEAT.exec(line) ?? LONE_SEAT.exec(line) ?? []
  if (seat) return seat
  const [flight] = matchFlightNumber(line) ?? []
  if (!flight && !/\b(?:ZONE|GROUP|SEQ|GATE)\b/.test(line)) return null
  return SEAT_TOKEN.exec(flight ? line.replace(flight, ' ') : line)?.[0] ?? null
}

const DAY_AND_MONTH = new RegExp(String.raw`\b(\d{1,2})\s?(${MONTH})`)

/** As passes print it, without a year: 05MAR. */
export function findFlightDay(line: string): string | null {
  const [, day, month] = DAY_AND_MONTH.exec(line) ?? []
  return day ? day.padStart(2, '0') + month : null
}

/** SURNAME/GIVEN, of which only the first given name is taken: columns follow it unmarked. */
export function findPassengerName(line: string): { surname: string; givenNames: string } | null {
  const [, surname, given] = /([A-Z][A-Z' -]{1,30})\/([A-Z][A-Z ]{1,30}?)\b/.exec(line) ?? []
  if (!surname || !given) return null
  return { surname: collapseBlanks(surname), givenNames: collapseBlanks(given) }
}

/** A label that ends a word, and after it, as the first group, a booking's six characters. */
export const bookingAfter = (labels: RegExp) =>
  phrases(new RegExp(String.raw`(?:${labels.source})\b [:.]? ([A-Z0-9]{6})\b`))

const TICKET_NUMBER = new RegExp(
  phrases(
    /\b((?:E?-?TKT|E?TICKET|TICKET (?:NO|NUMBER|NUMERO)|BILLET) [:#.]? )?(\d{3})[\s-]?(\d{10})\b/,
  ),
  'g',
)

/** Thirteen digits after a label, or without one when they begin as a known airline's do. */
export function findTicketNumber(text: string): { number: string; airline?: string } | null {
  for (const [, label, prefix = '', serial] of text.matchAll(TICKET_NUMBER)) {
    const airline = TICKET_PREFIX_AIRLINES.get(prefix)
    if (label || airline) return { number: prefix + serial, airline }
  }
  return null
}

const FROM = phrases(/\bFROM\b [:-]? ([A-Z]{3})\b/)
const TO = phrases(/\bTO\b [:-]? ([A-Z]{3})\b/)
const AIRPORT_PAIR = phrases(/^([A-Z]{3}) [-–→] ([A-Z]{3})$/)

const routeOf = ([from, to]: (string | undefined)[]) =>
  from && to && from !== to ? `${from}-${to}` : null

/** Two airports: by their labels, joined on one line, or as the only two codes that stand alone. */
export function routeFromLines({ lines, text }: FoldedPage): string | null {
  const texts = lines.map(({ folded }) => folded.trim())
  const loneCodes = texts.filter(line => /^[A-Z]{3}$/.test(line))
  return (
    routeOf([FROM.exec(text)?.[1], TO.exec(text)?.[1]]) ??
    texts.map(line => routeOf(AIRPORT_PAIR.exec(line)?.slice(1) ?? [])).find(Boolean) ??
    (loneCodes.length === 2 ? routeOf(loneCodes) : null)
  )
}

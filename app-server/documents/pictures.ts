/*
 * Lays out specimen papers and passes, each as one SVG sheet. A picture of a passport or card
 * takes a single `Holder` for both its printed fields and its machine-readable lines, so the two
 * agree. A boarding pass does the same with a `Journey`, whose code is built apart from the
 * picture so that it can be read back without drawing. Pictures with a code are promises; the
 * passport and the card are plain strings.
 */
import type { WriterOptions } from 'zxing-wasm/writer'
import { fillerToBlanks } from '@/recognition/mrz/characters'
import { cardLines, passportLines, type TestHolder } from '@/recognition/mrz/testDocuments'
import { MONTH_ABBREVIATIONS } from '@/recognition/printed/documentDate'
import { DAY_MS } from '@/records/time/calendar'
import { code, field, heading, portrait, sheet, text, waves, zone } from './drawing'

export type Holder = Required<TestHolder>

/** "900214" as a document prints it. Nobody here was born before 1940 or holds papers past 2039. */
export function printedDate(date: string) {
  // The date is cut into pairs, year first: "900214" gives 90, 02 and 14, and since 90 is not
  // below 40 the year is 1990, while "340630" falls in 2034. The month is looked up at its number
  // less one.
  const [year = '', month, day] = date.match(/../g) ?? []
  const century = Number(year) < 40 ? 20 : 19
  return `${day} ${MONTH_ABBREVIATIONS[Number(month) - 1]?.toUpperCase()} ${century}${year}`
}

export function passportPicture(holder: Holder) {
  // The waves get 680 of the 880 in height, so that they end above the zone, whose lines stand on
  // 755 and then 63 lower.
  return sheet(1250, 880, '#f4f0e4', [
    waves(1250, 680, '#cfe0d8'),
    heading(60, 85, 'PASSPORT', '#1d4f45'),
    heading(990, 85, 'SPECIMEN', '#a33a32'),
    portrait(60, 170, 320),
    field(430, 160, 'Type', 'P'),
    field(600, 160, 'Country code', holder.issuer),
    field(880, 160, 'Passport No.', holder.number),
    field(430, 255, 'Surname', fillerToBlanks(holder.surname)),
    field(430, 350, 'Given names', fillerToBlanks(holder.givenNames)),
    field(430, 445, 'Nationality', holder.nationality),
    field(880, 445, 'Sex', holder.sex),
    field(430, 540, 'Date of birth', printedDate(holder.birth)),
    field(880, 540, 'Date of expiry', printedDate(holder.expiry)),
    zone(66, 755, 63, passportLines(holder)),
  ])
}

export function cardPicture(holder: Holder) {
  // Here the waves stop within 370, clear of the zone. Its lines stand 43 apart from 410 on, so a
  // third one at 496 still fits the height of 540.
  return sheet(856, 540, '#e9f0f7', [
    waves(856, 370, '#ccd9ec'),
    heading(44, 62, 'IDENTITY CARD', '#23457a'),
    heading(620, 62, 'SPECIMEN', '#a33a32'),
    portrait(44, 100, 180),
    field(250, 115, 'Surname', fillerToBlanks(holder.surname)),
    field(610, 115, 'Document No.', holder.number),
    field(250, 200, 'Given names', fillerToBlanks(holder.givenNames)),
    field(250, 285, 'Date of birth', printedDate(holder.birth)),
    field(610, 285, 'Sex', holder.sex),
    zone(47, 410, 43, cardLines(holder)),
  ])
}

export interface Journey {
  /** SURNAME/GIVEN NAMES. */
  name: string
  from: string
  to: string
  carrier: string
  flight: string
  seat: string
}

/** The text of a boarding pass's code, for a flight of today. */
export function boardingPassPayload({ name, from, to, carrier, flight, seat }: Journey) {
  const now = new Date()
  // Day 0 of January is the last day of the year before, so 1 January counts as 1 and 14 February
  // as 45. Everything is in UTC, so "today" changes at midnight UTC.
  const day = Math.floor((now.getTime() - Date.UTC(now.getUTCFullYear(), 0, 0)) / DAY_MS)
  // Readers find these fields by position, so each is padded to its width: FIH, NBO, KQ and 555
  // become "FIHNBOKQ 0555 ", and seat 23C becomes "023C". A longer value would shift all that
  // follows.
  const route = from + to + carrier.padEnd(3) + flight.padStart(4, '0').padEnd(5)
  const place = `${String(day).padStart(3, '0')}Y${seat.padStart(4, '0')}0042 1`
  // Padding comes before the cut, so that short and long names alike take exactly 20 characters.
  return `M1${name.padEnd(20).slice(0, 20)}EK7Q2ZD ${route}${place}00`
}

export async function boardingPassPicture(journey: Journey) {
  return sheet(1100, 620, '#ffffff', [
    heading(60, 80, 'BOARDING PASS', '#7a2340'),
    heading(840, 80, 'SPECIMEN', '#a33a32'),
    field(60, 145, 'Passenger', journey.name),
    field(60, 240, 'From', journey.from),
    field(300, 240, 'To', journey.to),
    field(540, 240, 'Flight', `${journey.carrier} ${journey.flight}`),
    field(840, 240, 'Seat', journey.seat),
    await code('PDF417', boardingPassPayload(journey), [130, 340, 840, 220]),
  ])
}

/** A health pass with its holder, and with its reference and code for typing. */
export async function passPicture(token: string, holder: string) {
  // The square code carries the whole token; the two parts are split at the dot just to be printed
  // on lines of their own for typing.
  const [reference = '', secret = ''] = token.split('.')
  return sheet(800, 900, '#ffffff', [
    heading(130, 80, 'HEALTH PASS', '#1d4f45'),
    text(130, 125, 28, holder, 'fill="#3d4a5c"'),
    await code('QRCode', token, [130, 180, 540, 540]),
    text(130, 800, 36, reference, 'font-family="monospace" font-weight="bold"'),
    text(130, 845, 30, `.${secret}`, 'font-family="monospace"'),
  ])
}

/** A square code under a heading, as a traveller's phone shows a pass. */
export async function codePicture(
  payload: string,
  title = 'HEALTH PASS',
  format: WriterOptions['format'] = 'QRCode',
) {
  return sheet(800, 860, '#ffffff', [
    heading(130, 100, title, '#1d4f45'),
    await code(format, payload, [130, 170, 540, 540]),
    text(130, 790, 28, 'Show this code to the officer', 'fill="#3d4a5c"'),
  ])
}

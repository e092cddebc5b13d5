import type { ScannedBarcode } from '../barcodes/scannedBarcode'
import { TICKET_PREFIX_AIRLINES } from './data/ticketPrefixes'
import { type DocumentFamilyResult, type FamilyValue, firstValues } from './documentFamily'
import { type FoldedPage, phrases } from './foldedPage'

const LEAST_SCORE = 3

/** Tags are printed in ITF; Code 128 is on many other things too. */
const SYMBOLOGY_SCORES = new Map([
  ['ITF', 4],
  ['CODE_128', 2],
])

const TAG_WORDS = phrases(
  /BAG(?:GAGE)? (?:TAG|CLAIM|IDENTIFICATION)|CLAIM TAG/,
  /ETIQUETTE BAGAGE|LIMITED RELEASE|HEAVY/,
)

interface Clue {
  score: number
  values: FamilyValue[]
}

/** A tag's "licence plate": a leading digit, the carrier's three and a serial of six. */
function parseBagTagPlate({ format, rawValue }: ScannedBarcode): Clue[] {
  const score = SYMBOLOGY_SCORES.get(format)
  const plate = rawValue?.trim() ?? ''
  if (!score || !/^\d{10}$/.test(plate)) return []
  const carrierCode = plate.slice(1, 4)
  const values = firstValues([
    ['bagTag', plate, plate, 0.9],
    ['bagTagCarrierCode', carrierCode, plate, 0.9],
    ['bagTagAirline', TICKET_PREFIX_AIRLINES.get(carrierCode), plate, 0.8],
  ])
  return [{ score, values }]
}

function printedNumber(text: string): Clue[] {
  const [raw] = /\b[A-Z0-9]{2}\s?\d{6}\b/.exec(text) ?? []
  if (!raw) return []
  return [{ score: 1, values: firstValues([['bagTagPrinted', raw.replace(/\s/, ''), raw, 0.5]]) }]
}

/** Gives the values of every tag whose barcode was read: a traveller may hold up several. */
export function readBagTag(
  { text }: FoldedPage,
  barcodes: ScannedBarcode[],
): DocumentFamilyResult | null {
  const plates = barcodes.flatMap(parseBagTagPlate)
  const clues = plates.length ? plates : printedNumber(text)
  const score = clues.reduce((sum, clue) => sum + clue.score, TAG_WORDS.test(text) ? 2 : 0)
  if (score < LEAST_SCORE) return null
  return {
    family: 'bagtag',
    label: 'Baggage tag (IATA)',
    category: 'other',
    score,
    values: clues.flatMap(({ values }) => values),
    notes: [],
  }
}

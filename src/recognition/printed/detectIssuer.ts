import { namesakeIn } from '@/reference/namesakes'
import { ICAO_COUNTRIES } from '@/reference/states'
import {
  collapseBlanks,
  foldForMatching,
  type IssuerHeaderRow,
  issuerHeaderRow,
} from '../textMatching'
import { ID_CARD_HEADERS } from './data/idCardHeaders'
import { phrases } from './data/phrases'

/** Names of countries that are also names of people and places, or parts of other names. */
const AMBIGUOUS_COUNTRY_WORDS = phrases`
  JORDAN | GEORGIA | CHAD | MALI | NIGER | TOGO | GUINEA | OMAN | CHINA | JERSEY | ISRAEL |
  INDIA | PERU | CUBA | PANAMA | GUAM | NAURU | TONGA | SAMOA | KENYA | ISLAND`

/** The longest name first, so that South Sudan is not taken for Sudan. */
const COUNTRY_NAME_PATTERNS = ICAO_COUNTRIES.map(({ a3, name }) => {
  return { a3, name, words: collapseBlanks(foldForMatching(name).replace(/[^A-Z]/g, ' ')) }
})
  .filter(({ words }) => words.length >= 4 && !AMBIGUOUS_COUNTRY_WORDS.includes(words))
  .sort((a, b) => b.words.length - a.words.length)
  .map(({ a3, name, words }) =>
    issuerHeaderRow(a3, `${name} document`, words.replaceAll(' ', '\\s+')),
  )

const ISSUERS = [...ID_CARD_HEADERS, ...COUNTRY_NAME_PATTERNS]

const TOP_LINES = 6

/** The state that a header names on any line, else the one whose bare name stands near the top. */
export function detectIssuer(foldedLines: readonly string[]): IssuerHeaderRow | null {
  const page = foldedLines.join('\n')
  const top = foldedLines.slice(0, TOP_LINES).join('\n')
  const namesake = namesakeIn(top)
  return (
    (namesake && ISSUERS.find(({ a3 }) => a3 === namesake)) ||
    ID_CARD_HEADERS.find(({ re }) => re.test(page)) ||
    COUNTRY_NAME_PATTERNS.find(({ re }) => re.test(top)) ||
    null
  )
}

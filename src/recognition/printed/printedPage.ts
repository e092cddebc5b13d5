import {
  collapseBlanks,
  foldForMatching,
  type IssuerHeaderRow,
  joinDigitGroups,
} from '../textMatching'
import { AFRICAN_ID_HEADERS, DISTINCT_AFRICAN_ID_HEADERS } from './data/africanIdHeaders'
import {
  type CategoryRow,
  DOCUMENT_CATEGORY_PATTERNS,
  DOCUMENT_KIND_PATTERNS,
} from './data/documentKinds'
import { detectIssuer } from './detectIssuer'

/** The lines of one photo in each form that is searched, and what its headers say. */
export interface PrintedPage {
  /** As printed, without empty lines and surplus white space. */
  lines: string[]
  /** Line for line. */
  foldedLines: string[]
  /** The whole page in capitals, accents kept. */
  upper: string
  /** The same, with numbers that are printed in groups closed up. */
  digitsJoined: string
  issuer: IssuerHeaderRow | null
  kind: CategoryRow | null
}

export function printedPage(texts: readonly string[]): PrintedPage {
  const lines = texts.map(text => collapseBlanks(text.normalize('NFC'))).filter(Boolean)
  const foldedLines = lines.map(foldForMatching)
  const upper = lines.join('\n').toUpperCase()
  const folded = foldedLines.join('\n')
  const isOnPage = ({ re }: { re: RegExp }) => re.test(upper) || re.test(folded)
  return {
    lines,
    foldedLines,
    upper,
    digitsJoined: joinDigitGroups(upper),
    // A title that many states print decides only when the page names no state.
    issuer:
      DISTINCT_AFRICAN_ID_HEADERS.find(isOnPage) ??
      detectIssuer(foldedLines) ??
      AFRICAN_ID_HEADERS.find(isOnPage) ??
      null,
    kind:
      DOCUMENT_KIND_PATTERNS.find(isOnPage) ??
      DOCUMENT_CATEGORY_PATTERNS.find(({ re }) => re.test(folded)) ??
      null,
  }
}

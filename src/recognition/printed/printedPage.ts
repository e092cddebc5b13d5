import {
  collapseBlanks,
  foldForMatching,
  type IssuerHeaderRow,
  joinDigitGroups,
} from '../textMatching'
import { AFRICAN_ID_HEADERS, DISTINCT_AFRICAN_ID_HEADERS } from './data/africanIdHeaders'
import {
  DOCUMENT_CATEGORY_PATTERNS,
  DOCUMENT_KIND_PATTERNS,
  type DocumentKind,
  UNKNOWN_DOCUMENT,
} from './data/documentKinds'
import { detectIssuer } from './detectIssuer'
import { holderLines } from './holder/holderLines'
import { matchFieldLabel } from './pairing/fieldLabel'
import { IN_DOUBT } from './printedNumber'

/** The lines of one photo in each form that is searched, and what its headers say. */
export interface PrintedPage {
  /** What is the holder's, as printed, without empty lines and surplus white space. */
  lines: string[]
  /** Line for line. */
  foldedLines: string[]
  /** The whole page in capitals, accents kept. Doubts are left out: a number's form tells its ends. */
  upper: string
  /** The same, with numbers that are printed in groups closed up. */
  digitsJoined: string
  issuer: IssuerHeaderRow | null
  kind: DocumentKind | null
}

const HOLDER_FIELDS = [
  'surname',
  'givenNames',
  'otherNames',
  'fullName',
  'sex',
  'dateOfBirth',
  'nationality',
  'placeOfBirth',
  'address',
  'fatherName',
  'motherName',
  'spouseName',
]

/** Also the bare number that stands before a driver's surname. */
const isHolderLabel = (line: string) =>
  HOLDER_FIELDS.includes(matchFieldLabel(line)?.key ?? '') || /^1[.)] /.test(line)

/** The rest tells of the holder, whose surname or birthplace may name another state. */
function headOf(lines: string[]): string[] {
  const firstLabel = lines.findIndex(isHolderLabel)
  return firstLabel < 0 ? lines : lines.slice(0, firstLabel)
}

const CARD_TITLE =
  '(?:(?:NATIONAL ID|IDENTITY|REGISTRATION) CARD|D.IDENTITE|DE IDENTIDADE|KITAMBULISHO|OMANG)'

/** Speaks of another document, or asks for its number, which gives the page no title. */
const OTHER_DOCUMENT = new RegExp(
  [
    '(?:PASS?[EA]?PORTE?|NATIONAL ID|IDENTITY)\\s*(?:(?:NO|NUMBER|N\\.?[°º])(?![A-Z])|:)',
    '(?:N[°º]|NUMERO|NUMBER)\\s*(?:DU|DE|DO|OF)\\s*PASS[A-Z]+',
    `PASS[EA]?PORT(?<=${CARD_TITLE}\\n[^]*)`,
  ].join('|'),
  'g',
)

/** What gives a page some title, even when no table knows it. */
const ANY_TITLE =
  /(?<![A-Z])(?:CARD|(?<!BOARDING )PASS|PERMIT|CERTIFICATE?|EXTRAIT|ACTE|CERTIDAO|CEDULA|DOCUMENTO?|CARTE|CARTAO|TITRE|TITULO|KADI|KIBALI)(?![A-Z])/

const isIn =
  (text: string) =>
  ({ re }: { re: RegExp }) =>
    re.test(text)

export function printedPage(texts: readonly string[]): PrintedPage {
  const lines = holderLines(
    texts.map(text => collapseBlanks(text.normalize('NFC'))).filter(Boolean),
  )
  const foldedLines = lines.map(foldForMatching)
  const upper = lines.join('\n').replaceAll(IN_DOUBT, '').toUpperCase()
  const folded = foldedLines.join('\n')
  const foldedHead = headOf(foldedLines)
  const head = foldedHead.join('\n')
  const titles = folded.replace(OTHER_DOCUMENT, ' ')
  const asksForPassport = /PASS[EA]?PORT/.test(folded) && ANY_TITLE.test(head)
  return {
    lines,
    foldedLines,
    upper,
    digitsJoined: joinDigitGroups(upper),
    // A title that many states print decides only when the page names no state.
    issuer:
      DISTINCT_AFRICAN_ID_HEADERS.find(isIn(head)) ??
      detectIssuer(foldedHead) ??
      AFRICAN_ID_HEADERS.find(isIn(head)) ??
      null,
    kind:
      DOCUMENT_KIND_PATTERNS.find(isIn(titles)) ??
      DOCUMENT_CATEGORY_PATTERNS.find(isIn(titles)) ??
      (asksForPassport ? UNKNOWN_DOCUMENT : DOCUMENT_KIND_PATTERNS.find(isIn(folded))) ??
      null,
  }
}

/*
 * Reads the filled-in parts of a vaccination certificate into findings. Each line is tried against
 * the label patterns; a matching label gives the text behind it or, failing that, the line below,
 * and a reader for that kind of field turns it into a name, date, sex, country or number. A
 * finding may still carry a null or undefined value, and one key may be found several times, so
 * the receiver has to choose.
 */
import { countryFromText } from '@/reference/countryFromText'
import { valueBehind } from '../printed/labelTail'
import { parsePrintedDate } from '../printed/printedDate'
import { printedNumber } from '../printed/printedNumber'
import { collapseBlanks, foldUpper } from '../textMatching'
import { ICVP_FIELD_PATTERNS } from './data/icvpWords'
import type { Finding } from './documentFamily'
import { type PageLine, phrases } from './foldedPage'

export const VALID_FOR_LIFE = 'life of person'

const LABELS = Object.values(ICVP_FIELD_PATTERNS)
const PLACEHOLDER_VALUE = phrases(
  /^(?:\.{2,}|…+|_{2,}|-{3,}|[[(]?NAME[\])]?|DATE OF BIRTH|SEX|NATIONALITY)$/,
)
/** The form runs on as one sentence, so the next label may stand on the same line. */
const NEXT_LABEL = phrases(
  /\b(?:DATE OF BIRTH|DATE DE NAISSANCE|SEXE?|NATIONALIT[YE])\b/,
  /\b(?:WHOSE SIGNATURE|DONT LA SIGNATURE|NATIONAL IDENTIFICATION)\b/,
)
const NOT_A_NAME = phrases(/CERTIFICATE|VACCINATION|SIGNATURE|DISEASE|CONDITION|MALADIE|DATE OF/)
const NOT_A_HOLDER = /PASSPORT|TRAVEL|DOCUMENT|NUMERO|NUMBER/
/** The certificate's own number stands in its head. */
const HEAD_LINES = 6

/**
 * Two or more dots are a leader to be filled in, but a single one stays, as in "J. OKORO".
 */
const withoutLeaders = (text: string) => collapseBlanks(text.replace(/[.…_]{2,}/g, ' '))

interface Entry {
  value: string
  folded: string
  /** The line that it stands on. */
  raw: string
}

/** What is written after a label, or else on the line below unless that has a label of its own. */
function labelledValue(
  line: PageLine,
  below: PageLine | undefined,
  label: RegExp,
  minimum = 2,
): Entry | null {
  const rest = label.exec(line.folded)?.[1]
  // An empty rest is not undefined: a label at the end of its line goes on to the line below.
  if (rest === undefined) return null
  const entryOf = (value: string, { printed }: PageLine) => {
    const folded = foldUpper(value)
    return value.length >= minimum && !PLACEHOLDER_VALUE.test(folded)
      ? { value, folded, raw: printed }
      : null
  }
  const [written = ''] = withoutLeaders(valueBehind(rest)).split(NEXT_LABEL)
  // Full stops are cut only in front, so ": ADA J." becomes "ADA J.".
  const inline = entryOf(written.replace(/^[,:;.\s-]+|[,:;\s]+$/g, ''), line)
  // A labelled line below belongs to another field, so an empty entry stays empty.
  if (inline || !below || LABELS.some(other => other.test(below.folded))) return inline
  return entryOf(withoutLeaders(below.printed), below)
}

/** MME is Swahili for a man. */
function sexFromWord(folded: string): 'M' | 'F' | null {
  // The start of the value decides before words further on; FEMALE is looked for before a later
  // MALE, and a lone F counts only at the start.
  if (/^(?:M|MALE|MASCULINO?|H|HOMME|MME?)\b/.test(folded)) return 'M'
  if (/FEMALE|FEMININ/.test(folded)) return 'F'
  if (/\bMALE\b|\bMASCULIN/.test(folded)) return 'M'
  return /^(?:F|FEMME)\b/.test(folded) ? 'F' : null
}

function nameIn({ value, folded }: Entry, formWords: RegExp, leadingLabel: RegExp): string | null {
  return /[A-Z]{2}/.test(folded) && !formWords.test(folded)
    ? value.replace(leadingLabel, '').trim()
    : null
}

function nationalityIn({ value, raw }: Entry): Finding {
  // Only the part before a comma or semicolon is looked up; if that gives no country, the whole
  // value is kept as text.
  const code = countryFromText(value.split(/[,;]/)[0])
  return code ? ['nationality', code, raw, 0.55] : ['nationalityText', value, raw, 0.5]
}

function validityIn({ value, folded, raw }: Entry): Finding {
  return /LIFE|VIE\b|VIDA|PERMANENT/.test(folded)
    ? ['validUntil', VALID_FOR_LIFE, raw, 0.6]
    : ['validUntil', parsePrintedDate(value, 'expiry')?.iso, raw, 0.5]
}

function entriesOfLine(line: PageLine, index: number, lines: PageLine[]): Finding[] {
  const entry = (label: keyof typeof ICVP_FIELD_PATTERNS, minimum?: number) =>
    labelledValue(line, lines[index + 1], ICVP_FIELD_PATTERNS[label], minimum)
  const name = entry('name')
  const dob = entry('dob')
  // One letter is enough here; with the usual minimum of two, "F" would be dropped.
  const sex = entry('sex', 1)
  const nationality = entry('nat')
  const idDoc = entry('idDoc')
  const batch = ICVP_FIELD_PATTERNS.batch.exec(line.folded)?.[1]
  const validUntil = entry('validUntil')
  const validFrom = entry('validFrom')
  const holder = entry('issuedTo')
  const travelDoc = entry('travelDoc')
  // Joined with the next line, so that a "NO." at the end of one line finds its digits on the
  // next.
  const head = [line, lines[index + 1]].map(headLine => headLine?.folded).join(' ')
  const serial = index < HEAD_LINES ? ICVP_FIELD_PATTERNS.serial.exec(head)?.[1] : null
  const findings: (Finding | null)[] = [
    name && ['fullName', nameIn(name, NOT_A_NAME, /^(?:\[NAME\]|NAME\b)/i), name.raw, 0.6],
    dob && ['dateOfBirth', parsePrintedDate(dob.value, 'dob')?.iso, dob.raw, 0.6],
    sex && ['sex', sexFromWord(sex.folded), sex.raw, 0.6],
    nationality && nationalityIn(nationality),
    idDoc && ['documentNumber', printedNumber(idDoc.folded), idDoc.raw, 0.5],
    ['vaccineBatch', batch === 'NUMBER' ? null : batch, line.printed, 0.5],
    validUntil && validityIn(validUntil),
    validFrom && ['validFrom', parsePrintedDate(validFrom.value)?.iso, validFrom.raw, 0.5],
    holder && [
      'fullName',
      nameIn(holder, NOT_A_HOLDER, /^D[EÉ]LIVR[EÉ]\s*[AÀ]/i),
      holder.raw,
      0.55,
    ],
    travelDoc && ['documentNumber', printedNumber(travelDoc.folded), travelDoc.raw, 0.5],
    ['certificateNumber', serial?.replace(/\s/g, ''), line.printed, 0.5],
  ]
  // Drops the fields whose label gave no entry; a finding with an empty value passes.
  return findings.filter(finding => finding !== null)
}

/** What is filled in beside the labels of a vaccination certificate, from its top down. */
export const certificateEntries = (lines: PageLine[]): Finding[] => lines.flatMap(entriesOfLine)

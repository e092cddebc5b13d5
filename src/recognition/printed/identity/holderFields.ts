import { poeYear } from '../../poeClock'
import { collapseBlanks } from '../../textMatching'
import { LABEL_PATTERNS } from '../data/labelPatterns'
import { PRINTED_SEX_WORDS } from '../data/sexWords'
import { findLabelledValue, linesBelow } from '../labelledValue'
import { findLabelledDate, parsePrintedDate } from '../printedDate'
import type { PrintedPage } from '../printedPage'
import type { PrintedIdentityReading } from './printedReading'

/**
 * A name in capitals, up to the first number and without what is no Latin letter; null when too
 * little or too much is left.
 */
function cleanPrintedName(text: string | null): string | null {
  const [beforeNumber = ''] = (text ?? '').split(/\S*\d\S*\d/)
  const name = collapseBlanks(beforeNumber.replace(/[^\p{Script=Latin}'’-]/gu, ' '))
  return name.length >= 2 && name.length <= 60 ? name.toUpperCase() : null
}

export function readNames(reading: PrintedIdentityReading, page: PrintedPage) {
  const { draft } = reading
  const nameUnder = (label: RegExp) => cleanPrintedName(findLabelledValue(page, label))
  const surname = nameUnder(LABEL_PATTERNS.surname)
  const givenNames = nameUnder(LABEL_PATTERNS.given) ?? nameUnder(LABEL_PATTERNS.postnom)
  // Both labels may stand above the whole name.
  if (surname !== givenNames) Object.assign(draft, { surname, givenNames })
  else draft.fullName = surname ?? nameUnder(LABEL_PATTERNS.names)
  reading.score += (draft.surname ? 2 : 0) + (draft.givenNames ? 2 : 0) + (draft.fullName ? 1 : 0)
}

/** Words that mean a sex wherever they stand. */
const SEX_WORD = /\b(?:MALE|FEMALE|MASCULINO?|FEMININO?|FÉMININ|MWANAUME|MWANAMKE)\b/

/** The labelled sex holds over the number's, and that over a word found anywhere. */
export function readSex(reading: PrintedIdentityReading, page: PrintedPage) {
  const { draft } = reading
  const [word = ''] = findLabelledValue(page, LABEL_PATTERNS.sex)?.split(/[\s/|]/) ?? []
  const labelled = PRINTED_SEX_WORDS.get(word.toUpperCase())
  if (labelled) reading.score += 1
  draft.sex =
    labelled ?? draft.sex ?? PRINTED_SEX_WORDS.get(SEX_WORD.exec(page.upper)?.[0] ?? '') ?? null
}

/** In years: any younger date may be that of the paper's issue. */
const LONGEST_VALIDITY = 10

/** The first date that belongs to no other label. */
function unlabelledBirthDate({ lines, foldedLines }: PrintedPage): string | undefined {
  const { issue, expiry } = LABEL_PATTERNS
  const claimed = lines.flatMap((line, index) => {
    const folded = foldedLines[index] ?? ''
    if (!issue.test(folded) && !expiry.test(folded)) return []
    return parsePrintedDate(line) ? [line] : linesBelow(lines, index).values
  })
  return lines
    .filter(line => !claimed.includes(line))
    .map(line => parsePrintedDate(line, 'dob'))
    .find(date => date && date.year < poeYear() - LONGEST_VALIDITY)?.iso
}

export function readDates(reading: PrintedIdentityReading, page: PrintedPage) {
  const { draft } = reading
  const expiry = findLabelledDate(page.foldedLines, LABEL_PATTERNS.expiry, 'expiry')
  if (expiry) {
    draft.dateOfExpiry = expiry.iso
    reading.score += 1
  }
  if (draft.dateOfBirth) return

  const labelled = findLabelledDate(page.foldedLines, LABEL_PATTERNS.dob, 'dob')
  if (labelled) {
    draft.dateOfBirth = labelled.iso
    reading.score += 2
  } else if (draft.extra.birthYearHint) {
    draft.dateOfBirth = `${draft.extra.birthYearHint}-00-00`
    draft.notes.push('Birth year inferred from the ID number; day and month unknown.')
  } else {
    draft.dateOfBirth = unlabelledBirthDate(page) ?? null
    if (draft.dateOfBirth)
      draft.notes.push('Date of birth taken from an unlabelled date — confirm.')
  }
}

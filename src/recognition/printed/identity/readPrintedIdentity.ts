import { UNKNOWN_DOCUMENT } from '../data/documentKinds'
import { printedPage } from '../printedPage'
import { readDates, readNames, readSex } from './holderFields'
import { readNationality } from './nationality'
import { readLabelledNumber, readPassportNumber, readSchemeNumber } from './otherNumbers'
import { type PrintedIdentityReading, readHeaders } from './printedReading'
import { readRegionalNumber } from './regionalNumbers'

/**
 * The document and its holder in the lines of one photo, or null when they identify nobody. Where
 * the lines give no number, `placedNumber` counts: what stands beside or below a number's label.
 */
export function readPrintedIdentity(
  lines: readonly string[],
  placedNumber?: string,
): PrintedIdentityReading | null {
  const page = printedPage(lines)
  const reading = readHeaders(page)
  const { draft } = reading

  readRegionalNumber(reading, page)
  if (!draft.documentNumber) readPassportNumber(reading, page)
  if (!draft.documentNumber && !draft.personalNumber) readSchemeNumber(reading, page)
  if (!draft.documentNumber) readLabelledNumber(reading, page, placedNumber)
  readNames(reading, page)
  readSex(reading, page)
  readDates(reading, page)
  readNationality(reading, page)

  // Headers and numbers both give a category.
  if (draft.category === 'none') {
    if (!draft.surname && !draft.fullName) return null
    draft.category = UNKNOWN_DOCUMENT.category
    draft.docLabel = UNKNOWN_DOCUMENT.label
  }
  if (!draft.documentNumber) {
    draft.notes.push('No document number found — photo kept as evidence.')
  } else if (draft.category === 'passport') {
    draft.notes.push(
      'Passport number read from the printed page; scan the MRZ for a validated read.',
    )
  }
  return reading
}

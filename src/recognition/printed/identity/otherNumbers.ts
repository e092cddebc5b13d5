import type { DocumentCategory } from '../../identityDraft'
import { issuerNumberPattern } from '../../mrz/issuerNumberPattern'
import { findNationalIdNumbers, type IdNumberMatch } from '../../numbers/findNationalIdNumbers'
import { compactIdNumber } from '../../numbers/idNumberScheme'
import { foldForMatching } from '../../textMatching'
import { LABEL_PATTERNS } from '../data/labelPatterns'
import { findLabelledValue, labelledTexts } from '../labelledValue'
import { IN_DOUBT, printedNumber } from '../printedNumber'
import type { PrintedPage } from '../printedPage'
import { type PrintedIdentityReading, setDocumentNumber, setPersonalNumber } from './printedReading'

/** A run without a digit is a word of the document, the same for all its holders. */
const runsWithDigit = (text: string, run: RegExp) =>
  (text.match(run) ?? []).filter(found => /\d/.test(found))

/** Seeks a passport's number by the form that its issuer is known to print. */
export function readPassportNumber(reading: PrintedIdentityReading, page: PrintedPage) {
  const { issuer, kind, digitsJoined } = page
  if (!issuer || kind?.category !== 'passport') return
  const form = issuerNumberPattern(issuer.a3, 'P')
  const number = runsWithDigit(digitsJoined, /[A-Z0-9]{5,12}/g).find(run => form?.pattern.test(run))
  if (number) setDocumentNumber(reading, { number, label: kind.label, points: 5 })
}

/** Documents that have a number of their own beside their holder's national one. */
const NUMBERED_APART: DocumentCategory[] = [
  'driving_licence',
  'passport',
  'visa',
  'residence_permit',
  'refugee_document',
  'travel_document',
]

/** The numbers that a check, a distinct form or a label speaks for. */
function credibleNumbers(page: PrintedPage): IdNumberMatch[] {
  const { idNo } = LABEL_PATTERNS
  const labelledLines = page.foldedLines.filter(line => idNo.test(line))
  const labelledValue = foldForMatching(findLabelledValue(page, idNo) ?? '')
  const underLabel = compactIdNumber([labelledValue, ...labelledLines].join(' '))
  return findNationalIdNumbers(page.digitsJoined, page.issuer?.a3 ?? null).filter(
    ({ scheme, number }) => scheme.checksum || scheme.alone || underLabel.includes(number),
  )
}

function ambiguityNote(number: string, matches: IdNumberMatch[]): string {
  const issuers = matches
    .filter(match => match.number === number)
    .map(({ scheme }) => scheme.a3s.join('/'))
  const list = [...new Set(issuers)].join(', ')
  return `Number format matches several countries (${list}) — confirm the issuing country.`
}

/** Seeks a national number by the schemes of the world's states. */
export function readSchemeNumber(reading: PrintedIdentityReading, page: PrintedPage) {
  const matches = credibleNumbers(page)
  const match = matches.find(({ ambiguous }) => !ambiguous) ?? matches[0]
  if (!match) return
  const { draft } = reading
  const { scheme, number } = match
  const found = { number, label: scheme.name, state: match.a3 }
  if (scheme.category === 'national_id' && NUMBERED_APART.includes(draft.category)) {
    setPersonalNumber(reading, { ...found, points: scheme.checksum ? 3 : 1 })
  } else {
    setDocumentNumber(reading, { ...found, points: scheme.checksum ? 7 : 4 })
  }
  draft.dateOfBirth ??= match.dob
  draft.sex ??= match.sex
  Object.assign(draft.extra, match.extra, { idScheme: scheme.id })
  if (scheme.checksum) draft.checks[scheme.id] = true
  if (match.ambiguous) draft.notes.push(ambiguityNote(number, matches))
}

/** Empty when it is in doubt: then no other number takes its place. */
function numberUnder(page: PrintedPage, label: RegExp): string | undefined {
  for (const { likely, near } of labelledTexts(page, label)) {
    if (likely.some(text => text.includes(IN_DOUBT))) return ''
    const alone = near.filter(text => !text.replace(/^([A-Z]{1,3}) (?=\d)/, '$1').includes(' '))
    const [number] = [...likely, ...alone].flatMap(text => printedNumber(text) ?? [])
    if (number) return number
  }
  return undefined
}

/**
 * Takes a number of any form that stands under a label, a passport's only for want of another. Where
 * the lines give none, `placedNumber` counts.
 */
export function readLabelledNumber(
  reading: PrintedIdentityReading,
  page: PrintedPage,
  placedNumber?: string,
) {
  const { issuer, kind } = page
  const { idNo, ownNo, passportNo } = LABEL_PATTERNS
  const title = kind ?? issuer
  const ofDocument = title ? [idNo, ownNo, passportNo] : [idNo]
  const labels = kind?.category === 'passport' ? [passportNo] : ofDocument
  const [found] = labels.flatMap(label => numberUnder(page, label) ?? [])
  // Without a title, a number beside any label may be that of a receipt.
  const number = found ?? (title ? placedNumber : undefined)
  const personalNumber = compactIdNumber(reading.draft.personalNumber ?? '')
  if (number && compactIdNumber(number) !== personalNumber) {
    setDocumentNumber(reading, { number, label: title?.label ?? 'Document number', points: 2 })
  }
}

import { alpha2ForStateCode, canonicalStateCode } from '@/reference/states'
import { type DocumentCategory, emptyIdentityDraft, type IdentityDraft } from '../identityDraft'
import { type DateKind, parsePrintedDate } from '../printed/printedDate'
import { collapseBlanks } from '../textMatching'

/** What every decoder starts from. No signature is checked on the phone, so nothing is proven. */
export function barcodeDraft(
  docLabel: string,
  category: DocumentCategory,
  rawFormat: string,
  rawPayload: string | null,
): IdentityDraft {
  return {
    ...emptyIdentityDraft(),
    source: 'barcode',
    confidence: 'unverified',
    category,
    docLabel,
    rawFormat,
    rawPayload,
  }
}

/** Gives the draft back; an empty code leaves it as it is. */
export function setIssuingState(draft: IdentityDraft, code: string): IdentityDraft {
  const issuingState = canonicalStateCode(code)
  if (!issuingState) return draft
  return Object.assign(draft, { issuingState, issuingA2: alpha2ForStateCode(code) })
}

export const upperOrNull = (text: string) => text.toUpperCase() || null

export const normalizeNameText = (text = '') => upperOrNull(collapseBlanks(text))

/** The texts that are there, joined. */
export const joinStated = (texts: (string | undefined)[], separator: string) =>
  texts.filter(Boolean).join(separator)

export const isoOfPrinted = (text: string | undefined, kind: DateKind) =>
  parsePrintedDate(text, kind)?.iso ?? null

/** The date of which only the year is known; null unless the text is four digits. */
export const yearOnlyDate = (year = '') => (/^\d{4}$/.test(year) ? `${year}-00-00` : null)

/** Any value that is neither of the two stands for X; no value stands for none. */
export function sexOf(
  value: string | undefined,
  male = /^m/i,
  female = /^f/i,
): IdentityDraft['sex'] {
  if (!value) return null
  if (male.test(value)) return 'M'
  return female.test(value) ? 'F' : 'X'
}

/** For formats that write the sex as a letter, or as 1 and 2 (ISO/IEC 5218). */
export const sexOfCode = (value: string | undefined) => sexOf(value, /^(?:1$|m)/i, /^(?:2$|f)/i)

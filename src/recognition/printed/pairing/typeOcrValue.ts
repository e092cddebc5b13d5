/*
 * Sorts a printed text into one kind of value and brings it into that kind's normal form in the
 * same step. Each test gets the trimmed text and its folded copy and returns the normal form, or
 * undefined to pass the text on. The tests run in a fixed order and overlap, so moving one can
 * change the type of a text that several would accept. A text that none accepts is plain text with
 * a null norm.
 */
import { collapseBlanks, foldForMatching } from '../../textMatching'
import { SEX_WORDS } from '../data/sexWords'
import { detectIssuer } from '../detectIssuer'
import { parsePrintedDate } from '../printedDate'
import { OTHER_SCRIPTS } from './fieldLabel'

export type OcrValueType =
  'mrz' | 'sex' | 'date' | 'phone' | 'email' | 'docno' | 'number' | 'country' | 'name' | 'text'

export interface TypedValue {
  type: OcrValueType
  /** The value in the normal form of its type; plain text has none. */
  norm: string | null
}

/** Gives the normal form of a text that is of its type. */
type TypeTest = (text: string, folded: string) => string | undefined

const NO_LETTER = new RegExp(`[^A-Z${OTHER_SCRIPTS}-]`)

const digitCount = (text: string) => text.replace(/\D/g, '').length

const asZoneLine: TypeTest = text => {
  // Blanks inside the line are dropped before its length is checked.
  const line = text.replace(/\s/g, '')
  return text.includes('<<') && /^[A-Z0-9<]{28,46}$/.test(line) ? line : undefined
}

const asSex: TypeTest = (text, folded) => {
  if (folded.length > 12 || digitCount(text) > 0) return undefined
  return SEX_WORDS.get(folded.split(NO_LETTER).join(''))
}

const asDate: TypeTest = text =>
  text.length <= 24 && digitCount(text) >= 4 ? parsePrintedDate(text)?.iso : undefined

const asPhone: TypeTest = text => {
  const digits = digitCount(text)
  // Needs at least one character that is no digit; a leading plus is enough.
  const isGrouped = /^\+?\d[\d\s()-]{6,18}\d$/.test(text) && digits < text.length
  return isGrouped && digits >= 7 && digits <= 15 ? text.replace(/[^\d+]/g, '') : undefined
}

const asEmail: TypeTest = text =>
  /^[\w.+-]+@[\w-]+\.[\w.]+$/.test(text) ? text.toLowerCase() : undefined

const asDocumentNumber: TypeTest = text => {
  // Five to 25 characters in all, with at least one digit.
  const isCode = /^[A-Z0-9][A-Z0-9/ .-]{4,24}$/.test(text) && digitCount(text) > 0
  // Slashes and hyphens stay: AB 708.264 becomes AB708264, but 0402/113.245 becomes 0402/113245.
  return isCode && !/\s[A-Z]{3,}\s/.test(text) ? text.replace(/[\s.]/g, '') : undefined
}

const asNumber: TypeTest = text => (/^\d+$/.test(text) ? text : undefined)

const asCountry: TypeTest = (_, folded) =>
  folded.length <= 40 ? detectIssuer([folded])?.a3 : undefined

const asName: TypeTest = text => {
  const name = collapseBlanks(text)
  // Words are counted after runs of blanks are collapsed, so double spacing does not add to the
  // five.
  const isName = /^\p{Lu}[\p{Lu}\p{M}'’ -]{1,60}$/u.test(text) && name.split(' ').length <= 5
  return isName ? name : undefined
}

/** The first that holds decides. */
const TYPE_TESTS: [OcrValueType, TypeTest][] = [
  ['mrz', asZoneLine],
  ['sex', asSex],
  ['date', asDate],
  ['phone', asPhone],
  ['email', asEmail],
  ['docno', asDocumentNumber],
  ['number', asNumber],
  ['country', asCountry],
  ['name', asName],
]

/** What kind of value a text is, by its look alone. */
export function typeOcrValue(printed: string): TypedValue {
  const text = printed.trim()
  const folded = foldForMatching(text)
  for (const [type, test] of TYPE_TESTS) {
    const norm = test(text, folded)
    // An empty normal form counts as no match.
    if (norm) return { type, norm }
  }
  return { type: 'text', norm: null }
}

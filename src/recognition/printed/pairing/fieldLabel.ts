import { collapseBlanks, foldForMatching } from '../../textMatching'
import { FIELD_LABELS } from '../data/fieldLabels'
import { OF_OTHERS } from '../data/labelPatterns'
import { leadingLabelLength, valueBehind } from '../labelTail'

/** Greek, Cyrillic, Hebrew, Arabic, Thai and Ethiopic, for use inside a character class. */
export const OTHER_SCRIPTS = '\\u0370-\\u04ff\\u0590-\\u06ff\\u0e00-\\u0e7f\\u1200-\\u137f'

const PUNCTUATION = new RegExp(`[^A-Z0-9'°º${OTHER_SCRIPTS}]`)

/** Each label, folded and without punctuation, with its field. */
const LABEL_WORDS = new Map<string, string>()
for (const [key, labels] of Object.entries(FIELD_LABELS)) {
  for (const label of labels) {
    const word = collapseBlanks(foldForMatching(label).split(PUNCTUATION).join(' '))
    if (!LABEL_WORDS.has(word)) LABEL_WORDS.set(word, key)
  }
}
const LONGEST_WORD = Math.max(...Array.from(LABEL_WORDS.keys(), word => word.length))

/** The longest label at the start that one of the separators, or the end of the text, follows. */
function leadingLabel(text: string, separators: string) {
  const folded = foldForMatching(text).replaceAll('’', "'")
  for (let length = Math.min(folded.length, LONGEST_WORD); length > 0; length -= 1) {
    const isWordEnd = length === folded.length || separators.includes(folded.charAt(length))
    const key = isWordEnd && LABEL_WORDS.get(folded.slice(0, length).replaceAll('-', ' '))
    if (!key) continue
    const behind = valueBehind(text.slice(length))
    // N° DE LA CARTE is a label and no more.
    const isNumbered = /^N(?:[O°º]|UMERO)?$/.test(folded.slice(0, length))
    const rest = isNumbered && !/\d/.test(behind) ? '' : behind
    return { key: OF_OTHERS.test(folded.slice(length)) ? null : key, length, rest }
  }
  return null
}

/** As on driving licences: 4a. Date of issue. */
const NUMBERING = /^\d{1,2}[a-d]?[.)]\s*/i

/** Of a label whose second language is the known one. */
const FIRST_LANGUAGE = /^\p{L}[\p{L} '’]{1,24}\s*\/\s*(?=\p{L})/u

/** As on certificates: Child's full name. */
const OWNER = /^(?:child|minor|holder|bearer|applicant)['’]s\s+/i

export interface FieldLabel {
  /** Null for a label that is in no dictionary. */
  key: string | null
  /** As printed. */
  label: string
  /** What follows it in the same text. */
  rest: string
}

const matchLabelPrefix = (text: string) => leadingLabel(text, ': /(')

/** The label that a text begins with, together with its translation as in SURNAME / NOM. */
export function matchFieldLabel(text: string): FieldLabel | null {
  const [before = ''] = NUMBERING.exec(text) ?? OWNER.exec(text) ?? FIRST_LANGUAGE.exec(text) ?? []
  // A bar or semicolon behind a label is a misread colon.
  const labelAt = (start: number) => {
    const found = leadingLabel(text.slice(start), ':|; /.(')
    return found && { ...found, length: start + found.length }
  }
  const first = labelAt(0) ?? (before ? labelAt(before.length) : null)
  if (!first) return null
  const { key, length } = first
  const second = matchLabelPrefix(first.rest)
  const { rest } = second?.key === key ? second : first
  const printed = text.slice(0, text.length - rest.length).trim()
  const isContinued = /[^\s:|;./-]/.test(printed.slice(length))
  return { key, label: isContinued ? printed : text.slice(0, length), rest }
}

/** A short text that ends in a colon. */
const looksLikeLabel = (text: string) => /^\p{L}[\p{L} .'’]{1,24}:$/u.test(text.trim())

/** Labels that name no field here, yet stand beside those that do. */
const OTHER_LABEL = new RegExp(
  `^(?:${[
    "(?:PLACE|COUNTRY|DATE|DATA|LIEU|PAYS|LOCAL|PAIS) (?:OF|DE|DU|D['’]|AND|ET|E) [^:\\d]*",
    '(?:HOME )?VILLAGE|DISTRICT|PROVINCE|CHIEF|TRIBE|WARD|CONSTITUENCY|POLLING STATION',
    'LIEU|TYPE|TIPO|CATEGORIES|WHERE BORN|RELATIONSHIP|STATUS|STATUT|RESIDENCIA|LIEN DE PARENTE|PARENTESCO',
    '.*(?<![A-Z])(?:NO|NUMBER|N[°º]|DATE)',
  ].join('|')})[.:]?$`,
)

/** A text that is nothing but a label. */
export function isBareLabel(text: string): boolean {
  const folded = foldForMatching(text)
  const length = leadingLabelLength(folded)
  return (
    matchFieldLabel(text)?.rest === '' ||
    (length > 0 && valueBehind(folded.slice(length)) === '') ||
    looksLikeLabel(text) ||
    OTHER_LABEL.test(folded)
  )
}

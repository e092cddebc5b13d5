import { foldForMatching } from '../../textMatching'
import {
  HOLDERS,
  NAMES_OF_PEOPLE,
  OTHER_PEOPLE,
  PEOPLE_BY_LABEL,
  RELATIONS,
} from '../data/otherPeople'
import { firstLabelStart, leadingLabelLength, valueBehind } from '../labelTail'

const anyOf = (words: string[]) => `(?:${words.join('|')})`

const people = [...OTHER_PEOPLE, `(?<byLabel>${PEOPLE_BY_LABEL.join('|')})`]
/** A whole word or phrase. SPOUSE VISA names the holder's own paper. */
const PERSON = new RegExp(
  `(?<![A-Z])(?:(?<relation>${anyOf(RELATIONS)})|${anyOf(people)}S?(?:'S?)?)` +
    '(?![A-Z]| (?:VISA|PERMIT|PASS|CARD|COPY)(?![A-Z]))',
  'g',
)
const NAME = new RegExp(`^${anyOf(NAMES_OF_PEOPLE)}$`)
/** But "holder of NRC 123456/78/1" goes on about whom the text is about. */
const HOLDER = new RegExp(`(?<![A-Z])${anyOf(HOLDERS)}(?:'S)?(?![A-Z]| (?:OF|D[EUOA])(?![A-Z]))`)

/** "of the", "du", "da": what ties a label to a person. */
const OF =
  /(?<![A-Z])(?:OF(?: THE| HIS| HER)?|D[UOA]S?|DE(?: LA| SON| SA| SEU| SUA)?|DEL|DE L'|L['AE]|[YWZ]A|CHA)\s*$/

/** Words, signs and numbering that say nothing more than whose part begins. */
const HEADING_WORDS = new RegExp(
  `(?<![A-Z])(?:${[
    'PARTICULARS|DETAILS|INFORMATIONS?|DATA|IDENTITY|IDENTITE|RENSEIGNEMENTS|DADOS|IDENTIFICACAO',
    'ABOUT|SECTION|PART|NATURAL|BIOLOGICAL|LEGAL|OF|THE|AND|DU|DES?|L[AE]S?|SUR|ET|D[OA]S?',
    '[A-Z]|[IVX]+',
  ].join('|')})(?![A-Z])|[^A-Z0-9]|(?<!\\d)\\d(?!\\d)`,
  'g',
)
const isHeadingText = (folded: string) =>
  folded.replace(PERSON, '').replace(HEADING_WORDS, '') === ''

export interface PersonMention {
  /** Where that person's part of the text begins. */
  start: number
  /** Names the person and no field of theirs. */
  isHeading: boolean
  /** How many people it names at least: each has one name. */
  people: number
  /** Whether the text gives something for them, and is more than a label. */
  hasValue: boolean
  /** A word by itself, which may answer a label: RELATIONSHIP, say. */
  isWord: boolean
  /** A word in capitals that is a name too. */
  mayBeName: boolean
}

const withoutSigns = (text: string) => text.replace(/^[\s:.,;)/-]+/, '')
const LONGEST_LABEL = 40

/** What stands behind the word for a person: more of the label, then the value. */
function splitLabel(after: string, isOwner: boolean): { label: string; value: string } {
  const colon = after.indexOf(':')
  const beforeColon = after.slice(0, Math.max(colon, 0))
  if (colon >= 0 && colon <= LONGEST_LABEL && !/\d/.test(beforeColon)) {
    return { label: beforeColon, value: withoutSigns(after.slice(colon)) }
  }
  const text = withoutSigns(after)
  const length = leadingLabelLength(text)
  if (length > 0) return { label: text.slice(0, length), value: valueBehind(text.slice(length)) }
  // FATHER'S OCCUPATION is a label that no table knows, and FATHER / PÈRE is one in two languages.
  const isLabel = (isOwner && !/\d/.test(text)) || isHeadingText(text)
  return isLabel ? { label: text, value: '' } : { label: '', value: text }
}

function isBareLabelText(folded: string): boolean {
  const text = folded.trim()
  const length = leadingLabelLength(text)
  return length > 0 && valueBehind(text.slice(length)) === ''
}

/** Whether what stands before the word is a label that asks for that person's field. */
function isLabelOf(clause: string, after: string): boolean {
  if (/\(\s*$/.test(clause) || isBareLabelText(clause)) return true
  // AVENUE DE LA MERE PATRIE is no label; BI DO PAI 001234567 begins with one that no table knows.
  const isFollowed = /^[\s:)]*(?:[A-Z]{0,3}\d|$)/.test(after) || after.includes(':')
  return OF.test(clause) && (isFollowed || firstLabelStart(clause) >= 0)
}

/** Where a label begins that ends a clause, behind the value of another one. */
function labelStartIn(clause: string): number {
  const start = firstLabelStart(clause)
  return start >= 0 ? start : clause.search(/\S+\s+\S+\s*$/)
}

function mentionAt(text: string, folded: string, match: RegExpExecArray): PersonMention | null {
  const [word] = match
  const { relation, byLabel } = match.groups ?? {}
  const before = folded.slice(0, match.index)
  const after = folded.slice(match.index + word.length)
  const clauseStart = before.lastIndexOf(':') + 1
  const clause = before.slice(clauseStart)

  const isOwner = /'S?$/.test(word)
  const isFirst = isHeadingText(clause)
  const isTied = isLabelOf(clause, after)
  // The answer to another label: a relationship, or a surname.
  if (isFirst && clauseStart > 0 && !isTied) return null

  const { label, value } = splitLabel(after, isOwner)
  const isLabel = isTied || isOwner || label !== '' || /^\s*[:)]/.test(after)
  const isParent =
    !byLabel || (/^(?:PAI|MAE)$/.test(word) && (value === '' || !text.includes(word)))
  if (!relation && !isLabel && !(isFirst && isParent)) return null

  const labelStart = clauseStart > 0 ? labelStartIn(clause) : 0
  return {
    start: isFirst || isTied ? clauseStart + Math.max(labelStart, 0) : match.index,
    isHeading: isHeadingText(label) && (isFirst || !isTied),
    people: (folded.match(PERSON) ?? []).length + Number(/[^'S]S'?$/.test(word)),
    hasValue: value !== '' || (/\(\s*$/.test(clause) && !isBareLabelText(clause.replace('(', ''))),
    isWord: word === folded,
    mayBeName: NAME.test(text),
  }
}

/** The part of a text that belongs to somebody else than the holder. */
export function otherPersonIn(text: string): PersonMention | null {
  const folded = foldForMatching(text).replaceAll('’', "'")
  for (const match of folded.matchAll(PERSON)) {
    const mention = mentionAt(text, folded, match)
    if (mention) return mention
  }
  return null
}

/** Whether a label asks for the holder. */
export const namesHolder = (folded: string) => HOLDER.test(folded) && !/SIGN/.test(folded)

/** A text that is only the heading of the holder's part. */
export function isHolderHeading(text: string): boolean {
  const folded = foldForMatching(text).replaceAll('’', "'")
  return HOLDER.test(folded) && isHeadingText(folded.replace(HOLDER, ''))
}

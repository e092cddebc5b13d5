import { foldForMatching } from '../../textMatching'
import {
  HOLDERS,
  NAMES_OF_PEOPLE,
  OTHER_PEOPLE,
  PEOPLE_OR_NAMES,
  RELATIONS,
} from '../data/otherPeople'
import { firstLabelStart, leadingLabelLength, valueBehind } from '../labelTail'

const anyOf = (words: string[]) => `(?:${words.join('|')})`

const PERSON = new RegExp(
  `(?<![A-Z])(?:(?<relation>${anyOf(RELATIONS)})|(?:${anyOf(OTHER_PEOPLE)}|(?<name>${anyOf(PEOPLE_OR_NAMES)}))S?(?:'S?)?)(?![A-Z]| (?:VISA|PERMIT|PASS|CARD|COPY)(?![A-Z]))`,
  'g',
)
const NAME = new RegExp(`^${anyOf(NAMES_OF_PEOPLE)}$`)
const HOLDER = new RegExp(`(?<![A-Z])${anyOf(HOLDERS)}(?:'S)?(?![A-Z])`)

/** "of the", "du", "da": what a label ties to a person. */
const OF =
  /(?:^|[^A-Z])(?:OF(?: THE| HIS| HER)?|D[UOA]S?|DE(?: LA| SON| SA| SEU| SUA)?|DEL|DE L'|L['AE]|[YWZ]A|CHA)\s*$/
/** Words and numbering that say nothing more than whose part begins. */
const HEADING_WORDS = new RegExp(
  `(?<![A-Z])(?:${[
    'PARTICULARS|DETAILS|INFORMATIONS?|DATA|IDENTITY|IDENTITE|RENSEIGNEMENTS|DADOS|IDENTIFICACAO',
    'ABOUT|SECTION|PART|NATURAL|BIOLOGICAL|LEGAL|OF|THE|AND|DU|DES?|LA|LE|LES|L|SUR|ET|D[OA]S?|E|O|A',
    '[A-Z]|[IVX]+',
  ].join('|')})(?![A-Z])|[^A-Z0-9]`,
  'g',
)
const isHeadingText = (folded: string) => folded.replace(HEADING_WORDS, '') === ''

/** Nothing but a label. */
function isBareLabelText(folded: string): boolean {
  const text = folded.trim()
  const length = leadingLabelLength(text)
  return length > 0 && valueBehind(text.slice(length)) === ''
}

const isLabelled = (folded: string) => folded.includes(':') || firstLabelStart(folded) >= 0

/** Where the label begins that a clause ends with; its beginning is the value of another one. */
function labelStartIn(clause: string): number {
  const start = firstLabelStart(clause)
  return start >= 0 ? start : clause.search(/\S+\s+\S+\s*$/)
}

export interface PersonMention {
  /** Where that person's part of the text begins. */
  start: number
  /** Names the person and no field of theirs, as a heading does. */
  isHeading: boolean
  /** How many people it names at least: each has one name. */
  people: number
  /** Whether the text gives something for them, and is more than a label. */
  hasValue: boolean
  /** A word by itself, which may be the value of a label: of RELATIONSHIP, say. */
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
  const isLabel = (isOwner && !/\d/.test(text)) || isHeadingText(text.replace(PERSON, ''))
  return isLabel ? { label: text, value: '' } : { label: '', value: text }
}

function mentionAt(text: string, folded: string, match: RegExpExecArray): PersonMention | null {
  const [word] = match
  const { relation, name } = match.groups ?? {}
  const end = match.index + word.length
  const before = folded.slice(0, match.index)
  const clauseStart = before.lastIndexOf(':') + 1
  const clause = before.slice(clauseStart)
  const after = folded.slice(end)

  const isOwner = /'S?$/.test(word)
  const isFirst = isHeadingText(clause)
  const isInBrackets = /\(\s*$/.test(clause)
  // AVENUE DE LA MERE PATRIE is no label.
  const isOfPerson =
    OF.test(clause) && (/^[\s:)]*(?:\d|[A-Z]{1,3}\d|$)/.test(after) || isLabelled(folded))
  const isTied = isOfPerson || isInBrackets || isBareLabelText(clause)
  // A relationship to somebody else, or a surname.
  if (isFirst && clauseStart > 0 && !OF.test(clause)) return null

  const { label, value } = splitLabel(after, isOwner)
  const isLabel = isTied || isOwner || label !== '' || /^\s*[:)]/.test(after)
  const isWritten = text.slice(match.index, end) !== word
  const startsPart = isFirst && (!name || isWritten || value === '')
  if (!relation && !isLabel && !startsPart) return null

  const labelStart = clauseStart > 0 ? labelStartIn(clause) : 0
  const isWholeClause = isFirst || isTied
  return {
    start: isWholeClause ? clauseStart + labelStart : match.index,
    isHeading: isHeadingText(label.replace(PERSON, '')) && (isFirst || !isTied),
    people: (folded.match(PERSON) ?? []).length + Number(/[^'S]S'?$/.test(word)),
    hasValue: value !== '' || (isInBrackets && !isBareLabelText(clause)),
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

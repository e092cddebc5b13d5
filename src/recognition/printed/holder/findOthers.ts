import { poeYear } from '../../poeClock'
import { foldForMatching } from '../../textMatching'
import { parsePrintedDate } from '../printedDate'
import { type FieldKind, fieldKindOf } from './fieldKind'
import { isHolderHeading, namesHolder, type PersonMention } from './personMention'

/** Below this age nobody has a number of their own behind a parent's name. */
const AGE_OF_CARDS = 16

/** A label with its values, or a text that has none. */
export interface Entry<Item> {
  items: Item[]
  /** Of all its items. */
  text: string
  /** Whom it mentions beside the holder. */
  person: PersonMention | null
  /** Whether it has a value, in the same text or elsewhere. */
  hasValue: boolean
  /** A heading beside the holder's own, and nothing tells whose a text below them is. */
  isMixed?: boolean
}

interface Field<Item> {
  items: Item[]
  kind: FieldKind
  folded: string
}

/** What follows the mention of somebody else. */
interface Part<Item> {
  /** Under a heading everything is that person's; behind a mere name the holder's fields may go on. */
  isSection: boolean
  /** Each has one name. */
  people: number
  fields: Field<Item>[]
}

/** At the top of a card it is the title; further down it asks for a number. */
const CARD_TITLE =
  /^(?:NATIONAL ID|DOCUMENTO|CEDULA)(?![A-Z])(?!.*(?:[:\d]|(?<![A-Z])N(?:O|UMBER|UMERO|[°º])(?![A-Z])))/

const labelOf = ({ folded }: Field<unknown>) => folded.replace(/:.*/s, '')

/** Whether a name belongs to one more person than the part is about. */
function isNextPerson({ isSection, people, fields }: Part<unknown>, name: Field<unknown>) {
  return !isSection || fields.filter(field => labelOf(field) === labelOf(name)).length >= people
}

const isChild = (birth: Field<unknown> | undefined) =>
  (parsePrintedDate(birth?.folded, 'dob')?.year ?? 0) > poeYear() - AGE_OF_CARDS

/** Tells whether a field behind the mention of somebody else is theirs. */
function ownership(own: Field<unknown>[], parts: Part<unknown>[]) {
  const ownKinds = new Set(own.map(({ kind }) => kind))
  const isRepeated = (kind: FieldKind) =>
    parts.filter(({ fields }) => fields.some(field => field.kind === kind)).length > 1
  const between = parts.flatMap(({ isSection, fields }) => (isSection ? [] : fields))
  const isMinor = isChild([...own, ...between].find(({ kind }) => kind === 'birth'))

  return ({ kind }: Field<unknown>, { isSection }: Part<unknown>): boolean => {
    if (kind === 'ownNumber') return false
    if (kind === 'issue' || kind === 'expiry') return ownKinds.has(kind)
    if (isSection || kind === 'other') return isSection
    if (ownKinds.has(kind) || isRepeated(kind)) return true
    if (kind === 'number') return isMinor || ownKinds.has('ownNumber')
    return kind === 'date' && ownKinds.has('birth')
  }
}

/** What belongs to others than the holder, of a page's entries in the order of reading. */
export function findOthers<Item>(entries: Entry<Item>[]): Set<Item> {
  const others: Item[] = []
  const own: Field<Item>[] = []
  const parts: Part<Item>[] = []
  let part: Part<Item> | null = null
  for (const { items, text, person, hasValue, isMixed } of entries) {
    const isEmptySection = part?.isSection === true && part.fields.length === 0
    if (person) {
      others.push(...items)
      const isSection = person.isHeading && !hasValue
      // Headings that stand side by side are read one after the other.
      const beside: number = part && isEmptySection ? part.people : 0
      const people = isMixed ? Number.POSITIVE_INFINITY : person.people + beside
      part = { isSection, people, fields: [] }
      parts.push(part)
      continue
    }
    if (part && isEmptySection && isHolderHeading(text)) {
      part.people = Number.POSITIVE_INFINITY
      continue
    }
    const folded = foldForMatching(text)
    const isTitle = CARD_TITLE.test(folded) && own.every(({ kind }) => kind === 'other')
    const field = { items, folded, kind: isTitle ? 'other' : fieldKindOf(folded) }
    if (
      part &&
      (namesHolder(labelOf(field)) || (field.kind === 'name' && isNextPerson(part, field)))
    ) {
      part = null
    }
    const { fields } = part ?? { fields: own }
    fields.push(field)
  }

  const isOthers = ownership(own, parts)
  const theirs = parts.flatMap(each => each.fields.filter(field => isOthers(field, each)))
  return new Set([...others, ...theirs.flatMap(({ items }) => items)])
}

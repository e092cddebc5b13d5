import { poeYear } from '../../poeClock'
import { foldForMatching } from '../../textMatching'
import { parsePrintedDate } from '../printedDate'
import { type FieldKind, fieldKindOf } from './fieldKind'
import {
  isHolderHeading,
  isPersonLabel,
  namesHolder,
  otherPersonIn,
  type PersonMention,
} from './personMention'

/** Below this age nobody has a number of their own behind a parent's name. */
const AGE_OF_CARDS = 16

interface Entry {
  /** The places of its label and its value among the texts. */
  places: number[]
  kind: FieldKind
  folded: string
}

/** What follows the mention of somebody else. */
interface Part {
  /** Under a heading everything is that person's; behind a mere name the holder's fields may go on. */
  isSection: boolean
  people: number
  entries: Entry[]
}

/** Whether a name belongs to one more person than the part is about. */
function isNextPerson({ isSection, people, entries }: Part, { folded }: Entry): boolean {
  const labelOf = (text: string) => text.split(':')[0]
  const alike = entries.filter(entry => labelOf(entry.folded) === labelOf(folded))
  return !isSection || alike.length >= people
}

const isChild = (birth: Entry | undefined) =>
  (parsePrintedDate(birth?.folded, 'dob')?.year ?? 0) > poeYear() - AGE_OF_CARDS

/**
 * Headings that stand side by side are read one after the other, and so is what stands below them:
 * beside the holder's own, nothing tells whose a text is.
 */
function isBesideHolder(texts: readonly string[], place: number): boolean {
  const before = texts[place - 1] ?? ''
  return isHolderHeading(before) || (isPersonLabel(before) && isBesideHolder(texts, place - 1))
}

/** Whether a field behind a mention of somebody else is theirs. */
function fieldOwnership(own: Entry[], parts: Part[]) {
  const ownKinds = new Set(own.map(({ kind }) => kind))
  const isRepeated = (kind: FieldKind) =>
    parts.filter(({ entries }) => entries.some(entry => entry.kind === kind)).length > 1
  const between = parts.flatMap(({ isSection, entries }) => (isSection ? [] : entries))
  const isMinor = isChild([...own, ...between].find(({ kind }) => kind === 'birth'))

  return ({ kind }: Entry, { isSection }: Part): boolean => {
    if (kind === 'ownNumber') return false
    if (kind === 'issue' || kind === 'expiry') return ownKinds.has(kind)
    if (isSection || kind === 'other') return isSection
    if (ownKinds.has(kind) || isRepeated(kind)) return true
    if (kind === 'number') return isMinor || ownKinds.has('ownNumber')
    return kind === 'date' && ownKinds.has('birth')
  }
}

/**
 * The places of the texts that belong to others than the holder, in the order of reading.
 * `valuePlaces` tells where the values of a label stand.
 */
export function othersPlaces(
  texts: readonly string[],
  valuePlaces: (place: number) => number[],
): Set<number> {
  const others = new Set<number>()
  const taken = new Set<number>()
  const own: Entry[] = []
  const parts: Part[] = []
  let part: Part | null = null
  for (const [place, text] of texts.entries()) {
    if (taken.has(place)) continue
    const isEmptySection = part?.isSection === true && part.entries.length === 0
    if (part && isEmptySection && isHolderHeading(text)) {
      part.people = Number.POSITIVE_INFINITY
      continue
    }
    const person: PersonMention | null = otherPersonIn(text)
    const isMixed = person !== null && isBesideHolder(texts, place)
    const places = [place, ...(isMixed ? [] : valuePlaces(place))]
    for (const each of places) taken.add(each)
    if (person) {
      for (const each of places) others.add(each)
      const isSection = person.isHeading && !person.hasValue && places.length === 1
      const beside: number = part && isEmptySection ? part.people : 0
      const people = isMixed ? Number.POSITIVE_INFINITY : person.people + beside
      part = { isSection, people, entries: [] }
      parts.push(part)
      continue
    }
    const folded = foldForMatching(places.map(each => texts[each]).join(' '))
    const entry = { places, folded, kind: fieldKindOf(folded) }
    const isHolders =
      namesHolder(folded) || (entry.kind === 'name' && part && isNextPerson(part, entry))
    if (isHolders) part = null
    const { entries } = part ?? { entries: own }
    entries.push(entry)
  }

  const isOthers = fieldOwnership(own, parts)
  for (const each of parts) {
    for (const entry of each.entries) {
      if (isOthers(entry, each)) for (const place of entry.places) others.add(place)
    }
  }
  return others
}

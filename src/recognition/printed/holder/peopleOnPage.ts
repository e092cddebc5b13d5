import { foldForMatching } from '../../textMatching'
import { LABEL_PATTERNS } from '../data/labelPatterns'
import { isBareLabel } from '../pairing/fieldLabel'
import { otherPersonIn, type PersonMention } from './personMention'

const { surname, given, names } = LABEL_PATTERNS
const asksForName = (text: string) =>
  [surname, given, names].some(label => label.test(foldForMatching(text)))

const asksForRelation = (text: string) =>
  /^(?:RELATION|STATUS|STATUT|TYPE|TIPO|CATEGOR|CLASS|QUALITE|LIEN|PARENTESCO|PURPOSE)/.test(
    foldForMatching(text),
  )

/** A page's texts in the order of reading, with whom each mentions beside the holder. */
export interface PeopleOnPage {
  texts: readonly string[]
  people: (PersonMention | null)[]
  /** Whether the text at a place is nothing but a label or heading. */
  isLabel: (place: number) => boolean
}

/** The label of a value: labels and what stands below them are read in the same order. */
function labelOfValue(texts: readonly string[], place: number, isLabel: (at: number) => boolean) {
  let start = place
  while (start > 0 && !isLabel(start - 1)) start -= 1
  let end = place + 1
  while (end < texts.length && !isLabel(end)) end += 1
  let first = start
  while (isLabel(first - 1)) first -= 1
  const isAlone = start - first === 1 && place === start
  return isAlone || end - start === start - first ? texts[first + place - start] : undefined
}

export function peopleOnPage(texts: readonly string[]): PeopleOnPage {
  const mentions = texts.map(otherPersonIn)
  const isLabel = (place: number) => {
    const person = mentions[place]
    return person ? !person.hasValue && !person.mayBeName : isBareLabel(texts[place] ?? '')
  }
  // PARENT is a surname under SURNAME, and WIFE an answer under RELATIONSHIP.
  const people = mentions.map((person, place) => {
    if (!person?.isWord) return person
    const label = labelOfValue(texts, place, isLabel) ?? ''
    const isValue = asksForRelation(label) || (person.mayBeName && asksForName(label))
    return isValue ? null : person
  })
  return { texts, people, isLabel: place => isLabel(place) || people[place]?.hasValue === false }
}

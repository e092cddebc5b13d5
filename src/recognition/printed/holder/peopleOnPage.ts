import { foldForMatching } from '../../textMatching'
import { LABEL_PATTERNS } from '../data/labelPatterns'
import { isBareLabel } from '../pairing/fieldLabel'
import { otherPersonIn, type PersonMention } from './personMention'

const { surname, given, names } = LABEL_PATTERNS
const asksForName = (text: string) =>
  [surname, given, names].some(label => label.test(foldForMatching(text)))

/** A page's texts in the order of reading, with whom each mentions beside the holder. */
export interface PeopleOnPage {
  texts: readonly string[]
  people: (PersonMention | null)[]
  /** Whether the text at a place is nothing but a label or heading. */
  isLabel: (place: number) => boolean
}

/** Below SURNAME, PARENT is one: as many texts follow the labels as there are labels. */
function isSurname(texts: readonly string[], place: number): boolean {
  const isLabel = (at: number) => isBareLabel(texts[at] ?? '')
  let first = place
  while (isLabel(first - 1)) first -= 1
  let end = place + 1
  while (end < texts.length && !isLabel(end) && end - place < place - first) end += 1
  const labels = texts.slice(first, place)
  const isComplete = end - place === labels.length && (end === texts.length || isLabel(end))
  return labels.some(asksForName) && isComplete
}

export function peopleOnPage(texts: readonly string[]): PeopleOnPage {
  const people = texts.map((text, place) => {
    const person = otherPersonIn(text)
    return person?.mayBeName && isSurname(texts, place) ? null : person
  })
  const isLabel = (place: number) => {
    const person = people[place]
    return person ? !person.hasValue : isBareLabel(texts[place] ?? '')
  }
  return { texts, people, isLabel }
}

import { linesBelow } from '../labelledValue'
import { type Entry, findOthers } from './findOthers'
import { type PeopleOnPage, peopleOnPage } from './peopleOnPage'
import { isHolderHeading, otherPersonIn } from './personMention'

/** A text with the part of somebody else by itself. */
export function splitAtPerson(text: string): string[] {
  const start = otherPersonIn(text)?.start ?? 0
  return start > 0 ? [text.slice(0, start).replace(/[\s,;(/-]+$/, ''), text.slice(start)] : [text]
}

/** Whether the heading of somebody else's part stands beside that of the holder's. */
function isBesideHolder(page: PeopleOnPage, line: number): boolean {
  const before = page.people[line - 1]
  return before
    ? !before.hasValue && isBesideHolder(page, line - 1)
    : isHolderHeading(page.texts[line - 1] ?? '')
}

/** Each label with the line that holds its value, as far as their order tells. */
function entriesOf(page: PeopleOnPage): Entry<number>[] {
  const { texts, people, isLabel } = page
  const taken = new Set<number>()
  return texts.flatMap((text, line): Entry<number>[] => {
    if (taken.has(line)) return []
    const person = people[line] ?? null
    const isMixed = person !== null && isBesideHolder(page, line)
    const below = isLabel(line) && !isMixed ? linesBelow(texts, line, isLabel).ownLine : null
    const value = below === null || isHolderHeading(texts[below] ?? '') ? null : below
    if (value === null) {
      return [{ items: [line], text, person, hasValue: person?.hasValue ?? false, isMixed }]
    }
    taken.add(value)
    return [{ items: [line, value], text: `${text} ${texts[value]}`, person, hasValue: true }]
  })
}

/** The lines of a page without those that belong to others than its holder. */
export function holderLines(lines: readonly string[]): string[] {
  const texts = lines.flatMap(splitAtPerson).filter(Boolean)
  const page = peopleOnPage(texts)
  if (!page.people.some(Boolean)) return texts
  const others = findOthers(entriesOf(page))
  return texts.filter((_, line) => !others.has(line))
}

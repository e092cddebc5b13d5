import { linesBelow } from '../labelledValue'
import { isBareLabel } from '../pairing/fieldLabel'
import { othersPlaces } from './othersTexts'
import { isHolderHeading, otherPersonIn } from './personMention'

/** A text with the part of somebody else by itself. */
export function splitAtPerson(text: string): string[] {
  const start = otherPersonIn(text)?.start ?? 0
  return start > 0 ? [text.slice(0, start).replace(/[\s,;(/-]+$/, ''), text.slice(start)] : [text]
}

/** The lines of a page without those that belong to others than its holder. */
export function holderLines(lines: readonly string[]): string[] {
  const texts = lines.flatMap(splitAtPerson).filter(Boolean)
  if (!texts.some(otherPersonIn)) return texts
  const others = othersPlaces(texts, place => {
    const value = isBareLabel(texts[place] ?? '') ? linesBelow(texts, place).ownLine : null
    return value === null || isHolderHeading(texts[value] ?? '') ? [] : [value]
  })
  return texts.filter((_, place) => !others.has(place))
}

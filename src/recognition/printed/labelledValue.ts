import { foldForMatching } from '../textMatching'
import { isHolderHeading } from './holder/personMention'
import { holdsLabel, leadingLabelLength, valueBehind } from './labelTail'
import { isBareLabel } from './pairing/fieldLabel'
import type { PrintedPage } from './printedPage'

const SHORTEST_VALUE = 2
/** So many lines below a label may hold its value. */
const FEWEST_LINES = 2

/**
 * The texts below a label. Labels that stand side by side are read one after the other, and so are
 * the values below them; `own` is the label's, as far as their order tells.
 */
export function linesBelow(
  lines: readonly string[],
  index: number,
  isLabel = (line: number) => isBareLabel(lines[line] ?? ''),
) {
  let first = index
  while (isLabel(first - 1)) first -= 1
  let end = index + 1
  while (isLabel(end)) end += 1

  const labels = lines.slice(first, end)
  const below = lines.slice(end, end + Math.max(labels.length, FEWEST_LINES))
  const next = below.findIndex(
    (text, line) => isLabel(end + line) || holdsLabel(foldForMatching(text)),
  )
  const values = next < 0 ? below : below.slice(0, next)
  const isComplete = values.length >= labels.length
  const isLast = index === end - 1 && values.length > 0
  const ownLine = isComplete ? end + index - first : isLast ? end : null
  return { labels, values, ownLine, own: ownLine === null ? undefined : lines[ownLine] }
}

/** SURNAME / NAMES and NOM ET PRENOM are one label, and not also that of the second field. */
const isContinuation = (before: string) =>
  /(?:[/&]|\b(?:AND|ET|E))\s*$/.test(before) && holdsLabel(before)

const isValue = (text: string) =>
  text.length >= SHORTEST_VALUE && leadingLabelLength(foldForMatching(text)) === 0

/** For each place of a label what it may name: the text behind it, the one below, all that are near. */
export function* labelledTexts({ lines, foldedLines }: PrintedPage, label: RegExp) {
  for (const [index, line] of lines.entries()) {
    const folded = foldedLines[index] ?? ''
    const match = label.exec(folded)
    if (!match || isContinuation(folded.slice(0, match.index))) continue
    const behind = valueBehind(line.slice(match.index + match[0].length))
    const { own = '', values } = linesBelow(lines, index)
    // In a table with a row for each person, CHILD stands below NAME.
    const below = isHolderHeading(own) ? '' : own
    yield { likely: [behind, below].filter(isValue), near: values }
  }
}

/** What follows a label on its line, or else stands below it. */
export function findLabelledValue(page: PrintedPage, label: RegExp): string | null {
  for (const { likely } of labelledTexts(page, label)) {
    if (likely[0]) return likely[0]
  }
  return null
}

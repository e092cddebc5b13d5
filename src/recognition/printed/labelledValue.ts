import { foldForMatching } from '../textMatching'
import { LABEL_PATTERNS } from './data/labelPatterns'
import type { PrintedPage } from './printedPage'

const ALL_LABELS = Object.values(LABEL_PATTERNS)
const SHORTEST_VALUE = 2
const LONGEST_LABEL = 24

const holdsLabel = (folded: string) => ALL_LABELS.some(label => label.test(folded))

function beginsWithLabel(text: string): boolean {
  const folded = foldForMatching(text)
  const start = folded.slice(0, LONGEST_LABEL)
  return ALL_LABELS.some(label => folded.search(label) === 0 && label.test(start))
}

/** What follows a label on its line, or else the next line when that holds no label. */
export function findLabelledValue(
  { lines, foldedLines }: PrintedPage,
  label: RegExp,
): string | null {
  for (const [index, line] of lines.entries()) {
    const match = label.exec(foldedLines[index] ?? '')
    if (!match) continue
    const behind = line.slice(match.index + match[0].length).replace(/^[\s:./-]+/, '')
    if (behind.length >= SHORTEST_VALUE && !beginsWithLabel(behind)) return behind
    const next = lines[index + 1] ?? ''
    if (next.length >= SHORTEST_VALUE && !holdsLabel(foldedLines[index + 1] ?? '')) return next
  }
  return null
}

import type { OcrBox } from '../../ocrLine'
import { isBareLabel, matchFieldLabel } from '../pairing/fieldLabel'
import { isPlacedText, lineHeightOf, neighbourOf, sortLabels } from '../pairing/placedTexts'
import { splitAtPerson } from './holderLines'
import { othersPlaces } from './othersTexts'
import { isHolderHeading, otherPersonIn } from './personMention'

/** A column that begins with the person whom it is about. */
interface Column {
  heading: OcrBox
  left: number
  right: number
}

const centreOf = ({ x, y, w, h }: OcrBox) => ({ x: x + w / 2, y: y + h / 2 })

/** Two lines that stand side by side may be shifted by as much, in line heights. */
const ROW_SHIFT = 1.1
/** So far below its heading a column begins, in line heights. */
const FIRST_ROW = 3

function isHeading({ text }: OcrBox): boolean {
  const person = otherPersonIn(text)
  return person ? person.isHeading && !person.hasValue : isHolderHeading(text)
}

const isLabelled = ({ text }: OcrBox) => isBareLabel(text) || matchFieldLabel(text) !== null

const holds = ({ heading, left, right }: Column, box: OcrBox) => {
  const { x } = centreOf(box)
  return box !== heading && box.y > heading.y && x >= left && x < right
}

/** The column under a heading; null where it is alone in its row, or has its value beside it. */
function columnUnder(heading: OcrBox, boxes: OcrBox[], lineHeight: number): Column | null {
  const { y } = centreOf(heading)
  const end = heading.x + heading.w
  const beside = boxes.filter(box => Math.abs(centreOf(box).y - y) < ROW_SHIFT * lineHeight)
  const before = beside.map(({ x, w }) => x + w).filter(boxEnd => boxEnd <= heading.x)
  const [next] = beside.filter(({ x }) => x >= end).sort((a, b) => a.x - b.x)
  const hasValue = next && !isHeading(next) && !isLabelled(next)
  if (hasValue || (before.length === 0 && !next)) return null
  const column = {
    heading,
    left: before.length > 0 ? (Math.max(...before) + heading.x) / 2 : Number.NEGATIVE_INFINITY,
    right: next ? (next.x + end) / 2 : Number.POSITIVE_INFINITY,
  }
  const [first] = boxes.filter(box => holds(column, box)).sort((a, b) => a.y - b.y)
  const isFilled = first && first.y - heading.y < FIRST_ROW * lineHeight && !isHeading(first)
  return isFilled ? column : null
}

const isInRow = (a: OcrBox, b: OcrBox) =>
  Math.abs(centreOf(a).y - centreOf(b).y) < 0.6 * Math.max(a.h, b.h)

const isAt =
  (box: OcrBox) =>
  (text: { box: OcrBox }): boolean =>
    text.box === box

/** From the top down, and from left to right. */
function inRows(boxes: OcrBox[]): OcrBox[] {
  const rows: OcrBox[][] = []
  for (const box of boxes.toSorted((a, b) => centreOf(a).y - centreOf(b).y)) {
    const [first] = rows.at(-1) ?? []
    if (first && isInRow(first, box)) rows.at(-1)?.push(box)
    else rows.push([box])
  }
  return rows.flatMap(row => row.sort((a, b) => a.x - b.x))
}

/** The boxes that each label or mention of a person takes as its values. */
function valuesOf(boxes: OcrBox[], lineHeight: number): Map<OcrBox, OcrBox[]> {
  const values = new Map<OcrBox, OcrBox[]>()
  const isOthers = ({ box }: { box: OcrBox }) => otherPersonIn(box.text) !== null
  const { labels, free: texts } = sortLabels(boxes)
  const free = texts.filter(text => !isOthers(text))
  // FATHER stands above the labels of his part, and their values are nearer to them.
  for (const label of [...labels.filter(each => !isOthers(each)), ...labels.filter(isOthers)]) {
    if (label.rest) continue
    const neighbour = neighbourOf(label, free, lineHeight)
    if (!neighbour) continue
    free.splice(free.indexOf(neighbour.value), 1)
    values.set(label.box, [neighbour.value.box])
  }
  // A person's row of a table has no labels.
  for (const box of boxes.filter(({ text }) => otherPersonIn(text))) {
    const behind = boxes.slice(boxes.indexOf(box) + 1)
    const end = behind.findIndex(other => !isInRow(box, other) || !free.some(isAt(other)))
    const row = end < 0 ? behind : behind.slice(0, end)
    values.set(box, [...new Set([...(values.get(box) ?? []), ...row])])
  }
  return values
}

export interface PageParts {
  own: OcrBox[]
  others: OcrBox[]
}

/** The texts of a page that are its holder's, and those that belong to others. */
export function splitPage(allBoxes: readonly OcrBox[]): PageParts {
  const boxes = allBoxes.flatMap(box => {
    const texts = splitAtPerson(box.text)
    return texts.length === 1 ? [box] : texts.map(text => ({ ...box, text }))
  })
  if (!boxes.some(({ text }) => otherPersonIn(text))) return { own: [...allBoxes], others: [] }

  const placed = inRows(boxes.filter(isPlacedText))
  const lineHeight = lineHeightOf(placed)
  const columns = placed
    .filter(isHeading)
    .flatMap(heading => columnUnder(heading, placed, lineHeight) ?? [])
  const columnOf = (box: OcrBox) =>
    columns.findLast(column => column.heading === box || holds(column, box)) ?? null
  const groups = [null, ...columns].map(column => placed.filter(box => columnOf(box) === column))

  const ordered = groups.flat()
  const values = new Map(groups.flatMap(group => [...valuesOf(group, lineHeight)]))
  const others = othersPlaces(
    ordered.map(({ text }) => text),
    place => (values.get(ordered[place] as OcrBox) ?? []).map(box => ordered.indexOf(box)),
  )
  const isOthers = (box: OcrBox) => others.has(ordered.indexOf(box))
  return { own: boxes.filter(box => !isOthers(box)), others: boxes.filter(isOthers) }
}

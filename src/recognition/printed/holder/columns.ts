import type { OcrBox } from '../../ocrLine'

/** A text with its place, and whether it begins the part of a person, the holder's too. */
export interface PageText {
  box: OcrBox
  isHeading: boolean
  isLabelled: boolean
}

interface Column {
  heading: PageText
  left: number
  right: number
}

const centreOf = ({ x, y, w, h }: OcrBox) => ({ x: x + w / 2, y: y + h / 2 })

/** Texts in two columns may be shifted by as much, in line heights, and stand side by side. */
const ROW_SHIFT = 1.1
/** So far below its heading a column begins, in line heights. */
const FIRST_ROW = 3

const isInRow = (a: OcrBox, b: OcrBox) =>
  Math.abs(centreOf(a).y - centreOf(b).y) < 0.6 * Math.max(a.h, b.h)

/** Whether a box stands on the same row, further to the right. */
export const isBehind = (box: OcrBox, other: OcrBox) => isInRow(box, other) && other.x > box.x

/** From the top down, and from left to right. */
export function inRows(boxes: readonly OcrBox[]): OcrBox[] {
  const rows: OcrBox[][] = []
  for (const box of boxes.toSorted((a, b) => centreOf(a).y - centreOf(b).y)) {
    const row = rows.at(-1)
    if (row?.[0] && isInRow(row[0], box)) row.push(box)
    else rows.push([box])
  }
  return rows.flatMap(row => row.sort((a, b) => a.x - b.x))
}

const holds = ({ heading, left, right }: Column, { box }: PageText) => {
  const { x } = centreOf(box)
  return box.y > heading.box.y && x >= left && x < right
}

/** The column under a heading; null where that is alone in its row, or has its value beside it. */
function columnUnder(heading: PageText, texts: PageText[], lineHeight: number): Column | null {
  const { x, w, y } = heading.box
  const isBeside = ({ box }: PageText) =>
    Math.abs(centreOf(box).y - centreOf(heading.box).y) < ROW_SHIFT * lineHeight
  const beside = texts.filter(isBeside)
  const ends = beside.map(({ box }) => box.x + box.w).filter(end => end <= x)
  const [next] = beside.filter(({ box }) => box.x >= x + w).sort((a, b) => a.box.x - b.box.x)
  const hasValue = next && !next.isHeading && !next.isLabelled
  if (hasValue || (ends.length === 0 && !next)) return null

  const column = {
    heading,
    left: ends.length > 0 ? (Math.max(...ends) + x) / 2 : Number.NEGATIVE_INFINITY,
    right: next ? (x + w + next.box.x) / 2 : Number.POSITIVE_INFINITY,
  }
  const [first] = texts.filter(text => holds(column, text)).sort((a, b) => a.box.y - b.box.y)
  const isFilled = first && first.box.y - y < FIRST_ROW * lineHeight && !first.isHeading
  return isFilled ? column : null
}

/** The texts in the order of reading: first what stands in no person's column, then column by column. */
export function inColumns<Text extends PageText>(texts: Text[], lineHeight: number): Text[][] {
  const columns = texts.flatMap(text =>
    text.isHeading ? (columnUnder(text, texts, lineHeight) ?? []) : [],
  )
  const columnOf = (text: Text) =>
    columns.findLast(column => column.heading === text || holds(column, text)) ?? null
  return [null, ...columns].map(column => texts.filter(text => columnOf(text) === column))
}

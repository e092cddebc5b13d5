import type { OcrBox } from '../ocrLine'
import { isBareLabel } from './pairing/fieldLabel'
import { parsePrintedDate } from './printedDate'
import { printedNumber, WHOLE_NUMBER } from './printedNumber'

/** In heights of their line. */
const WIDEST_GAP = 6
const FARTHEST_LABEL = 3

const GROUPS_AT_END = /(?<![^\s:])\d+(?: \d+)*$/
const digitsOf = (text: string) => text.replaceAll(' ', '')

/** Whether the groups in two texts make one number: in a table each is whole, or a single group. */
function areOneNumber(left: string, right: string): boolean {
  const [start = ''] = GROUPS_AT_END.exec(left) ?? []
  if (!start || !/^\d+(?: \d+)*$/.test(right)) return false
  const whole = `${start} ${right}`
  const isInGroups = digitsOf(whole).length < whole.length - 1
  const hasScrap = [start, right].some(part => digitsOf(part).length < WHOLE_NUMBER)
  const hasDate = [start, right, whole].some(part => parsePrintedDate(part))
  return isInGroups && hasScrap && !hasDate && printedNumber(whole) === digitsOf(whole)
}

/**
 * A wide gap between the groups of a number parts its line in two, and either part would pass for a
 * whole one. This joins them, unless the second stands under a label of its own.
 */
export function joinCutNumbers(boxes: readonly OcrBox[]): OcrBox[] {
  const joined: OcrBox[] = []
  for (const box of boxes) {
    const before = joined.at(-1)
    if (
      before &&
      areOneNumber(before.text.trim(), box.text.trim()) &&
      isBeside(before, box, boxes)
    ) {
      const text = `${before.text.trim()} ${box.text.trim()}`
      joined.splice(-1, 1, { ...before, text, w: box.x + box.w - before.x })
    } else joined.push(box)
  }
  return joined
}

function isBeside(left: OcrBox, right: OcrBox, boxes: readonly OcrBox[]): boolean {
  const end = left.x + left.w
  const isLabelled = boxes.some(
    ({ x, y, text }) =>
      x >= end && y < right.y && right.y - y < FARTHEST_LABEL * right.h && isBareLabel(text),
  )
  const isInRow = Math.abs(left.y - right.y) < left.h / 2
  return isInRow && right.x >= end && right.x - end < WIDEST_GAP * left.h && !isLabelled
}

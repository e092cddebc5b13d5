import { compactIdNumber } from '../numbers/idNumberScheme'
import type { OcrBox } from '../ocrLine'
import { foldForMatching } from '../textMatching'
import { NUMBER_LABELS } from './data/labelPatterns'
import { valueBehind } from './labelTail'
import { isBareLabel, matchFieldLabel } from './pairing/fieldLabel'
import { neighbourOf, sortLabels, valueIn } from './pairing/placedTexts'
import { parsePrintedDate } from './printedDate'
import { IN_DOUBT, printedNumber, WHOLE_NUMBER } from './printedNumber'

/** In heights of their line. */
const WIDEST_GAP = 6
const FARTHEST_LABEL = 3

const GROUPS_AT_END = /(?<![^\s:])\d+(?: \d+)*$/
const DIGITS = /^\d+(?: \d+)*$/

const digitsOf = (text: string) => text.replaceAll(' ', '')

/** Whether the groups in two texts make one number: in a table each is whole, or a single group. */
function areOneNumber(start: string, right: string): boolean {
  if (!start || !DIGITS.test(right)) return false
  const whole = `${start} ${right}`
  const isInGroups = digitsOf(whole).length < whole.length - 1
  const hasScrap = [start, right].some(part => digitsOf(part).length < WHOLE_NUMBER)
  const hasDate = [start, right, whole].some(part => parsePrintedDate(part))
  return isInGroups && hasScrap && !hasDate && printedNumber(whole) === digitsOf(whole)
}

/** A lone group may also be a whole number, or a neighbour's, unless the groups are even. */
function areSurelyOne(start: string, right: string): boolean {
  const isEven = right.length === start.split(' ').at(-1)?.length
  const goesOn = right.includes(' ') || (isEven && digitsOf(start).length < WHOLE_NUMBER)
  return goesOn && (start.includes(' ') || !printedNumber(start))
}

/**
 * Whether a number would take in all of the digits beside it, were there no gap. Letters there are
 * mostly something else, such as the classes of a driving licence, and so are a few digits behind a
 * number in one piece that is long enough without them.
 */
function mayGoOn(number: string, right: string): boolean {
  const isWhole = !/\s/.test(number.trim()) && compactIdNumber(number).length >= WHOLE_NUMBER
  if (isWhole && /^\d{1,3}$/.test(right.trim())) return false
  const whole = DIGITS.test(right.trim()) ? printedNumber(`${number} ${right}`) : null
  if (!whole || [number, right].some(part => printedNumber(part) === whole)) return false
  return compactIdNumber(whole).endsWith(compactIdNumber(right))
}

const isInRow = (a: OcrBox, b: OcrBox) => Math.abs(a.y - b.y) < a.h / 2
const isRightOf = (a: OcrBox, b: OcrBox) => b.x >= a.x + a.w

const isBeside = (left: OcrBox, right: OcrBox) =>
  isInRow(left, right) && isRightOf(left, right) && right.x - left.x - left.w < WIDEST_GAP * left.h

/** Whether the right one of two texts has a label of its own above. */
const isLabelled = (left: OcrBox, right: OcrBox, boxes: readonly OcrBox[]) =>
  boxes.some(box => {
    const isOver = box.y < right.y && right.y - box.y < FARTHEST_LABEL * right.h
    return isOver && isRightOf(left, box) && isBareLabel(box.text)
  })

/** What stands behind a number's label in the same text; null without such a label. */
function behindNumberLabel(text: string): string | null {
  const known = matchFieldLabel(text)
  if (known?.key && known.key !== 'documentNumber') return null
  const folded = foldForMatching(text)
  for (const label of NUMBER_LABELS) {
    const match = label.exec(folded)
    if (match) return valueBehind(text.slice(match.index + match[0].length))
  }
  return known?.rest ?? null
}

/** Whether a number's label stands before a text, beside it or above it. */
function isAskedFor(box: OcrBox, boxes: readonly OcrBox[]): boolean {
  if (behindNumberLabel(box.text) !== null) return true
  const value = valueIn(box, box.text)
  return sortLabels(boxes).labels.some(label => {
    if (label.rest || behindNumberLabel(label.box.text) === null) return false
    const layout = neighbourOf(label, [value], box.h)?.layout
    // In a table, what stands beside has a heading, too.
    const isInTable = boxes.some(other => isRightOf(box, other) && isInRow(label.box, other))
    return layout === 'right' || (layout === 'below' && !isInTable)
  })
}

/**
 * Marks each number that a label asks for and that may go on in the next text, and that text, too.
 * What is known by its form alone is still read.
 */
function markDoubts(boxes: OcrBox[], joinedInDoubt: Set<OcrBox>): OcrBox[] {
  let isRest = false
  return boxes.map((box, index) => {
    const { text } = box
    const next = boxes[index + 1]
    const isFollowed = next !== undefined && isBeside(box, next)
    if (!isRest && !isFollowed && !joinedInDoubt.has(box)) return box

    const number = (isRest ? null : behindNumberLabel(text)) ?? text
    const goesOn = isFollowed && mayGoOn(number, next.text) && !isLabelled(box, next, boxes)
    const isOpen = (goesOn || joinedInDoubt.has(box)) && (isRest || isAskedFor(box, boxes))
    const place = isRest ? text.length : text.length - number.length
    const isMarked = isRest || isOpen
    isRest = isOpen && goesOn
    return isMarked ? { ...box, text: text.slice(0, place) + IN_DOUBT + text.slice(place) } : box
  })
}

/**
 * A wide gap between the groups of a number parts its line in two, and either part would pass for a
 * whole one. This joins them, unless the second stands under a label of its own. Where it may as
 * well be a neighbour, neither counts as the number that a label asks for.
 */
export function joinCutNumbers(allBoxes: readonly OcrBox[]): OcrBox[] {
  const boxes: OcrBox[] = []
  const inDoubt = new Set<OcrBox>()
  for (const box of allBoxes) {
    const before = boxes.at(-1)
    const left = before?.text.trim() ?? ''
    const right = box.text.trim()
    const [start = ''] = GROUPS_AT_END.exec(left) ?? []
    const isOne = before && isBeside(before, box) && areOneNumber(start, right)
    if (isOne && !isLabelled(before, box, allBoxes)) {
      const whole = { ...before, text: `${left} ${right}`, w: box.x + box.w - before.x }
      boxes.splice(-1, 1, whole)
      if (!areSurelyOne(start, right)) inDoubt.add(whole)
    } else boxes.push(box)
  }
  return markDoubts(boxes, inDoubt)
}

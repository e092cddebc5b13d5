import type { OcrBox } from '../../ocrLine'
import { IN_DOUBT } from '../printedNumber'
import { type FieldLabel, isBareLabel, matchFieldLabel } from './fieldLabel'
import { type OcrValueType, type TypedValue, typeOcrValue } from './typeOcrValue'

/** Boxes without a size have no place on the page. */
export const isPlacedText = ({ text, w, h }: OcrBox) => text.trim() !== '' && w > 0 && h > 0

/** The height of most lines; 0 without boxes. */
export const lineHeightOf = (boxes: readonly OcrBox[]) =>
  boxes.map(({ h }) => h).sort((a, b) => a - b)[Math.floor(boxes.length / 2)] ?? 0

/** A neighbour of such a type is preferred to a nearer one of another. */
const EXPECTED_VALUE_TYPES = new Map<string | null, OcrValueType[]>([
  ['employeeNumber', ['docno', 'number']],
  ['dateOfBirth', ['date']],
  ['dateOfExpiry', ['date']],
  ['dateOfIssue', ['date']],
  ['sex', ['sex']],
  ['nationality', ['country', 'name', 'text']],
  ['documentNumber', ['docno', 'number', 'mrz']],
  ['phone', ['phone', 'number']],
  ['surname', ['name', 'text']],
  ['givenNames', ['name', 'text']],
  ['fullName', ['name', 'text']],
  ['placeOfBirth', ['name', 'text']],
  ['height', ['number', 'text']],
])

/** A text that may be some label's value; each is typed once, however many labels look at it. */
export interface PlacedValue extends TypedValue {
  box: OcrBox
  text: string
}

export interface PlacedLabel extends FieldLabel {
  box: OcrBox
}

/** Whether the label's own text goes on with its value, and not with a further label. */
export const hasInlineValue = ({ rest }: PlacedLabel) => rest !== '' && !matchFieldLabel(rest)

/** Text boxes as labels and as what may be the value of one. */
export function sortLabels(boxes: readonly OcrBox[]) {
  const labels: PlacedLabel[] = []
  const free: PlacedValue[] = []
  for (const box of boxes) {
    const text = box.text.trim()
    const label = labelOf(text)
    if (label) labels.push({ ...label, box })
    else free.push(valueIn(box, text))
  }
  return { labels, free }
}

export function valueIn(box: OcrBox, printed: string): PlacedValue {
  const text = printed.replace(IN_DOUBT, '')
  return { box, text, ...typeOcrValue(text) }
}

function labelOf(text: string): FieldLabel | null {
  const known = matchFieldLabel(text)
  if (known || !isBareLabel(text)) return known
  return { key: null, label: text.replace(/:$/, ''), rest: '' }
}

function isRightOf(label: OcrBox, box: OcrBox, lineHeight: number): boolean {
  const centreDistance = Math.abs(label.y + label.h / 2 - (box.y + box.h / 2))
  return (
    centreDistance < 0.6 * Math.max(label.h, box.h) &&
    box.x >= label.x + 0.9 * label.w &&
    box.x - (label.x + label.w) < 12 * lineHeight
  )
}

function isBelow(label: OcrBox, box: OcrBox, lineHeight: number): boolean {
  return (
    box.y > label.y + 0.5 * label.h &&
    box.y - (label.y + label.h) < 1.6 * lineHeight &&
    Math.abs(box.x - label.x) < Math.max(label.w, 6 * lineHeight)
  )
}

/** The label's value among the free ones: of the expected type first, to the right before below. */
export function neighbourOf(label: PlacedLabel, free: PlacedValue[], lineHeight: number) {
  const expected = EXPECTED_VALUE_TYPES.get(label.key)
  const penalty = ({ type }: PlacedValue) => (expected && !expected.includes(type) ? 1 : 0)
  const indent = ({ box }: PlacedValue) => Math.abs(box.x - label.box.x)
  const [right] = free
    .filter(({ box }) => isRightOf(label.box, box, lineHeight))
    .sort((a, b) => penalty(a) - penalty(b) || a.box.x - b.box.x)
  const [below] = free
    .filter(({ box }) => isBelow(label.box, box, lineHeight))
    .sort((a, b) => penalty(a) - penalty(b) || a.box.y - b.box.y || indent(a) - indent(b))
  if (right && (!below || penalty(right) <= penalty(below))) {
    return { value: right, layout: 'right' as const }
  }
  return below && { value: below, layout: 'below' as const }
}

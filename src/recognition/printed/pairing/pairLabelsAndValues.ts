import type { OcrBox } from '../../ocrLine'
import { type FieldLabel, isBareLabel, matchFieldLabel } from './fieldLabel'
import { type OcrValueType, type TypedValue, typeOcrValue } from './typeOcrValue'

export interface LabelValuePair {
  /** As printed; null for a value without a label. */
  label: string | null
  /** The field that the label names, when it is a known one. */
  labelKey: string | null
  value: string
  valueNorm: string | null
  type: OcrValueType
  confidence: number
  box: OcrBox
  labelBox: OcrBox | null
  layout: 'inline' | 'right' | 'below' | 'unlabelled'
}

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

const LAYOUT_CONFIDENCE = { inline: 0.9, right: 0.8, below: 0.7, unlabelled: 0.5 }
const LOOSE_TEXT_CONFIDENCE = 0.3
const USUAL_BOX_CONFIDENCE = 0.7
const NO_FIELD_FACTOR = 0.8

/** To two decimals, halves up. */
function pairConfidence(box: OcrBox, base: number, key: string | null): number {
  const read = Math.min(1, Math.max(0, box.confidence ?? USUAL_BOX_CONFIDENCE))
  const hundredths = read * base * (key ? 1 : NO_FIELD_FACTOR) * 100
  // Binary fractions leave 0.75 × 0.7 just under its half.
  return Math.round(hundredths + 1e-9) / 100
}

/** A text that may be some label's value; each is typed once, however many labels look at it. */
interface Value extends TypedValue {
  box: OcrBox
  text: string
}

interface Label extends FieldLabel {
  box: OcrBox
}

const valueIn = (box: OcrBox, text: string): Value => ({ box, text, ...typeOcrValue(text) })

function labelOf(text: string): FieldLabel | null {
  const known = matchFieldLabel(text)
  if (known || !isBareLabel(text)) return known
  return { key: null, label: text.replace(/:$/, ''), rest: '' }
}

function toPair(
  label: Label | null,
  value: Value,
  layout: LabelValuePair['layout'],
): LabelValuePair {
  const { box, text, type, norm } = value
  const labelKey = label?.key ?? null
  const base = !label && type === 'text' ? LOOSE_TEXT_CONFIDENCE : LAYOUT_CONFIDENCE[layout]
  return {
    label: label?.label ?? null,
    labelKey,
    value: text,
    valueNorm: norm,
    type,
    confidence: pairConfidence(box, base, labelKey),
    box,
    labelBox: label?.box ?? null,
    layout,
  }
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
function neighbourOf(label: Label, free: Value[], lineHeight: number) {
  const expected = EXPECTED_VALUE_TYPES.get(label.key)
  const penalty = ({ type }: Value) => (expected && !expected.includes(type) ? 1 : 0)
  const indent = ({ box }: Value) => Math.abs(box.x - label.box.x)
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

/** Boxes without a size have no place on the page. */
export const isPlacedText = ({ text, w, h }: OcrBox) => text.trim() !== '' && w > 0 && h > 0

/** Each label with its value, in the order of the boxes; then the values that have no label. */
export function pairLabelsAndValues(allBoxes: readonly OcrBox[]): LabelValuePair[] {
  const boxes = allBoxes.filter(isPlacedText)
  const lineHeight = boxes.map(({ h }) => h).sort((a, b) => a - b)[Math.floor(boxes.length / 2)]
  if (!lineHeight) return []

  const labels: Label[] = []
  const free: Value[] = []
  for (const box of boxes) {
    const text = box.text.trim()
    const label = labelOf(text)
    if (label) labels.push({ ...label, box })
    else free.push(valueIn(box, text))
  }

  const pairs: LabelValuePair[] = []
  for (const label of labels) {
    if (label.rest && !matchFieldLabel(label.rest)) {
      pairs.push(toPair(label, valueIn(label.box, label.rest), 'inline'))
      continue
    }
    const neighbour = neighbourOf(label, free, lineHeight)
    if (!neighbour) continue
    free.splice(free.indexOf(neighbour.value), 1)
    pairs.push(toPair(label, neighbour.value, neighbour.layout))
  }

  const unlabelled = free.filter(({ type, text }) => type !== 'text' || text.length >= 3)
  return [...pairs, ...unlabelled.map(value => toPair(null, value, 'unlabelled'))]
}

import type { OcrBox } from '../../ocrLine'
import { otherPersonIn } from '../holder/personMention'
import { splitPage } from '../holder/splitPage'
import {
  hasInlineValue,
  isPlacedText,
  lineHeightOf,
  neighbourOf,
  type PlacedLabel,
  type PlacedValue,
  sortLabels,
  valueIn,
} from './placedTexts'
import type { OcrValueType } from './typeOcrValue'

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

function toPair(
  label: PlacedLabel | null,
  value: PlacedValue,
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

function pairsAmong(boxes: readonly OcrBox[], lineHeight: number): LabelValuePair[] {
  const { labels, free } = sortLabels(boxes)
  const pairs: LabelValuePair[] = []
  for (const label of labels) {
    if (hasInlineValue(label)) {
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

const NAMES_OF_OTHERS = ['fatherName', 'motherName', 'spouseName']

/** Of what belongs to others, only what says so in its label; their names have fields of their own. */
function ofOthers(pair: LabelValuePair): LabelValuePair[] {
  const { label, labelKey } = pair
  if (!label || !otherPersonIn(label)) return []
  return [NAMES_OF_OTHERS.includes(labelKey ?? '') ? pair : { ...pair, labelKey: null }]
}

/** Each label with its value, in the order of the boxes; then the values that have no label. */
export function pairLabelsAndValues(allBoxes: readonly OcrBox[]): LabelValuePair[] {
  const boxes = allBoxes.filter(isPlacedText)
  const lineHeight = lineHeightOf(boxes)
  const { own, others } = splitPage(boxes)
  return [...pairsAmong(own, lineHeight), ...pairsAmong(others, lineHeight).flatMap(ofOthers)]
}

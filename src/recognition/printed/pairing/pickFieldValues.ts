import type { OcrBox } from '../../ocrLine'
import { type DateKind, parseExpiryDate, parsePrintedDate } from '../printedDate'
import { IN_DOUBT, printedNumber } from '../printedNumber'
import { isSignatureLine } from '../signatureLine'
import { statedNationality } from '../statedNationality'
import { matchFieldLabel } from './fieldLabel'
import type { LabelValuePair } from './pairLabelsAndValues'
import { isPlacedText } from './placedTexts'
import type { OcrValueType } from './typeOcrValue'

export interface PickedValue {
  value: string
  /** As printed. */
  raw: string
  confidence: number
}

/** A field's value in a pair, or null when the pair holds something else. */
type ValueReader = (pair: LabelValuePair) => string | null

const ofTypes =
  (types: OcrValueType[], read: ValueReader): ValueReader =>
  pair =>
    types.includes(pair.type) ? read(pair) : null

const normal: ValueReader = ({ valueNorm }) => valueNorm
const code: ValueReader = ({ value, valueNorm }) => (valueNorm ?? value).toUpperCase()
const personName = ofTypes(['name', 'text'], ({ value }) =>
  value.replaceAll('/', ' ').toUpperCase(),
)

/** Read anew, since only the label tells the century of a two-digit year. */
const date = (kind: DateKind) =>
  ofTypes(['date'], ({ value }) => parsePrintedDate(value, kind)?.iso ?? null)

/** A number in groups looks like that of a telephone. */
const documentNumber = ofTypes(['docno', 'number', 'phone'], ({ type, value }) =>
  type === 'number' ? value : (printedNumber(value)?.replaceAll('.', '') ?? null),
)

/** Every other field takes any value as it is printed. */
const VALUE_READERS = new Map<string, ValueReader>([
  ['dateOfBirth', date('dob')],
  ['dateOfExpiry', ofTypes(['date'], ({ value }) => parseExpiryDate(value)?.iso ?? null)],
  ['dateOfIssue', date('any')],
  ['sex', ofTypes(['sex'], normal)],
  ['nationality', ({ value }) => statedNationality(value)],
  ['documentNumber', documentNumber],
  ['employeeNumber', ofTypes(['docno', 'number', 'text'], code)],
  ['surname', personName],
  ['givenNames', personName],
  ['fullName', personName],
  ['fatherName', personName],
  ['motherName', personName],
  ['spouseName', personName],
])

/** For a nationality that names no known state. */
const NATIONALITY_TEXT_FACTOR = 0.6

/** It reads like a holder's name, and any other text is the likelier one. */
const SIGNATURE_FACTOR = 0.3

/** The surest value of each field; of equally sure ones, the first. */
export function pickFieldValues(pairs: readonly LabelValuePair[]): Map<string, PickedValue> {
  const picked = new Map<string, PickedValue>()
  function offer(key: string, candidate: PickedValue) {
    const held = picked.get(key)
    if (!held || candidate.confidence > held.confidence) picked.set(key, candidate)
  }

  for (const pair of pairs) {
    const { labelKey, type, value: raw } = pair
    if (!labelKey) continue
    const confidence = pair.confidence * (isSignatureLine(raw) ? SIGNATURE_FACTOR : 1)
    const read = VALUE_READERS.get(labelKey)
    const value = read ? read(pair) : raw
    if (value) offer(labelKey, { value, raw, confidence })
    if (labelKey === 'nationality' && type === 'name') {
      offer('nationalityText', {
        value: raw,
        raw,
        confidence: confidence * NATIONALITY_TEXT_FACTOR,
      })
    }
  }
  // No other number takes the place of one in doubt.
  if (pairs.some(({ box }) => box.text.includes(IN_DOUBT))) picked.delete('documentNumber')
  return picked
}

const MOST_EXTRA_PAIRS = 16
const LONGEST_EXTRA_LABEL = 32

/** The values under labels that are in no dictionary, each label once. */
export function extraLabelledPairs(pairs: readonly LabelValuePair[]) {
  const extras = new Map<string, { label: string; value: string; confidence: number }>()
  for (const { label: printed, labelKey, value, confidence } of pairs) {
    const label = (printed ?? '').replace(/[:.]+$/, '').trim()
    if (labelKey || !label || label.length > LONGEST_EXTRA_LABEL) continue
    const identity = label.toUpperCase()
    if (!extras.has(identity)) extras.set(identity, { label, value, confidence })
  }
  return [...extras.values()].slice(0, MOST_EXTRA_PAIRS)
}

const isHeading = (text: string) =>
  text.length <= 60 &&
  text.includes(' ') &&
  /^\p{L}[\p{L} &'’.,-]+$/u.test(text) &&
  !matchFieldLabel(text)

/** The heading among the three topmost boxes: on a staff card, the employer. */
export function topHeadingLine(boxes: readonly OcrBox[]): string | null {
  const topmost = boxes
    .filter(isPlacedText)
    .sort((a, b) => a.y - b.y)
    .slice(0, 3)
  return topmost.map(({ text }) => text.trim()).find(isHeading) ?? null
}

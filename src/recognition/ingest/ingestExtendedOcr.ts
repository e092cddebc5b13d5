/*
 * Records the lines of a second reading of a photo, pairs labels with values and adds the pairs to
 * the capture as one pass. Names found in a line of another script are moved to `nativeName`
 * before the pass is stored, and the first of them also gets a Latin form. The frame name is built
 * as in `ingestFrame`, so both readings of one label share a vote.
 */
import {
  type CapturedValue,
  type CaptureSession,
  isSameCaptureSession,
} from '../fusion/capturePass'
import { type OcrLine, ocrWordBoxes } from '../ocrLine'
import { type LabelValuePair, pairLabelsAndValues } from '../printed/pairing/pairLabelsAndValues'
import { keyValuePass } from './keyValuePass'
import { keyValueEvidence, lineEvidence, scriptOf } from './ocrEvidence'
import { transliterateToLatin } from './transliterate'

const NAME_FIELDS = ['fullName', 'surname', 'givenNames']
/**
 * A Latin form made here ranks below the name it came from: 0.5 becomes 0.45.
 */
const TRANSLITERATED_FACTOR = 0.9

function inLatin({ value, raw, confidence = 0.5 }: CapturedValue): CapturedValue[] {
  const latin = transliterateToLatin(value ?? '')
  if (!latin) return []
  return [
    { key: 'nativeNameLatin', value: latin, raw, confidence: confidence * TRANSLITERATED_FACTOR },
  ]
}

/** A name in another script must not compete with the Latin one: it becomes the native name. */
function withNativeNames(values: CapturedValue[], lines: readonly OcrLine[]): CapturedValue[] {
  // A value counts as native only if its raw text equals a whole trimmed line.
  const nativeTexts = lines
    .filter(line => scriptOf(line) !== 'Latin')
    .map(({ text }) => text.trim())
  const isNativeName = ({ key, raw }: CapturedValue) =>
    NAME_FIELDS.includes(key) && nativeTexts.includes(raw ?? '')
  // Only the first native name is transliterated, so `nativeNameLatin` has one value at most.
  return [
    ...values.map(value => (isNativeName(value) ? { ...value, key: 'nativeName' } : value)),
    ...values.filter(isNativeName).flatMap(inLatin).slice(0, 1),
  ]
}

/** Adds the second reading of a photo, which knows scripts other than Latin. */
export function ingestExtendedOcr(
  session: CaptureSession,
  lines: readonly OcrLine[],
  label: string,
  sessionId: string | null | undefined,
): LabelValuePair[] {
  if (!isSameCaptureSession(session, sessionId)) return []
  // Lines are recorded before pairing, so a photo without pairs still leaves evidence.
  session.evidence.push(...lineEvidence(lines, `ocr-ext-${label}`))
  const boxes = ocrWordBoxes(lines)
  const pairs = pairLabelsAndValues(boxes)
  if (pairs.length === 0) return pairs
  const pass = keyValuePass(session, pairs, `kv-ext-${label}`, session.session, boxes)
  const values = withNativeNames(pass.values, lines)
  session.passes.push({ ...pass, weight: 1, frame: `frame-${label}`, values })
  session.evidence.push(...keyValueEvidence(pairs, pass.id))
  return pairs
}

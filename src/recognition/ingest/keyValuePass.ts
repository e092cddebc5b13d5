/*
 * Turns label and value pairs into one pass: known fields first, then other labelled values under
 * a prefix, then a guessed employer for staff cards. It does not store the pass; the caller adds
 * weight and frame and pushes it.
 */
import {
  type CapturedValue,
  type CapturePass,
  type CaptureSession,
  nextPassId,
} from '../fusion/capturePass'
import { LABEL_PREFIX } from '../fusion/fuseSession'
import type { OcrBox } from '../ocrLine'
import type { LabelValuePair } from '../printed/pairing/pairLabelsAndValues'
import {
  extraLabelledPairs,
  pickFieldValues,
  topHeadingLine,
} from '../printed/pairing/pickFieldValues'

const STAFF_CARD_FIELDS = ['employeeNumber', 'jobTitle', 'department']
const GUESS_CONFIDENCE = 0.3

/** The labelled values of one photo as one reading. */
export function keyValuePass(
  session: CaptureSession,
  pairs: readonly LabelValuePair[],
  method: string,
  sessionId: string | null,
  boxes: readonly OcrBox[],
): CapturePass {
  const picked = pickFieldValues(pairs)
  const values: CapturedValue[] = [...picked].map(([key, value]) => ({ key, ...value }))
  for (const { label, value, confidence } of extraLabelledPairs(pairs)) {
    // The prefix keeps a printed label such as `Shift` apart from the keys of known fields.
    values.push({ key: LABEL_PREFIX + label, value, raw: value, confidence })
  }
  // A staff card's employer is its heading and has no label.
  const lacksEmployer =
    STAFF_CARD_FIELDS.some(key => picked.has(key)) && !picked.has('organization')
  // The heading is sought only if a staff field was picked and no labelled organization was. Its
  // low confidence lets a better reading win.
  const heading = lacksEmployer && topHeadingLine(boxes)
  if (heading) {
    values.push({ key: 'organization', value: heading, raw: heading, confidence: GUESS_CONFIDENCE })
  }
  return { id: nextPassId(session, method), source: 'viz', method, session: sessionId, values }
}

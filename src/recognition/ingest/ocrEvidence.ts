/*
 * Turns lines and labelled pairs into evidence items that name the pass they came from. Both kinds
 * take script and engine from the line or box, with the same defaults.
 */
import type { EvidenceItem } from '../fieldEvidence'
import type { OcrLine } from '../ocrLine'
import type { LabelValuePair } from '../printed/pairing/pairLabelsAndValues'

/**
 * An empty script counts as Latin too, not only a missing one.
 */
export const scriptOf = ({ script }: OcrLine) => script || 'Latin'

const originOf = (line: OcrLine) => ({ script: scriptOf(line), engine: line.engine ?? null })

/** Every line that was read, for the record of the capture. */
export function lineEvidence(lines: readonly OcrLine[], pass: string): EvidenceItem[] {
  // A line that is blank after trimming leaves no item.
  return lines.flatMap(line => {
    const text = line.text.trim()
    return text
      ? [{ kind: 'line', text, ...originOf(line), confidence: line.confidence, pass }]
      : []
  })
}

/** Every value that was read under a label. */
export function keyValueEvidence(pairs: readonly LabelValuePair[], pass: string): EvidenceItem[] {
  // A pair with neither a printed label nor a known key is left out; `key` is set only when it is
  // known.
  return pairs
    .filter(({ label, labelKey }) => label || labelKey)
    .map(({ value, label, labelKey, box, confidence }) => ({
      kind: 'kv',
      text: value,
      label,
      ...(labelKey && { key: labelKey }),
      ...originOf(box),
      confidence,
      pass,
    }))
}

import { draftFromTypedMrz } from '@/recognition/captureSession'
import { parsePlainNamePaste } from './plainNamePaste'
import type { ScannedDocument } from './scannedDocument'
import { toScreeningIntake } from './screeningIntake'
import { parseStructuredPaste } from './structuredPaste'
import { tidyName } from './typedDocument'

/** The text itself, then with the three lines of an identity card in every other order. */
export function mrzLineOrders(text: string): string[] {
  const lines = text
    .split(/\r?\n|\r/)
    .map(line => line.trim())
    .filter(line => line.includes('<'))
  const [a, b, c] = lines
  if (lines.length !== 3) return [text]
  const orders = [
    [a, c, b],
    [b, a, c],
    [b, c, a],
    [c, a, b],
    [c, b, a],
  ]
  return [text, ...orders.map(order => order.join('\n'))]
}

/** The reading whose check digits prove the most; one without any proof is none. */
function bestMrzReading(text: string): ScannedDocument | null {
  let best: ScannedDocument | null = null
  let bestScore = 0
  for (const candidate of mrzLineOrders(text)) {
    const intake = toScreeningIntake(draftFromTypedMrz(candidate))
    if (!intake.ok || intake.kind !== 'passport' || !intake.doc.name) continue
    const score = Object.values(intake.doc.checksums ?? {}).filter(Boolean).length
    if (score <= bestScore) continue
    best = intake.doc
    bestScore = score
  }
  return best
}

/** The traveller in a pasted text, of whatever kind it is; null when it names nobody. */
export function parsePastedDocument(value: string): ScannedDocument | null {
  const text = value.trim()
  const read = bestMrzReading(text)
  if (!read) return parseStructuredPaste(text) ?? parsePlainNamePaste(text)
  const surname = tidyName(read.surname)
  const given = tidyName(read.given)
  return {
    ...read,
    name: [given, surname].filter(Boolean).join(' '),
    surname,
    given,
    given_names: given,
    source: 'MRZ',
  }
}

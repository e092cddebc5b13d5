import { draftFromTypedMrz } from '@/recognition/fusion/captureSession'
import { trimmedText } from '@/records/values'
import type { ScannedDocument } from '../scannedDocument'
import { toScreeningIntake } from '../screeningIntake'
import { parsePlainNamePaste } from './plainNamePaste'
import { parseStructuredPaste } from './structuredPaste'
import { tidyName } from './typedDocument'

/** The text itself, then with the three lines of an identity card in every other order. */
function mrzLineOrders(text: string): string[] {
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

/** In the lines of a letter some check digits hold by chance, but over no dates. */
const isZone = ({ checksums, dob_iso, expiry_iso }: ScannedDocument) =>
  Boolean(checksums?.valid || dob_iso || expiry_iso)

/** The reading whose check digits prove the most; one without any proof is none. */
function bestMrzReading(text: string): ScannedDocument | null {
  let best: ScannedDocument | null = null
  let bestScore = 0
  for (const candidate of mrzLineOrders(text)) {
    const intake = toScreeningIntake(draftFromTypedMrz(candidate))
    const doc = intake.ok && intake.kind === 'passport' ? intake.doc : null
    if (!doc?.name || !isZone(doc)) continue
    const score = Object.values(doc.checksums ?? {}).filter(Boolean).length
    if (score <= bestScore) continue
    best = doc
    bestScore = score
  }
  return best
}

/** The traveller in a pasted text, of whatever kind it is; null when it names nobody. */
export function parsePastedDocument(value: unknown): ScannedDocument | null {
  const text = trimmedText(value)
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

import { decodeBarcode } from '../barcodes/decodeBarcode'
import type { ScannedBarcode } from '../barcodes/scannedBarcode'
import { detectDocumentFamily } from '../families/detectDocumentFamily'
import type { DocumentFamilyResult } from '../families/documentFamily'
import { type CaptureSession, isSameCaptureSession, offerBase } from '../fusion/capturePass'
import { addZonePass, isUsableZone } from '../fusion/captureSession'
import { draftPass } from '../fusion/draftPass'
import { mrzPass } from '../fusion/mrzPass'
import { hasName, type IdentityDraft } from '../identityDraft'
import type { MrzReading } from '../mrz/mrzReading'
import { type OcrLine, ocrWordBoxes } from '../ocrLine'
import { splitPage } from '../printed/holder/splitPage'
import { readPrintedIdentity } from '../printed/identity/readPrintedIdentity'
import { type LabelValuePair, pairLabelsAndValues } from '../printed/pairing/pairLabelsAndValues'
import { pickFieldValues } from '../printed/pairing/pickFieldValues'
import { IN_DOUBT } from '../printed/printedNumber'
import { printedPage } from '../printed/printedPage'
import { addFamilyPass } from './familyPass'
import { ingestBarcode } from './ingestBarcode'
import { keyValuePass } from './keyValuePass'
import { keyValueEvidence, lineEvidence } from './ocrEvidence'

/** Everything that the scanner found in one photo. */
export interface ScannedFrame {
  lines?: OcrLine[]
  mrz?: MrzReading | null
  barcodes?: ScannedBarcode[]
  session?: string | null
}

export interface FrameReading {
  /** What the printed text gave, when it gave a number. */
  viz: IdentityDraft | null
  kv: LabelValuePair[]
}

/** The passes of one photo share its `frame`, so that the vote counts the photo once. */
interface Photo {
  label: string
  frame: string
  weight: number
}

const FAILED_ZONE_FACTOR = 0.6

function addZone(session: CaptureSession, reading: MrzReading, { label, frame, weight }: Photo) {
  const hasDates = [reading.dateOfBirth, reading.dateOfExpiry].every(date => /^\d{6}$/.test(date))
  if (!isUsableZone(reading) || !hasDates) return
  const zoneWeight = reading.valid ? weight : weight * FAILED_ZONE_FACTOR
  const pass = mrzPass(session, reading, `mrz-${label}`, session.session, zoneWeight)
  addZonePass(session, reading, { ...pass, frame })
}

function addPairs(session: CaptureSession, lines: OcrLine[], { label, frame, weight }: Photo) {
  const boxes = ocrWordBoxes(lines)
  const pairs = pairLabelsAndValues(boxes)
  if (pairs.length === 0) return pairs
  const pass = keyValuePass(session, pairs, `kv-${label}`, session.session, boxes)
  session.passes.push({ ...pass, weight, frame })
  session.evidence.push(...keyValueEvidence(pairs, pass.id))
  return pairs
}

const bareNumber = (text: string) => text.toUpperCase().replace(/[\s.]/g, '')

const isStaffNumber = (number: string, pairs: LabelValuePair[]) =>
  pairs.some(
    ({ labelKey, value, valueNorm }) =>
      labelKey === 'employeeNumber' && bareNumber(valueNorm ?? value) === bareNumber(number),
  )

const isPassOrCertificate = ({ source, category, rawFormat }: IdentityDraft) =>
  source === 'barcode' &&
  (rawFormat === 'IATA-BCBP' || category === 'boarding_pass' || category === 'health_certificate')

/**
 * On a boarding pass, a ticket or a certificate that its code names, an airline reads as a state and
 * a flight as a document number. A page that names another kind of document lies beside such a paper.
 */
function showsNoIdentity(
  session: CaptureSession,
  texts: string[],
  barcodes: ScannedBarcode[],
  family: DocumentFamilyResult | null,
): boolean {
  const isJourney = family?.family === 'boarding' || family?.family === 'eticket'
  const codes = [...barcodes.map(decodeBarcode), ...(session.base ? [session.base] : [])]
  if (!isJourney && !codes.some(isPassOrCertificate)) return false
  const { kind } = printedPage(texts)
  return !kind || kind.category === 'health_certificate'
}

function addPrintedIdentity(
  session: CaptureSession,
  lines: OcrLine[],
  pairs: LabelValuePair[],
  { label, frame, weight }: Photo,
): IdentityDraft | null {
  // In columns side by side, the place of a text tells whose it is, and the order of lines does not.
  const { own, others } = splitPage(ocrWordBoxes(lines))
  const reading = readPrintedIdentity(
    own.map(({ text }) => text),
    pickFieldValues(pairs).get('documentNumber')?.value,
  )
  if (!reading) return null
  const { draft, score } = reading
  if (draft.documentNumber && isStaffNumber(draft.documentNumber, pairs))
    draft.documentNumber = null
  const hasNumber = draft.documentNumber || draft.personalNumber
  // The only numbers of a child's certificate may be those of its parents.
  const isOfChild = others.length > 0 && hasName(draft) && draft.dateOfBirth
  const isInDoubt = own.some(({ text }) => text.includes(IN_DOUBT))
  if (!hasNumber && !isOfChild && !isInDoubt) return null
  const confidence = Math.min(0.95, 0.5 + score / 20)
  const pass = draftPass(session, draft, 'viz', `viz-${label}`, session.session, confidence)
  session.passes.push({ ...pass, weight, frame })
  offerBase(session, draft)
  return draft
}

/** Runs every reader over one photo and adds what they find; one of another capture is ignored. */
export function ingestFrame(
  session: CaptureSession,
  { lines = [], mrz, barcodes = [], session: sessionId }: ScannedFrame,
  label: string,
  weight = 1,
): FrameReading {
  if (!isSameCaptureSession(session, sessionId)) return { viz: null, kv: [] }
  const photo = { label, frame: `frame-${label}`, weight }
  const texts = lines.map(({ text }) => text)

  if (mrz) addZone(session, mrz, photo)
  session.evidence.push(...lineEvidence(lines, `ocr-${label}`))
  const kv = addPairs(session, lines, photo)
  const family = detectDocumentFamily(texts, barcodes)
  const viz = showsNoIdentity(session, texts, barcodes, family)
    ? null
    : addPrintedIdentity(session, lines, kv, photo)
  for (const barcode of barcodes) ingestBarcode(session, barcode)
  if (family) addFamilyPass(session, family, `family-${label}`, weight)
  return { viz, kv }
}

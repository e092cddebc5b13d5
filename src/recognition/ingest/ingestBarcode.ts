import { decodeBarcode } from '../barcodes/decodeBarcode'
import type { ScannedBarcode } from '../barcodes/scannedBarcode'
import { type CaptureSession, isSameCaptureSession, offerBase } from '../fusion/capturePass'
import { draftEvidence, draftPass } from '../fusion/draftPass'
import { type IdentityDraft, isGuess } from '../identityDraft'

const LONGEST_KEPT_PAYLOAD = 4000

/** Of two people's boarding passes in one picture, the later would mix into the first. */
function isOfOtherPassenger({ category, fullName }: IdentityDraft, { base }: CaptureSession) {
  const arePasses = category === 'boarding_pass' && base?.category === 'boarding_pass'
  return arePasses && Boolean(fullName && base.fullName) && fullName !== base.fullName
}

/**
 * Adds what a code says; null for a code that was read before, in another capture or on another
 * passenger's boarding pass.
 */
export function ingestBarcode(
  session: CaptureSession,
  barcode: ScannedBarcode,
): IdentityDraft | null {
  const { format, rawValue, rawBytes } = barcode
  const key = `${format}|${rawValue || rawBytes || ''}`
  if (!isSameCaptureSession(session, barcode.session) || session.seenBarcodes.has(key)) return null
  session.seenBarcodes.add(key)

  const draft = decodeBarcode(barcode)
  if (isOfOtherPassenger(draft, session)) return null
  const method = `barcode-${format?.toLowerCase() || 'unknown'}`
  const confidence = draft.confidence === 'unverified' ? 0.85 : 0.95
  const pass = draftPass(session, draft, 'barcode', method, session.session, confidence)
  session.passes.push({ ...pass, isGuess: isGuess(draft) })
  session.evidence.push(...draftEvidence(draft, 'barcode', pass.id))
  if (rawValue) {
    const text = rawValue.slice(0, LONGEST_KEPT_PAYLOAD)
    session.evidence.push({ kind: 'barcode', text, key: 'payload', label: format, pass: pass.id })
  }
  offerBase(session, draft)
  return draft
}

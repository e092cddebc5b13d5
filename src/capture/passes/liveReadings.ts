/*
 * Handles the scanner's codes and its late extended text against the shared capture state. A code
 * ends as a health pass, as a hint when it tells nothing about a person, or as the seed of a
 * capture decision. Extended text is added to the scan's session, and the draft is refreshed only
 * while it belongs to the current session.
 */
import { decodeBarcode } from '@/recognition/barcodes/decodeBarcode'
import type { ScannedBarcode } from '@/recognition/barcodes/scannedBarcode'
import { hasName, type IdentityDraft } from '@/recognition/identityDraft'
import { ingestBarcode } from '@/recognition/ingest/ingestBarcode'
import { ingestExtendedOcr } from '@/recognition/ingest/ingestExtendedOcr'
import { isStillHeldUp } from '@/selfscreen/heldPass'
import { currentScan } from '../engine/documentScan'
import { showHint } from '../engine/hints'
import { cap } from '../engine/state'
import type { DocScannerEvents } from '../scanner/scannerTypes'
import { captureDecision } from './captureDecision'
import { divertHealthPass, findHealthPass, passOver } from './healthPass'
import { refreshDraft } from './refreshDraft'

const LABEL_LENGTH = 8

/** Of a code that tells nothing about anybody, such as a shop's link. */
function carriesNothing(draft: IdentityDraft): boolean {
  const { category, documentNumber, dateOfBirth, fields } = draft
  if (category !== 'other' || hasName(draft) || documentNumber || dateOfBirth) return false
  // No fields at all also count as carrying nothing, since every() holds for an empty list.
  return Object.values(fields ?? {}).every(({ value }) => !value)
}

function notAPassText({ docLabel }: IdentityDraft): string {
  return `${docLabel || 'Code'} · not a health pass or ID · keep the camera on the document`
}

export function onBarcode(barcode: ScannedBarcode) {
  // A code that arrives while a draft is shown or a capture runs is dropped.
  if (cap.draft || cap.busy) return
  const healthPass = findHealthPass([barcode])
  // Comes before the diversion, so that a recorded pass still in view ends in a hint instead of a
  // second draft.
  if (healthPass && isStillHeldUp(healthPass.token, barcode.takenAt)) return passOver()
  if (healthPass) return divertHealthPass(healthPass)

  const decoded = decodeBarcode(barcode)
  if (carriesNothing(decoded)) return showHint(notAPassText(decoded), 'warn')
  const seed = ingestBarcode(currentScan().session, barcode)
  if (seed) void captureDecision(true, seed)
}

/** The slower reading of a photo, in scripts other than Latin. */
export function onExtendedText(event: DocScannerEvents['ocrExtended']) {
  const { lines, scripts, requestId, session } = event
  cap.extendedPending = false
  ingestExtendedOcr(currentScan().session, lines, requestId.slice(0, LABEL_LENGTH), session)
  const others = scripts.filter(script => script && script !== 'Latin')
  // The set keeps a script once, however many events name it.
  cap.scripts = [...new Set([...cap.scripts, ...others])]
  if (lines.length > 0 && cap.draft?.session === cap.session) refreshDraft()
}

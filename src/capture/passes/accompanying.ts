/*
 * Lets further documents be captured beside a main one. `addDocument` moves the main draft,
 * session and photo into `scan.held`; the next finished reading sees that and calls
 * `attachDocument`, which files the new document and brings the main one back. Photos change owner
 * on the way, and the order of the steps keeps them from being deleted.
 */
import { newCaptureSession } from '@/recognition/fusion/capturePass'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { resumeCamera } from '../engine/camera'
import { currentScan } from '../engine/documentScan'
import { releaseShot, replaceEvidence, takeEvidence } from '../engine/shots'
import { cap, type DocumentRole } from '../engine/state'
import { rearm } from '../guidance/tracking'

/**
 * The first match wins, so a draft with a flight is `boarding` even if it lists a vaccine. A visa
 * label counts only for a visa or travel document.
 */
export function documentRole(draft: IdentityDraft): DocumentRole {
  const { category, rawFormat, docLabel, extra } = draft
  if (category === 'boarding_pass' || rawFormat === 'IATA-BCBP' || extra.flight) return 'boarding'
  if (category === 'health_certificate' || extra.vaccinations || extra.vaccine) return 'health'
  const looksLikeVisa = extra.layout?.startsWith('MRV-') || /visa/i.test(docLabel)
  const isVisa = category === 'visa' || (category === 'travel_document' && looksLikeVisa)
  return isVisa ? 'visa' : 'supporting'
}

/** Puts the shown draft aside and looks for a document that goes with it, such as a visa. */
export async function addDocument() {
  if (!cap.draft) return
  const scan = currentScan()
  // Taking the photo out of `cap` keeps the next `replaceEvidence` from deleting it.
  scan.held = { draft: cap.draft, session: scan.session, shot: takeEvidence() }
  // A session of its own keeps the two documents' readings from being fused, and makes a reading
  // still running for the main one end without a draft.
  scan.session = newCaptureSession(cap.session)
  scan.mrzAccepted = false
  scan.recentTexts = []
  cap.draft = null
  rearm()
  await resumeCamera()
}

/** Back to the review of the main document. */
export function restorePrimary() {
  const scan = currentScan()
  if (!scan.held) return
  cap.draft = scan.held.draft
  scan.session = scan.held.session
  // Also deletes the photo of a second document that was given up.
  replaceEvidence(scan.held.shot)
  scan.held = null
}

export function attachDocument(draft: IdentityDraft) {
  // The photo must be taken before `restorePrimary`, which would release it.
  const document = { role: documentRole(draft), draft, evidenceName: null, shot: takeEvidence() }
  cap.attached = [...cap.attached, document]
  restorePrimary()
}

export function removeAttached(index: number) {
  // Comes before the filter, after which the index would point at another document.
  releaseShot(cap.attached[index]?.shot ?? null)
  cap.attached = cap.attached.filter((_, at) => at !== index)
}

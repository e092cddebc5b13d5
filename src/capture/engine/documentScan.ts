import { type CaptureSession, newCaptureSession } from '@/recognition/fusion/capturePass'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { resetTracking } from '../guidance/tracking'
import { DocScanner } from '../scanner/docScanner'
import type { CaptureShot } from '../scanner/scannerTypes'
import { quietly } from './quietly'
import { closeEditor, releaseShot, replaceEvidence } from './shots'
import { cap, noDocumentYet, nothingInView } from './state'
import { restartTiming } from './timing'

/** The traveller's main document, put aside while one that goes with it is captured. */
export interface HeldPrimary {
  draft: IdentityDraft
  session: CaptureSession
  shot: CaptureShot | null
}

/** All that the engine gathers for one traveller, beside what the screens show. */
export interface DocumentScan {
  /** Work that waits looks here afterwards: once it is set, results are dropped. */
  ended: boolean
  session: CaptureSession
  /** In the order in which the fields were first edited. */
  edits: Map<string, string | null>
  recentTexts: { at: number; lines: string[] }[]
  mrzAccepted: boolean
  held: HeldPrimary | null
  /** The photo that is taken and read behind the draft of a live zone. */
  enrichment: Promise<void> | null
}

const newScan = (): DocumentScan => ({
  ended: false,
  session: newCaptureSession(null),
  edits: new Map(),
  recentTexts: [],
  mrzAccepted: false,
  held: null,
  enrichment: null,
})

let scan = newScan()

export const currentScan = () => scan

/** What is shown stays; what is still on its way will be dropped. */
export function endScan() {
  scan.ended = true
  closeEditor(null)
}

export function dropHeldPrimary() {
  releaseShot(scan.held?.shot ?? null)
  scan.held = null
}

/** Leaves nothing of the last traveller: no reading, no edit, no picture. */
export function beginScan(): DocumentScan {
  endScan()
  dropHeldPrimary()
  replaceEvidence(null)
  for (const { shot } of cap.attached) releaseShot(shot)
  Object.assign(cap, noDocumentYet(), nothingInView())
  resetTracking()
  restartTiming()
  scan = newScan()
  return scan
}

/** Starts this document anew: what the camera has read of it, or still reads, is dropped. */
export function beginDocument() {
  const { held } = scan
  endScan()
  replaceEvidence(null)
  Object.assign(cap, { reading: 0, scripts: [], extendedPending: false })
  scan = { ...newScan(), held }
  // While the camera is still starting, its start opens the session.
  if (!cap.running) return
  cap.session = localSessionId()
  void openSession(scan)
}

/** Until the scanner has named a new session, it keeps out the events of the old one. */
export const localSessionId = () => `local-${Date.now()}`

/** Gives a scan the scanner's session id. What the officer has typed meanwhile stays. */
export async function openSession(opening: DocumentScan) {
  const answer = await quietly(DocScanner.startSession())
  if (opening.ended) return
  cap.session = opening.session.session = answer?.session ?? localSessionId()
  if (cap.draft) cap.draft = { ...cap.draft, session: cap.session }
}

/** Lets a draft that no reader made name the document in later fusions. */
export function offerAsBase(draft: IdentityDraft, session = scan.session) {
  session.base ??= { ...draft }
}

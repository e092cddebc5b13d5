import type { CaptureSession } from '@/recognition/fusion/capturePass'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { errorText } from '@/records/logger/errorText'
import { isStillHeldUp } from '@/selfscreen/heldPass'
import { captureText } from '../captureText'
import { pauseCamera, resumeCamera } from '../engine/camera'
import { beginDocument, currentScan, offerAsBase } from '../engine/documentScan'
import { feedbackByConfidence, okFeedback } from '../engine/feedback'
import { showHint } from '../engine/hints'
import { quietly } from '../engine/quietly'
import { resumeScanning } from '../engine/resumeScanning'
import { openEditor, releaseShot, replaceEvidence, takeStill } from '../engine/shots'
import { cap } from '../engine/state'
import { markTiming } from '../engine/timing'
import { tracking } from '../guidance/tracking'
import { DocScanner } from '../scanner/docScanner'
import type { CaptureShot } from '../scanner/scannerTypes'
import { capApp } from '../settings/captureApp'
import { attachDocument, restorePrimary } from './accompanying'
import { divertHealthPass, passOver } from './healthPass'
import { ownDraft } from './manualDrafts'
import { type PhotoTarget, runPhotoPasses } from './photoPasses'
import { refreshDraft } from './refreshDraft'

/** The decision that `busy` stands for: one of a stopped camera may end long after the next began. */
let latest: PhotoTarget | null = null

export const capturePhoto = () => captureDecision(false)

/** Takes a still and reads it into a draft. A seed is what the live camera has read already. */
export async function captureDecision(auto: boolean, seed: IdentityDraft | null = null) {
  if (!cap.running || cap.busy || cap.editor) return
  const scan = currentScan()
  const target = { scan, session: scan.session }
  latest = target
  cap.busy = true
  markTiming('captureDecision')
  cap.guidance = { instruction: 'capturing', ready: false, progress: 1, reason: 'burst' }
  showHint(captureText('g_capturing'), 'ok')
  try {
    await decide(target, auto, seed)
  } catch (error) {
    if (!scan.ended) await recover(errorText(error))
  } finally {
    if (latest === target) Object.assign(cap, { busy: false, reading: 0 })
  }
}

async function decide(target: PhotoTarget, auto: boolean, seed: IdentityDraft | null) {
  const { scan } = target
  if (cap.paused) await quietly(DocScanner.resume())
  const takenAt = Date.now()
  let shot = await (seed ? quietly(takeStill()) : takeStill())
  if (!scan.ended) await pauseCamera()
  if (scan.ended) return releaseShot(shot)

  if (shot && capApp.mode === 'burst') {
    replaceEvidence(shot)
    cap.burstCount += 1
    return
  }
  if (!auto && shot?.rawPath && capApp.settings.reviewCrop) {
    cap.busy = false
    shot = await openEditor(shot)
    if (scan.ended) return releaseShot(shot)
    if (!shot) return resumeScanning()
    cap.busy = true
  }
  const healthPass = await readShot(shot, target, seed)
  if (!healthPass) return
  cap.draft = null
  replaceEvidence(null)
  if (!auto || !isStillHeldUp(healthPass.token, takenAt)) return divertHealthPass(healthPass)
  beginDocument()
  // One photo of it is enough, however seldom the live camera can read it.
  tracking.armed = false
  await resumeCamera()
  passOver()
}

/** Gives the health pass that is on the photo; anything else becomes a draft. */
async function readShot(shot: CaptureShot | null, target: PhotoTarget, seed: IdentityDraft | null) {
  const { scan, session } = target
  replaceEvidence(shot)
  if (seed) offerAsBase(seed)
  const healthPass = shot && (await runPhotoPasses(shot, target, () => showEarlyDraft(target)))
  if (scan.ended || scan.session !== session) return null

  if (healthPass) return healthPass
  if (scan.held) {
    attachDocument(finalDraft(session, seed))
    okFeedback()
  } else if (cap.draft) {
    refreshDraft()
    markTiming('enriched')
    feedbackByConfidence(cap.draft)
  } else {
    cap.draft = finalDraft(session, seed)
    markTiming('draft')
    feedbackByConfidence(cap.draft)
  }
  return null
}

const hasFields = ({ fields }: IdentityDraft) => Object.keys(fields ?? {}).length > 0

/** The officer starts checking while the further frames are read. */
function showEarlyDraft({ scan, session }: PhotoTarget) {
  if (cap.draft || scan.held) return
  const fused = fuseSession(session)
  if (!hasFields(fused) || fused.category === 'none') return
  cap.draft = fused
  markTiming('draft')
}

/** A seed that says more than the fusion could, with what the fusion knows of its fields. */
export function seededDraft(seed: IdentityDraft, fused: IdentityDraft): IdentityDraft {
  const { fields, evidence, passIds } = fused
  return { ...seed, fields, evidence, passIds, session: cap.session }
}

function finalDraft(session: CaptureSession, seed: IdentityDraft | null): IdentityDraft {
  const fused = fuseSession(session)
  if (!hasFields(fused)) return seed ? seededDraft(seed, fused) : photographedDraft(session)
  if (fused.source !== 'none' || fused.category !== 'none') return fused
  // Values were read, of a document that no reader could name: it must not pass for none at all.
  session.base = photographedDraft(session)
  return fuseSession(session)
}

function photographedDraft({ evidence }: CaptureSession): IdentityDraft {
  return ownDraft({
    source: 'manual',
    category: 'other',
    docLabel: 'Document photographed — details typed',
    confidence: 'manual',
    notes: ['No machine-readable data found. Photo kept as evidence.'],
    evidence: [...evidence],
  })
}

async function recover(message: string) {
  if (currentScan().held) restorePrimary()
  // A draft that came up meanwhile, typed or of a live zone, is not lost with the photo.
  await (cap.draft ? pauseCamera() : resumeScanning())
  if (cap.running) showHint(`Capture failed: ${message}`, 'warn')
}

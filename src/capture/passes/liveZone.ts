/*
 * Shows a draft as soon as the live camera has read a machine-readable zone, then photographs the
 * document to enrich that draft. The running enrichment is kept on the scan, so that a caller can
 * wait for it within a time limit. The officer may move on during any wait, so the scan and
 * session are compared again before the shared state is changed.
 */
import { ingestLiveMrz } from '@/recognition/fusion/captureSession'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import { draftFromMrz } from '@/recognition/mrz/draftFromMrz'
import type { MrzReading } from '@/recognition/mrz/mrzReading'
import { errorText } from '@/records/logger/errorText'
import { pauseCamera } from '../engine/camera'
import { currentScan, offerAsBase } from '../engine/documentScan'
import { okFeedback } from '../engine/feedback'
import { releaseShot, replaceEvidence, takeStill } from '../engine/shots'
import { cap } from '../engine/state'
import { markTiming } from '../engine/timing'
import { captureDecision, seededDraft } from './captureDecision'
import { type PhotoTarget, runPhotoPasses } from './photoPasses'
import { refreshDraft } from './refreshDraft'

const ENRICHMENT_WAIT_MS = 6000

/** A zone that the live camera has read is shown at once; its photo follows behind the review. */
export function onLiveMrz(reading: MrzReading) {
  const scan = currentScan()
  if (cap.draft || scan.mrzAccepted) return
  const { session } = scan
  // Set before the slower work, so that a zone in the next frame returns above.
  scan.mrzAccepted = true
  markTiming('mrzAccepted')
  ingestLiveMrz(session, reading)
  const ofZone = draftFromMrz(reading, 'mrz')
  // While a main document is held, the zone seeds a capture decision and does not become the draft
  // directly.
  if (scan.held) {
    void captureDecision(true, ofZone)
    return
  }

  offerAsBase(ofZone)
  const fused = fuseSession(session)
  cap.draft = fused.documentNumber ? fused : seededDraft(ofZone, fused)
  markTiming('draft')
  okFeedback()
  scan.enrichment = enrichAfterLiveMrz({ scan, session }).finally(() => (scan.enrichment = null))
}

async function enrichAfterLiveMrz(target: PhotoTarget) {
  const { scan, session } = target
  // The officer may meanwhile have put this document aside, and need the camera for another.
  const isUnderReview = () => !scan.ended && scan.session === session
  try {
    const shot = await takeStill()
    if (isUnderReview()) await pauseCamera()
    // A late shot goes to the held main document if there is one, and is released otherwise.
    if (isUnderReview()) replaceEvidence(shot)
    else if (!scan.ended && scan.held) scan.held.shot = shot
    else return releaseShot(shot)

    await runPhotoPasses(shot, target)
    if (!isUnderReview()) return
    refreshDraft()
    markTiming('enriched')
  } catch (error) {
    if (!isUnderReview()) return
    console.warn(`[capture] enrich failed: ${errorText(error)}`)
    await pauseCamera()
  } finally {
    // Runs after the early returns too; an ended scan must not reset the count of its successor.
    if (!scan.ended) cap.reading = 0
  }
}

/** Gives the photo behind a live zone a few seconds to add what it has read. */
export async function awaitEnrichment() {
  const { enrichment } = currentScan()
  if (!enrichment) return
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeUp = new Promise(resolve => (timer = setTimeout(resolve, ENRICHMENT_WAIT_MS)))
  // Running out of time does not stop the enrichment, which may still refresh the draft.
  await Promise.race([enrichment, timeUp])
  clearTimeout(timer)
}

import { DocScanner } from '../scanner/docScanner'
import type { CaptureShot } from '../scanner/scannerTypes'
import { burstFrames, captureOptions } from '../settings/captureSettings'
import { quietly } from './quietly'
import { cap } from './state'

let endReview: ((result: CaptureShot | null) => void) | null = null

export const takeStill = () => DocScanner.capture(captureOptions(burstFrames()))

/** Deletes the pictures of a shot. */
export function releaseShot(shot: CaptureShot | null, keepMain = false) {
  if (!shot) return
  const { rawPath, path, passes = [] } = shot
  const pictures = [rawPath, keepMain ? undefined : path, ...passes.map(pass => pass.path)]
  const paths = pictures.flatMap(picture => picture || [])
  if (paths.length > 0) void quietly(DocScanner.discard({ paths }))
}

/** No photo of a document outlives its place. */
export function replaceEvidence(shot: CaptureShot | null) {
  releaseShot(cap.evidence)
  cap.evidence = shot
}

/** Hands the photo to somebody who will release it. */
export function takeEvidence(): CaptureShot | null {
  const shot = cap.evidence
  cap.evidence = null
  return shot
}

/** Lets the officer check the crop. Null for a retake. */
export function openEditor(shot: CaptureShot): Promise<CaptureShot | null> {
  cap.editor = shot
  return new Promise(resolve => (endReview = resolve))
}

/** Processing replaces the shot's picture; a retake, or a review that is over, releases the new one. */
export function followEditedShot(edited: CaptureShot) {
  if (cap.editor?.id === edited.id) cap.editor = edited
  else releaseShot(edited)
}

export function closeEditor(result: CaptureShot | null) {
  if (!result) releaseShot(cap.editor)
  cap.editor = null
  endReview?.(result)
  endReview = null
}

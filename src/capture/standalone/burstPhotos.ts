import { captureText } from '../captureText'
import { showToast } from '../engine/feedback'
import { resumeScanning } from '../engine/resumeScanning'
import { releaseShot, takeEvidence } from '../engine/shots'
import { cap } from '../engine/state'
import { capApp } from '../settings/captureApp'
import { queueExtraction } from './store/captureStore'

const TOAST_MS = 900

/** In rapid photo mode a still is kept to be read later, and the camera goes on at once. */
export async function queueBurstPhoto() {
  const shot = takeEvidence()
  if (!shot) return
  const { conveyance, officer } = capApp
  await queueExtraction(
    shot.path,
    shot.thumbnail ?? null,
    conveyance?.id ?? null,
    officer?.id ?? null,
  )
  releaseShot(shot, true)
  showToast(`${captureText('saved')} · ${cap.burstCount} queued`, TOAST_MS)
  await resumeScanning()
}

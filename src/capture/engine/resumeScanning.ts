/*
 * Clears one traveller's document away and turns the camera to the next. A newer scan can begin
 * during any wait here, so scan.ended is checked before going on.
 */
import { errorText } from '@/records/logger/errorText'
import { DocScanner } from '../scanner/docScanner'
import { cameraOptions, followCameraRun, resumeCamera, showCameraUnavailable } from './camera'
import { chipRun, stopChip } from './chipRun'
import { beginScan, localSessionId, openSession } from './documentScan'
import { cap } from './state'

/** Drops the draft and its photos, and looks for the next document. */
export async function resumeScanning() {
  const scan = beginScan()
  void stopChip()
  if (!cap.running) {
    cap.paused = false
    return
  }
  cap.session = localSessionId()
  const failure = chipRun.cameraStopped ? await restartCamera() : null
  if (scan.ended) return
  await openSession(scan)
  // A draft begun during the waits is being worked on, so the camera is not resumed behind it.
  if (scan.ended || cap.draft) return
  const resuming = resumeCamera()
  // Must follow the call above, which sets the aim hint before its first wait and would otherwise
  // cover the reason.
  if (failure) showCameraUnavailable(failure)
  await resuming
}

/** Gives why it failed, if it did. */
async function restartCamera(): Promise<string | null> {
  chipRun.cameraStopped = false
  try {
    const { generation } = await DocScanner.start(cameraOptions())
    followCameraRun(generation)
    return null
  } catch (error) {
    return errorText(error)
  }
}

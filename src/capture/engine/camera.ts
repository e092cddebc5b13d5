/*
 * Steers the camera for the capture screens and turns its failures into a hint and a code in
 * cap.cameraError. Most calls to the scanner go through quietly, so the shared cap state changes
 * even when the device does not follow. An error counts only for the run that followCameraRun was
 * last given; one that arrives earlier waits in lastError.
 */
import { errorText } from '@/records/logger/errorText'
import { beginLooking } from '@/selfscreen/heldPass'
import { rearm } from '../guidance/tracking'
import { DocScanner } from '../scanner/docScanner'
import type { CameraOptions, DocScannerEvents, ScanMode } from '../scanner/scannerTypes'
import { capApp } from '../settings/captureApp'
import { analysisResolution } from '../settings/captureSettings'
import { showAimHint, showHint } from './hints'
import { quietly } from './quietly'
import { cap, nothingInView } from './state'

const NO_RUN = -1
const ERROR_CODE = /^camera-[a-z-]{1,40}/
const AIM_HINTS = {
  auto: 'g_findDocument',
  mrz: 'aimMrz',
  barcode: 'aimAny',
  photo: 'g_findDocument',
} as const

/** The scanner's number of the camera's present run, which its errors carry. */
let cameraGeneration = NO_RUN
/**
 * Kept whichever run it belongs to, so that followCameraRun can look at it again once the run's
 * number is known.
 */
let lastError: DocScannerEvents['cameraError'] | null = null

export function cameraOptions(): CameraOptions {
  const { edgeDetection } = capApp.settings
  return { mode: cap.mode, resolution: analysisResolution(), edgeDetection }
}

/** While it is set, a page that lies over a native preview is see-through. */
export function markCameraLive(isLive: boolean) {
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle('camera-live', isLive)
  }
}

export async function pauseCamera() {
  cap.paused = true
  await quietly(DocScanner.pause())
}

export async function resumeCamera() {
  cap.paused = false
  beginLooking()
  showAimHint()
  await quietly(DocScanner.resume())
}

export async function setScanMode(mode: ScanMode) {
  Object.assign(cap, nothingInView(), { mode })
  rearm()
  showAimHint(AIM_HINTS[mode])
  // Built after cap has the new mode, since cameraOptions reads it from there.
  const options = cameraOptions()
  // The bars of a dense code need every pixel.
  if (mode === 'barcode') options.resolution = '1080p'
  await quietly(DocScanner.setMode(options))
}

export async function toggleTorch() {
  cap.torch = !cap.torch
  try {
    await DocScanner.setTorch({ on: cap.torch })
  } catch {
    // Off whichever way the switch was going, so a torch that failed to respond is not shown as
    // lit.
    cap.torch = false
  }
}

/** Fractions of the camera's frame. */
export async function focusAt(x: number, y: number) {
  await quietly(DocScanner.focusAt({ x, y }))
}

export const cameraErrorCode = () => cap.cameraError

export function showCameraUnavailable(reason: string) {
  showHint(`Camera unavailable: ${reason}`, 'warn', true)
}

export function reportStartFailure(error: unknown) {
  const message = errorText(error)
  if (message.includes('permission')) {
    cap.cameraError = 'camera-permission-denied'
    showHint('Camera permission denied — use Type details / No document', 'warn', true)
  } else {
    // Takes the code from the start of the message: "camera-in-use by another app" gives
    // camera-in-use, and "boom" gives camera-error.
    cap.cameraError = ERROR_CODE.exec(message)?.[0] ?? 'camera-error'
    showCameraUnavailable(message)
  }
}

/** Follows the errors of that run from now on; one may have come before the start answered. */
export function followCameraRun(generation = NO_RUN) {
  cameraGeneration = generation
  // Goes through the same comparison again, so an error left over from another run stays unseen.
  if (lastError) onCameraError(lastError)
}

export function onCameraError(error: DocScannerEvents['cameraError']) {
  lastError = error
  if (error.generation !== cameraGeneration) return
  cap.cameraError = error.code
  showCameraUnavailable(error.code)
}

export function onCameraRecovered({ generation }: DocScannerEvents['cameraRecovered']) {
  if (generation !== cameraGeneration || !cap.cameraError) return
  // Cleared before the hint, because showAimHint stays silent while cameraError is set. A
  // lastError left here would be shown again by the next followCameraRun with that number.
  cap.cameraError = lastError = null
  showAimHint()
}

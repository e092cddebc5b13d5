/*
 * Chooses a capture profile for the phone and stores it, so that later scans need not measure
 * again. Where the first facts do not settle it, a timer asks for the analysis rate until a full
 * window has been measured or the deadline is near. One timer is shared by all checks, and a stop
 * of the scanner cancels it.
 */
import { DEVICE_CAPTURE_PROFILES } from '../data/devices'
import { DocScanner } from '../scanner/docScanner'
import { capApp } from '../settings/captureApp'
import { analysisResolution, saveCaptureSettings, storedProfile } from '../settings/captureSettings'
import {
  chooseCaptureProfile,
  type DeviceCaptureProfile,
  needsRateMeasurement,
} from '../settings/deviceProfile'
import { cameraOptions } from './camera'
import { quietly } from './quietly'
import { cap } from './state'

const { measureMs, measureWithinMs } = DEVICE_CAPTURE_PROFILES
const MARGIN_MS = 250

let timer: ReturnType<typeof setTimeout> | undefined

export const cancelMeasurement = () => clearTimeout(timer)

/** Decides at a phone's first scan how hard it may be worked; a short scan leaves it to the next. */
export async function measureDeviceProfile() {
  if (capApp.settings.resolution !== 'auto' || storedProfile()) return
  const facts = await quietly(DocScanner.getAnalysisRate())
  if (!facts) return
  if (needsRateMeasurement(facts)) checkAfter(measureMs + MARGIN_MS, Date.now() + measureWithinMs)
  else await storeProfile(chooseCaptureProfile({ ...facts, fps: null }))
}

function checkAfter(ms: number, deadline: number) {
  cancelMeasurement()
  // A check that would fall past the deadline is not set, which leaves the profile undecided for
  // now.
  if (cap.running && Date.now() + ms <= deadline) timer = setTimeout(check, ms, deadline)
}

async function check(deadline: number) {
  if (storedProfile()) return
  const facts = await quietly(DocScanner.getAnalysisRate())
  if (!facts) return
  // Waits just for the missing part: with 3000 of 5000 ms measured, the next check comes after
  // 2250 ms.
  if (facts.ms < measureMs) checkAfter(measureMs - facts.ms + MARGIN_MS, deadline)
  else await storeProfile(chooseCaptureProfile(facts))
}

async function storeProfile(deviceProfile: DeviceCaptureProfile) {
  // Read before saving, as the stored profile can change the answer.
  const before = analysisResolution()
  await quietly(saveCaptureSettings({ deviceProfile }))
  // Barcode mode keeps its own 1080p, which cameraOptions would replace.
  if (!cap.running || cap.mode === 'barcode' || analysisResolution() === before) return
  await quietly(DocScanner.setMode(cameraOptions()))
}

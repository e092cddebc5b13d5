import { beginLooking } from '@/selfscreen/heldPass'
import { DocScanner } from '../scanner/docScanner'
import type { ScanMode } from '../scanner/scannerTypes'
import {
  cameraOptions,
  followCameraRun,
  markCameraLive,
  pauseCamera,
  reportStartFailure,
  setScanMode,
} from './camera'
import { chipRun } from './chipRun'
import { beginScan, currentScan, endScan, openSession } from './documentScan'
import { showAimHint } from './hints'
import { listenToScanner } from './listeners'
import { cancelMeasurement, measureDeviceProfile } from './profileMeasurement'
import { quietly } from './quietly'
import { blankPreview, cap } from './state'
import { subscription } from './subscription'

const listeners = subscription()

let currentOwner: unknown = null
/** Raised by every start and every stop: only the latest start goes on after a wait. */
let startGeneration = 0
let stopping: Promise<void> | null = null

/** Starts the camera for a new traveller, or only switches the mode when it runs. */
export async function startScanner(mode: ScanMode = 'auto', owner: unknown = null) {
  currentOwner = owner
  if (cap.running) return setScanMode(mode)
  startGeneration += 1
  const generation = startGeneration
  const isOvertaken = () => generation !== startGeneration

  // Before any wait, since the officer can type details whether or not the camera ever comes.
  beginScan()
  Object.assign(cap, blankPreview(), { mode, cameraError: null })

  await stopping
  if (isOvertaken()) return
  await listeners.open(listenToScanner)
  if (isOvertaken()) return
  markCameraLive(true)
  try {
    const camera = await DocScanner.start(cameraOptions())
    if (isOvertaken()) return
    Object.assign(cap, { running: true, paused: false, torchAvailable: camera.torch })
    beginLooking()
    await openSession(currentScan())
    if (isOvertaken()) return
    void measureDeviceProfile()
    showAimHint()
    followCameraRun(camera.generation)
    if (cap.draft) await pauseCamera()
  } catch (error) {
    if (isOvertaken()) return
    markCameraLive(false)
    reportStartFailure(error)
  }
}

/** A screen that has lost the camera to another cannot stop it; without an owner it always stops. */
export async function stopScanner(owner: unknown = null) {
  if (owner !== null && currentOwner !== null && owner !== currentOwner) return
  currentOwner = null
  startGeneration += 1
  followCameraRun()
  endScan()
  stopping ??= shutDown().finally(() => (stopping = null))
  await stopping
}

async function shutDown() {
  markCameraLive(false)
  Object.assign(cap, { running: false, paused: false, session: null })
  chipRun.cameraStopped = false
  cancelMeasurement()
  await quietly(DocScanner.endSession())
  await quietly(DocScanner.stop())
  await listeners.close()
  Object.assign(cap, { torch: false, quad: null, autoProgress: 0, busy: false, reading: 0 })
}

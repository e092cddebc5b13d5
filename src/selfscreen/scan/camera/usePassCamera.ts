/*
 * Opens the camera, shows its stream in the video element and lets the frame loop look for a pass,
 * which is handed on for verification. A start goes through loading the decoder, opening the
 * camera, scanning and listing the devices. It has its own abort signal and looks at it after each
 * wait, since a stop or a newer start may have come in between. Stopping is the one way in which
 * the loop, the stream and a pending start are ended together; resting, switching and failing go
 * through it.
 */
import { refAutoReset } from '@vueuse/core'
import { computed, type Ref, shallowRef } from 'vue'
import { TAXONOMY_CODES } from '@/records/diagnosticCodes'
import { isRecord } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { t } from '@/shell/language/translate'
import {
  type Camera,
  type CameraProblem,
  cameraProblemOf,
  canOpenCamera,
  listCameras,
  openCamera,
} from '@/shell/plugins/cameraStream'
import { beginLooking, isStillHeldUp } from '../../heldPass'
import type { LadderDecoder } from '../../ladder/scanLadder'
import { extractPassToken } from '../../passText'
import { type CameraProblemState, isHandlingPass, type ScanState } from '../scanState'
import { createFrameLoop } from './frameLoop'
import { createTorch } from './torch'
import type { Ladder } from './useLadder'

/**
 * Measured from the time in `lastAccepted`: the same token 1.5 seconds later is dropped, after 4
 * seconds it is taken again.
 */
const SAME_TOKEN_MS = 4000
const FLASH_MS = 120
const NOT_A_PASS = 'Not a health pass — keep the QR in frame'
const PASS_IS_DONE = 'Already scanned — next traveller'

const PROBLEMS: Record<CameraProblem, { screen: CameraProblemState; text?: string }> = {
  denied: { screen: 'denied' },
  missing: { screen: 'nocam' },
  busy: { screen: 'error', text: 'The camera is in use by another app.' },
  failed: { screen: 'error', text: 'Could not start the camera.' },
}

interface Needs {
  video: Readonly<Ref<HTMLVideoElement | null>>
  ladder: Ladder
  /** The screen is in front, and the application too. */
  isWatched(): boolean
  /**
   * Gets the token taken out of the decoded text, not the text itself.
   */
  verifyPass(text: string, method: string): unknown
}

/**
 * Browsers give no camera to a page on plain http, except on the device itself. The `$` keeps a
 * name that merely begins with localhost from passing.
 */
const isInsecure = () =>
  location.protocol === 'http:' && !/^(localhost$|127\.)/.test(location.hostname)

/** The camera of the pass scanner: it starts, reads, rests and stops. */
export function usePassCamera(state: ScanState, { video, ladder, isWatched, verifyPass }: Needs) {
  const camera = shallowRef<Camera | null>(null)
  const devices = shallowRef<MediaDeviceInfo[]>([])
  const flash = refAutoReset(false, FLASH_MS)
  const torch = createTorch(camera)
  const loop = createFrameLoop(state, { torch, acceptDecodedText: acceptSeen, restCamera })
  let decoder: LadderDecoder | null = null
  /** Where the camera in use stands in `devices`; while that is unknown, the rear one is asked for. */
  let deviceIndex = -1
  let starting: AbortController | null = null

  const isLive = () => camera.value?.track.readyState === 'live'

  function showProblem(screen: CameraProblemState, text = '') {
    // A camera problem must not take the screen from a pass that is being handled.
    if (!isHandlingPass(state)) Object.assign(state, { screen, problemText: text })
  }

  /** Starts the camera unless it runs or is starting, or the pass comes from primary screening. */
  async function ensureCamera() {
    if (starting || isLive() || state.cameFromPrimary || !isWatched()) return
    const start = new AbortController()
    starting = start
    try {
      await startCamera(start.signal)
    } catch (error) {
      failStart(error, start.signal)
    } finally {
      // A start that was given up ends later than the one that replaced it. Clearing without this
      // check would forget the newer start, and a third could then run beside it.
      if (starting === start) starting = null
    }
  }

  async function startCamera(signal: AbortSignal) {
    state.coach = ''
    if (isInsecure()) return showProblem('insecure')
    if (!canOpenCamera()) return showProblem('nocam')
    decoder = await ladder.loadLadder()
    if (signal.aborted) return
    if (!decoder) return reportMissingDecoder()

    const opened = await openCamera({ deviceId: devices.value[deviceIndex]?.deviceId, signal })
    // A camera that opens after the stop was never put in `camera`, so `stopCamera` could not
    // reach it. It has to be closed here or its light stays on.
    if (!opened || signal.aborted) return opened?.close()
    // Set before the video is looked for, so that `stopCamera` below can close it.
    camera.value = opened
    if (!video.value) {
      stopCamera()
      return showProblem('error', t('Camera surface unavailable.'))
    }
    video.value.srcObject = opened.stream
    // It is muted and plays by itself: a refusal only means that it was stopped meanwhile.
    video.value.play().catch(() => {})
    // While a pass is being handled the camera only stays on; `resumeScanning` starts the loop
    // later.
    if (!isHandlingPass(state)) scan()
    await findAmongDevices(opened, signal)
  }

  async function findAmongDevices({ track }: Camera, signal: AbortSignal) {
    // Listed only now, because browsers hold back the device ids until the camera has been
    // allowed.
    const listed = await listCameras()
    if (signal.aborted) return
    devices.value = listed
    const index = listed.findIndex(({ deviceId }) => deviceId === track.getSettings().deviceId)
    // A track that is not in the list leaves the earlier index as it was.
    if (index >= 0) deviceIndex = index
  }

  function reportMissingDecoder() {
    showProblem('error', t('The QR decoder could not be loaded. Enter the code below, or retry.'))
    const present = { ladder: ladder.hasCode(), decoder: false }
    logger.report(TAXONOMY_CODES.SCAN_DECODER_MISSING, 'scan ladder unavailable', present)
  }

  /** A start that was given up only reports: a newer one may own the camera by now. */
  function failStart(error: unknown, signal: AbortSignal) {
    const { screen, text } = PROBLEMS[cameraProblemOf(error)]
    if (!signal.aborted) {
      stopCamera()
      // The next try asks for the rear camera again, not for a device that may have gone.
      deviceIndex = -1
      showProblem(screen, t(text))
    }
    const message = `camera start failed: ${(isRecord(error) && error.name) || errorText(error)}`
    logger.report(TAXONOMY_CODES.SCAN_CAMERA_UNAVAILABLE, message, { state: screen }, 'WARN')
  }

  function scan() {
    state.screen = 'scanning'
    beginLooking()
    if (video.value && decoder) loop.startFrameLoop(video.value, decoder)
  }

  /** Looks for the next pass, at once where the camera is still on. */
  function resumeScanning() {
    // A live camera is used again without a new start, which saves the wait for the stream.
    if (isLive()) return scan()
    state.screen = 'init'
    void ensureCamera()
  }

  function stopCamera() {
    // Aborted first, so that a start which is still waiting gives up. With `starting` cleared, a
    // new start may follow at once.
    starting?.abort()
    starting = null
    loop.stopFrameLoop()
    camera.value?.close()
    camera.value = null
  }

  function restCamera() {
    stopCamera()
    state.screen = 'resting'
    state.coach = ''
  }

  function noteActivity() {
    loop.keepAwake()
    // Any other screen either has its camera on or needs more than a touch to leave.
    if (state.screen === 'resting') void ensureCamera()
  }

  const canSwitch = computed(() => devices.value.length > 1)

  function switchCamera() {
    if (!canSwitch.value) return
    // With two cameras, index 1 leads to (1 + 1) % 2 = 0. An unknown index counts as 0 and leads
    // to 1.
    deviceIndex = (Math.max(deviceIndex, 0) + 1) % devices.value.length
    // Without the stop, `ensureCamera` would find a live camera and return.
    stopCamera()
    void ensureCamera()
  }

  /** Unlike a photo that the officer chooses, a pass may be before the camera for no reason. */
  function acceptSeen(text: string, method: string) {
    if (isStillHeldUp(extractPassToken(text) ?? '')) state.coach = PASS_IS_DONE
    else acceptDecodedText(text, method)
  }

  function acceptDecodedText(text: string, method: string) {
    const token = extractPassToken(text)
    if (!token) {
      state.coach = NOT_A_PASS
      return
    }
    const last = state.lastAccepted
    // Dropped without a word: the flash and the verification have already been given for this
    // pass.
    if (token === last?.text && Date.now() - last.at < SAME_TOKEN_MS) return
    flash.value = true
    logger.timing('scan', 'decode', loop.scanningMs(), { method })
    verifyPass(token, method)
  }

  return {
    torch,
    flash,
    canSwitch,
    detected: loop.detected,
    idleMs: loop.idleMs,
    stopFrameLoop: loop.stopFrameLoop,
    ensureCamera,
    resumeScanning,
    stopCamera,
    noteActivity,
    switchCamera,
    acceptDecodedText,
  }
}

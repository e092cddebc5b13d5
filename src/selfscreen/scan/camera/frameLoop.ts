/*
 * Takes the middle square of the playing camera picture on animation frames, has a ladder decoder
 * read it, and hands any text it finds to the caller. What the decoder says about light and failed
 * time becomes the coach line in the shared scan state, and may switch the torch on. A run object
 * holds what belongs to one start, and a frame whose run has been replaced while it was being
 * decoded is dropped. The loop ends when it is stopped, or calls for the camera to rest after an
 * idle time.
 */
import { promiseTimeout } from '@vueuse/core'
import { ref } from 'vue'
import { sessionStore } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import { lockScreen } from '@/shell/lock/appLock'
import type { LadderDecoder } from '../../ladder/scanLadder'
import type { ScanState } from '../scanState'
import { createSurface } from './surface'
import type { Torch } from './torch'

const FRAME_MIN_INTERVAL_MS = 70
const FRAME_MAX_SIDE = 768
const IDLE_REST_MS = 90_000
const TORCH_COACH = 'Torch on — dark scene'

interface Needs {
  torch: Torch
  acceptDecodedText(text: string, method: string): void
  restCamera(): void
}

/** One run of the loop, from its start to the next pass. */
interface Run {
  video: HTMLVideoElement
  ladder: LadderDecoder
  analysedAt: number
  /** 0 while there is light. */
  darkSince: number
}

/** Hands the middle of the camera's picture to the ladder, one frame at a time. */
export function createFrameLoop(state: ScanState, { torch, acceptDecodedText, restCamera }: Needs) {
  const chosenIdleMs = Number(sessionStore.get('scan.idle_ms'))
  // A stored value that is absent, not a number, zero or negative fails this test, and 90 seconds
  // hold instead.
  const idleMs = chosenIdleMs > 0 ? chosenIdleMs : IDLE_REST_MS
  const surface = createSurface()
  /** A code is in sight. */
  const detected = ref(false)
  let run: Run | null = null
  let frameRequest = 0
  // This is kept outside the run on purpose of the shared canvas: a decode left over from a
  // stopped run still holds back the next run until it has ended.
  let isDecoding = false
  let startedAt = Date.now()
  let activeAt = startedAt

  const scanningMs = () => Date.now() - startedAt

  function keepAwake() {
    activeAt = Date.now()
  }

  function startFrameLoop(video: HTMLVideoElement, ladder: LadderDecoder) {
    stopFrameLoop()
    run = { video, ladder, analysedAt: 0, darkSince: 0 }
    startedAt = Date.now()
    keepAwake()
    frameRequest = requestAnimationFrame(frameTick)
  }

  function stopFrameLoop() {
    run = null
    cancelAnimationFrame(frameRequest)
    detected.value = false
  }

  function frameTick() {
    if (!run) return
    // The next frame is asked for before the early returns below, as each of them would otherwise
    // end the loop. Resting has to cancel this request again.
    frameRequest = requestAnimationFrame(frameTick)
    const { video, ladder, analysedAt } = run
    const now = Date.now()
    if (now - activeAt > idleMs) return restCamera()
    if (!detected.value && scanningMs() >= ladder.thresholds.GENERIC_AFTER_MS) {
      state.coach ||= ladder.genericCoach
    }
    if (isDecoding || now - analysedAt < FRAME_MIN_INTERVAL_MS || lockScreen.open) return
    // The time is noted before the video is checked, so a video without a picture is also tried
    // only once in 70 ms.
    run.analysedAt = now
    if (video.readyState < video.HAVE_CURRENT_DATA || !video.videoWidth) return
    isDecoding = true
    analyseFrame(run, now)
      .catch(error => console.debug('[scan] frame skipped:', errorText(error)))
      .finally(() => (isDecoding = false))
  }

  function cropOf(video: HTMLVideoElement) {
    const { videoWidth: width, videoHeight: height } = video
    // A picture of 1920 × 1080 gives a square of 1080 that starts 420 from the left, drawn at 768
    // × 768. A smaller picture is not enlarged.
    const square = Math.min(width, height)
    const side = Math.min(square, FRAME_MAX_SIDE)
    const [left, top] = [(width - square) / 2, (height - square) / 2]
    return surface.pixelsOf(side, side, context =>
      context.drawImage(video, left, top, square, square, 0, 0, side, side),
    )
  }

  async function analyseFrame(own: Run, now: number) {
    const { video, ladder } = own
    const frame = cropOf(video)
    const stats = ladder.stats(frame)
    // The first dark frame sets the time, later ones keep it, and one light frame sets it back to
    // 0, so darkness has to be unbroken to add up.
    own.darkSince = stats.luma < ladder.thresholds.LUMA_DARK ? own.darkSince || now : 0
    const scene = {
      darkMs: own.darkSince && now - own.darkSince,
      failMs: now - startedAt,
      torchSupported: torch.isSupported.value,
      torchOn: torch.isOn.value,
    }
    // What is told of a code in sight stays until the next frame has been read.
    if (!detected.value) state.coach = ladder.advise(stats, scene).coach ?? state.coach

    // Taking a frame and working on it are too much for a slow phone at one go.
    await promiseTimeout(0)
    const result = await ladder.decode(surface.canvas, frame, scene.failMs)
    // During the two waits above the loop may have been stopped or started anew, or the lock may
    // have come up; the result then belongs to nobody.
    if (run !== own || lockScreen.open) return
    detected.value = result !== null
    if (result) keepAwake()
    if (result?.text) return acceptDecodedText(result.text, result.method)

    const overflow = ladder.overflowFrom(result, frame.width, frame.height)
    const advice = ladder.advise(stats, { ...scene, overflow, detected: detected.value })
    if (advice.torch) void torch.setTorch(true, 'auto')
    state.coach = advice.coach ?? (torch.mode.value === 'auto' ? TORCH_COACH : '')
  }

  return { idleMs, detected, scanningMs, keepAwake, startFrameLoop, stopFrameLoop }
}

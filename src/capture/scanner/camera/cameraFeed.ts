import { type Camera, cameraProblemOf, openCamera } from '@/shell/plugins/cameraStream'

const FAILURES = {
  denied: 'camera-permission-denied',
  missing: 'camera-not-found',
  busy: 'camera-in-use',
  failed: 'camera-start-failed',
}

const FRAME_POLL_MS = 15
const FRAME_PATIENCE_MS = 3_000

export interface CameraFeed {
  readonly camera: Camera
  /** A frame that was not handed out before, reduced to that short side. It fails when none comes. */
  nextFrame(shortSide?: number): Promise<ImageBitmap>
}

interface FeedWatcher {
  onPreview(stream: MediaStream | null): void
  onLost(code: string): void
  onRecovered(): void
}

export const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

async function open(signal: AbortSignal) {
  const camera = await openCamera({ signal }).catch(error => {
    throw new Error(FAILURES[cameraProblemOf(error)], { cause: error })
  })
  if (signal.aborted) camera?.close()
  if (signal.aborted || !camera) throw new Error('camera-stopped')
  signal.addEventListener('abort', camera.close)
  return camera
}

/**
 * Runs the camera until the signal ends it. A phone takes the camera away for a call or another
 * app; it is opened again when the officer comes back.
 */
export async function openFeed(signal: AbortSignal, watcher: FeedWatcher): Promise<CameraFeed> {
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true })
  let camera = await open(signal)
  let isReopening = false
  let lastFrameTime = -1

  function show() {
    const { track, stream } = camera
    video.srcObject = stream
    watcher.onPreview(stream)
    // A stream that does not play gives no frames, which is told where they are waited for.
    video.play().catch(() => {})
    track.addEventListener('mute', () => watcher.onLost('camera-interrupted'), { signal })
    track.addEventListener('unmute', watcher.onRecovered, { signal })
    track.addEventListener('ended', reopen, { signal })
  }

  async function reopen() {
    if (camera.track.readyState !== 'ended' || isReopening) return
    watcher.onLost('camera-disconnected')
    if (document.hidden) return
    isReopening = true
    const reopened = await open(signal).catch(() => null) // The loss stands, and has been told.
    isReopening = false
    if (!reopened || signal.aborted) return
    camera = reopened
    show()
    watcher.onRecovered()
  }

  async function nextFrame(shortSide = Infinity) {
    const hasNewFrame = () =>
      video.readyState >= video.HAVE_CURRENT_DATA && video.currentTime !== lastFrameTime
    for (let waited = 0; !hasNewFrame(); waited += FRAME_POLL_MS) {
      if (signal.aborted || waited > FRAME_PATIENCE_MS) throw new Error('camera-no-picture')
      if (video.paused && !document.hidden) video.play().catch(() => {})
      await wait(FRAME_POLL_MS)
    }
    lastFrameTime = video.currentTime
    const { videoWidth, videoHeight } = video
    const scale = Math.min(1, shortSide / Math.min(videoWidth, videoHeight))
    return createImageBitmap(video, {
      resizeWidth: Math.round(videoWidth * scale),
      resizeHeight: Math.round(videoHeight * scale),
      resizeQuality: 'medium',
    })
  }

  if (signal.aborted) throw new Error('camera-stopped')
  signal.addEventListener('abort', () => {
    video.srcObject = null
    watcher.onPreview(null)
  })
  document.addEventListener('visibilitychange', reopen, { signal })
  show()
  return {
    get camera() {
      return camera
    },
    nextFrame,
  }
}

/** What cameras offer beyond the standard's types. */
interface CameraCapabilities extends MediaTrackCapabilities {
  torch?: boolean
  focusMode?: string[]
}

interface CameraConstraints extends MediaTrackConstraintSet {
  torch?: boolean
  focusMode?: string
  pointsOfInterest?: { x: number; y: number }[]
}

export interface Camera {
  stream: MediaStream
  track: MediaStreamTrack
  hasTorch: boolean
  /** Fails when the camera refuses. */
  setTorch(on: boolean): Promise<void>
  /** Fractions of the frame. A camera that cannot be told where to focus goes on as before. */
  focusAt(x: number, y: number): Promise<void>
  close(): void
}

export type CameraProblem = 'denied' | 'missing' | 'busy' | 'failed'

const PROBLEMS = new Map<string, CameraProblem>([
  ['NotAllowedError', 'denied'],
  ['SecurityError', 'denied'],
  ['NotFoundError', 'missing'],
  ['OverconstrainedError', 'missing'],
  ['DevicesNotFoundError', 'missing'],
  ['NotSupportedError', 'missing'],
  ['NotReadableError', 'busy'],
  ['TrackStartError', 'busy'],
])

/** A camera that was closed a moment ago, by us or another app, is still busy for a while. */
const RETRY_WAITS_MS = [400, 800, 1200]

/** Whether this web view can ask for a camera; on an insecure address none can. */
export function canOpenCamera(): boolean {
  return typeof navigator.mediaDevices?.getUserMedia === 'function'
}

export function cameraProblemOf(error: unknown): CameraProblem {
  const name = typeof error === 'object' && error && 'name' in error ? error.name : ''
  return PROBLEMS.get(String(name)) ?? 'failed'
}

/** The phone's cameras; none when it will not tell. */
export async function listCameras(): Promise<MediaDeviceInfo[]> {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices()
    return devices.filter(({ kind }) => kind === 'videoinput')
  } catch {
    return []
  }
}

interface OpenOptions {
  /** One of `listCameras`; without it the rear camera, where there is one. */
  deviceId?: string
  /** Ends the opening: no camera stays on, and the answer is null. */
  signal?: AbortSignal
}

/** Opens a camera that focuses by itself. It fails with the browser's error: see `cameraProblemOf`. */
export async function openCamera({ deviceId, signal }: OpenOptions = {}): Promise<Camera | null> {
  const stream = await requestStream(signal, {
    width: { ideal: 1920 },
    height: { ideal: 1080 },
    ...(deviceId ? { deviceId: { exact: deviceId } } : { facingMode: { ideal: 'environment' } }),
  })
  if (!stream) return null
  if (!signal?.aborted) return cameraOf(stream)
  stopTracks(stream)
  return null
}

async function requestStream(signal: AbortSignal | undefined, video: MediaTrackConstraints) {
  for (let attempt = 0; !signal?.aborted; attempt += 1) {
    try {
      return await navigator.mediaDevices.getUserMedia({ video, audio: false })
    } catch (error) {
      const wait = RETRY_WAITS_MS[attempt]
      if (wait === undefined || signal?.aborted || cameraProblemOf(error) !== 'busy') throw error
      await new Promise(resolve => setTimeout(resolve, wait))
    }
  }
  return null
}

function stopTracks(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}

function capabilitiesOf(track: MediaStreamTrack): CameraCapabilities {
  try {
    return track.getCapabilities()
  } catch {
    return {} // Older web views do not tell.
  }
}

function cameraOf(stream: MediaStream): Camera {
  const [track] = stream.getVideoTracks()
  if (!track) throw new DOMException('The stream has no picture', 'NotFoundError')
  const { torch, focusMode = [] } = capabilitiesOf(track)
  const ask = (constraints: CameraConstraints) =>
    track.applyConstraints({ advanced: [constraints] })
  const focus = async (constraints: CameraConstraints) => {
    if (!focusMode.includes('continuous')) return
    // A refusal leaves the camera's own focus, which serves too.
    await ask({ focusMode: 'continuous', ...constraints }).catch(() => {})
  }

  void focus({})
  return {
    stream,
    track,
    hasTorch: torch === true,
    setTorch: on => ask({ torch: on }),
    focusAt: (x, y) => focus({ pointsOfInterest: [{ x, y }] }),
    close: () => stopTracks(stream),
  }
}

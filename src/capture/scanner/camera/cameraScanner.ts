/*
 * Runs the web view's camera as a document scanner: one run at a time holds the feed, and a loop
 * over its frames emits what it reads. A start, stop, pause, mode change or new session ends that
 * loop first, and another begins only if a feed is open and not paused. Stills are taken from the
 * same feed but read on request, outside the loop.
 */
import { uuidV7 } from '@/recognition/identifiers'
import type { AnalysisRate, CameraOptions, DocScannerPlugin } from '../scannerTypes'
import { type CameraFeed, openFeed } from './cameraFeed'
import { readLive } from './liveReading'
import { frameReader, textReader } from './readers'
import { createScannerEvents, type Emit } from './scannerEvents'
import { discardStills, readStill, reprocessShot, takeShot } from './stills'

/** One run of the camera, from a start to its stop. */
interface Run {
  generation: number
  ending: AbortController
  options: CameraOptions
  feed: CameraFeed | null
  isPaused: boolean
  /** Frame after frame could not be read, and that has been told. */
  isFailing: boolean
}

/** Counts the frames read; the time between readings, when the camera is paused, does not count. */
function createRateMeter() {
  let [ms, frames] = [0, 0]
  let lastAt: number | null = null
  return {
    interrupt() {
      lastAt = null
    },
    // The first frame after an interruption only sets the mark. Frames at 0, 100 and 250 ms give
    // two intervals over 250 ms, so 8 fps.
    count() {
      const now = performance.now()
      if (lastAt !== null) [ms, frames] = [ms + now - lastAt, frames + 1]
      lastAt = now
    },
    read(): AnalysisRate {
      const gigabytes = 'deviceMemory' in navigator ? Number(navigator.deviceMemory) : 0
      // To say 0 would make the best phones of those that keep it secret pass for the weakest.
      if (!gigabytes) throw new Error('camera-memory-unknown')
      const fps = ms ? (1000 * frames) / ms : 0
      return { ms, fps, totalMemMb: 1024 * gigabytes, lowRam: gigabytes <= 1 }
    },
  }
}

/** Our own scanner: the web view's camera, and readers in workers. */
export function createCameraScanner(
  onPreview: (stream: MediaStream | null) => void,
): DocScannerPlugin {
  const { addListener, emit } = createScannerEvents()
  let run: Run | null = null
  let generations = 0
  let session: string | null = null
  let reading: AbortController | undefined
  let rate = createRateMeter()

  /** Drops the frame being read and all that was seen, and reads on if the camera is live. */
  function readAfresh() {
    reading?.abort()
    rate.interrupt()
    const live = run
    // A start sets the run before its feed exists: a mode set meanwhile is only stored, and the
    // loop begins with it once the feed arrives.
    if (!live?.feed || live.isPaused) return
    reading = new AbortController()
    const { signal } = reading
    const { feed, options, generation } = live
    const emitLive: Emit = (name, event) => {
      // The session is looked up at emit time, yet fits the frame, because changing it aborts this
      // signal in the same step.
      if (!signal.aborted) emit(name, event && { ...event, session })
    }
    const onFrameRead = () => {
      rate.count()
      // The flag belongs to the run, so a failure told by one loop is taken back by the next.
      if (live.isFailing) emit('cameraRecovered', { generation })
      live.isFailing = false
    }
    const onFailing = (code: string) => {
      live.isFailing = true
      emit('cameraError', { code, generation })
    }
    readLive({ feed, options, signal, emit: emitLive, onFrameRead, onFailing })
  }

  function change(changes: Partial<Run>) {
    if (run) Object.assign(run, changes)
    readAfresh()
  }

  function liveFeed() {
    if (!run?.feed) throw new Error('camera-not-running')
    return run.feed
  }

  async function stop() {
    run?.ending.abort()
    // Cleared before `readAfresh`, which would otherwise start a new loop on the ended feed.
    run = null
    readAfresh()
  }

  return {
    async start(options) {
      void stop()
      generations += 1
      const generation = generations
      const ending = new AbortController()
      run = { generation, ending, options, feed: null, isPaused: false, isFailing: false }
      rate = createRateMeter()
      frameReader.prepare()
      const feed = await openFeed(ending.signal, {
        onPreview,
        onLost: code => emit('cameraError', { code, generation }),
        onRecovered: () => emit('cameraRecovered', { generation }),
      })
      // A stop or second start may have ended this run during the wait; its feed would otherwise
      // be put into the newer run.
      if (ending.signal.aborted) throw new Error('camera-stopped')
      textReader.prepare()
      change({ feed })
      return { torch: feed.camera.hasTorch, generation }
    },
    stop,
    pause: async () => change({ isPaused: true }),
    resume: async () => change({ isPaused: false }),
    async setMode(options) {
      // Timings taken at another resolution must not mix into the average.
      if (options.resolution !== run?.options.resolution) rate = createRateMeter()
      change({ options })
    },
    setTorch: async ({ on }) => liveFeed().camera.setTorch(on),
    focusAt: async ({ x, y }) => liveFeed().camera.focusAt(x, y),
    async startSession() {
      session = uuidV7()
      readAfresh()
      return { session }
    },
    async endSession() {
      session = null
      readAfresh()
    },
    capture: async options => takeShot(liveFeed(), options),
    async ocrImage(request) {
      // Taken before the wait, since the session may end or change while the picture is read.
      const askedIn = session
      const { mrz, barcodes, ...answer } = await readStill(request)
      return {
        ...answer,
        mrz: mrz && { ...mrz, session: askedIn },
        barcodes: barcodes.map(barcode => ({ ...barcode, session: askedIn })),
        session: askedIn,
      }
    },
    processDocument: reprocessShot,
    discard: async ({ paths }) => discardStills(paths),
    getAnalysisRate: async () => rate.read(),
    addListener,
  }
}

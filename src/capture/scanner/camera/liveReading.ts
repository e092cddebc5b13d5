import type { CameraOptions, Quad } from '../scannerTypes'
import { type CameraFeed, wait } from './cameraFeed'
import { frameReader, textReader } from './readers'
import type { Emit } from './scannerEvents'
import { createZoneWatch } from './zoneWatch'

const SHORT_SIDES = { '720p': 720, '1080p': 1080 }
/** Quick phones need not read more often than this, and stay cooler. */
const FRAME_INTERVAL_MS = 100
const TEXT_PAUSE_MS = 300
/** Codes and zones are read at once; only a document that has neither needs its print read live. */
const FIRST_TEXT_AFTER_MS = 700
const RETRY_MS = 500
const FAILURES_BEFORE_TELLING = 3

interface LiveReading {
  feed: CameraFeed
  options: CameraOptions
  /** Ends the reading; a frame that is being read is dropped. */
  signal: AbortSignal
  /** Passes nothing on once the signal has ended the reading. */
  emit: Emit
  onFrameRead(): void
  onFailing(code: string): void
}

const codeOf = (error: unknown) =>
  /camera-[a-z-]+/.exec(String(error))?.[0] ?? 'camera-reader-unavailable'

/** Reads the camera's frames, one at a time: those that pass meanwhile are not looked at. */
export function readLive({ feed, options, signal, emit, onFrameRead, onFailing }: LiveReading) {
  const { mode, resolution, edgeDetection } = options
  const readsZones = mode === 'auto' || mode === 'mrz'
  const zoneWatch = createZoneWatch(emit)
  let outline: Quad | null = null
  let isZoneInView = false

  async function readFrame() {
    const frame = await feed.nextFrame(SHORT_SIDES[resolution])
    const takenAt = Date.now()
    const read = await frameReader.ask('readFrame', frame, {
      edgeDetection,
      zoneSize: readsZones ? zoneWatch.nextSize() : null,
      codes: mode === 'auto' || mode === 'barcode',
    })
    if (signal.aborted) return
    onFrameRead()
    outline = read.outline
    isZoneInView = read.zone !== null
    // What was read goes first: a steady outline alone would start a capture that knows less.
    if (readsZones) zoneWatch.see(read.zone)
    for (const barcode of read.barcodes) emit('barcode', { ...barcode, takenAt })
    emit('quality', read.quality)
    if (edgeDetection) emit('docQuad', outline ? { found: true, p: outline } : { found: false })
  }

  async function readFrames() {
    for (let failures = 0; !signal.aborted; ) {
      try {
        await Promise.all([readFrame(), wait(FRAME_INTERVAL_MS)])
        failures = 0
      } catch (error) {
        failures += 1
        if (failures === FAILURES_BEFORE_TELLING && !signal.aborted) onFailing(codeOf(error))
        await wait(RETRY_MS)
      }
    }
  }

  async function readText() {
    const frame = await feed.nextFrame(SHORT_SIDES[resolution])
    const request = { outline, zone: null, anyWayUp: false }
    emit('ocrText', { lines: await textReader.ask('readText', frame, request) })
  }

  async function readTexts() {
    await wait(FIRST_TEXT_AFTER_MS)
    while (!signal.aborted) {
      // Zones and codes are read without the text engine, and a still tells when it is missing.
      if (!isZoneInView) await readText().catch(() => wait(10 * RETRY_MS))
      await wait(TEXT_PAUSE_MS)
    }
  }

  void readFrames()
  if (mode !== 'photo') void readTexts()
}

import { turned, WHOLE_PICTURE } from '../reading/quads'
import type {
  CaptureShot,
  EnhanceMode,
  OcrAnswer,
  OcrRequest,
  ProcessedPicture,
  ProcessRequest,
  Quad,
  StillOptions,
} from '../scannerTypes'
import type { CameraFeed } from './cameraFeed'
import { frameReader, textReader } from './readers'

const LONGEST_BURST = 5

interface Still {
  /** What is read. A page that was cropped by guess is read from its photo, which has lost nothing. */
  source: Blob
  outline: Quad | null
  /** Set on the processed picture of a shot, of which there is one at a time. */
  shotId?: string
}

/** By their blob addresses. They are in memory only, until they are discarded. */
const stills = new Map<string, Still>()

function keep(shown: Blob, still: Still) {
  const path = URL.createObjectURL(shown)
  stills.set(path, still)
  return path
}

function stillAt(path: string) {
  const still = stills.get(path)
  if (!still) throw new Error('picture-not-found')
  return still
}

export function discardStills(paths: string[]) {
  const deleted = paths.filter(path => stills.delete(path))
  for (const path of deleted) URL.revokeObjectURL(path)
  return { deleted: deleted.length }
}

const drawPage = (photo: Blob, quad: Quad | null, enhance: EnhanceMode) =>
  frameReader.ask('drawPage', photo, { quad, enhance })

let shotCount = 0

/** Takes a burst of frames; the sharpest becomes the shot's picture. */
export async function takeShot(feed: CameraFeed, options: StillOptions): Promise<CaptureShot> {
  const { crop, enhance, burst } = options
  const taking = []
  do {
    const kept = frameReader.ask('keepFrame', await feed.nextFrame(), { edgeDetection: crop })
    kept.catch(() => {}) // It fails the shot below, once all frames are taken.
    taking.push(kept)
  } while (taking.length < Math.min(burst, LONGEST_BURST))
  const frames = await Promise.all(taking)
  const [best, ...others] = frames.sort((a, b) => b.quality.sharpness - a.quality.sharpness)
  if (!best) throw new Error('camera-no-picture')

  const quad = frames.find(({ outline }) => outline)?.outline ?? null
  const { page, thumbnail } = await drawPage(best.photo, quad, enhance)
  shotCount += 1
  const id = `shot-${shotCount}`
  return {
    id,
    path: keep(page, { source: best.photo, outline: quad, shotId: id }),
    thumbnail,
    quad,
    quadSource: quad ? 'detected' : 'none',
    enhance,
    rawPath: keep(best.photo, { source: best.photo, outline: null }),
    rawWidth: best.quality.width,
    rawHeight: best.quality.height,
    passes: others.map(({ photo, outline }) => ({
      path: keep(photo, { source: photo, outline: outline ?? quad }),
    })),
  }
}

/** Crops, turns and enhances a shot's photo as the officer wants it; that page is then what is read. */
export async function reprocessShot(request: ProcessRequest): Promise<ProcessedPicture> {
  const { rawPath, quad, enhance, rotate, id } = request
  const upright = turned(quad ?? WHOLE_PICTURE, rotate / 90)
  const { page, thumbnail } = await drawPage(stillAt(rawPath).source, upright, enhance)
  stillAt(rawPath) // A shot that was discarded meanwhile gets no picture that nobody would discard.
  discardStills([...stills].filter(([, { shotId }]) => shotId === id).map(([path]) => path))
  const path = keep(page, { source: page, outline: null, shotId: id })
  return { path, thumbnail, quad, quadSource: quad ? 'manual' : 'none', enhance }
}

export async function readStill({ path, barcodeOnly }: OcrRequest): Promise<OcrAnswer> {
  const { source, outline } = stillAt(path)
  const zone = barcodeOnly ? null : await frameReader.ask('findZone', source, null)
  const [codes, print] = await Promise.allSettled([
    frameReader.ask('findCodes', source, outline),
    barcodeOnly ? [] : textReader.ask('readText', source, { outline, zone, anyWayUp: true }),
  ])
  const mrz = zone?.isSure ? zone.reading : null
  const barcodes = codes.status === 'fulfilled' ? codes.value : []
  const lines = print.status === 'fulfilled' ? print.value : []
  // A reader whose files are still on their way must not lose what the others have read.
  const failure = [codes, print].find(outcome => outcome.status === 'rejected')
  if (failure && !mrz && barcodes.length + lines.length === 0) throw failure.reason
  const text = lines.map(line => line.text).join('\n')
  return { text, lines, mrz, barcodes, extendedPending: false }
}

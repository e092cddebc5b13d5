/*
 * Runs the picture work that a worker is asked for by name: examining live frames, keeping one as
 * a photo, drawing a finished page, and reading zones, codes and text. Each operation takes a
 * picture and one request, and its result is what the worker posts back. Nothing is kept between
 * calls, so an outline found by one operation has to come back in the request of a later one.
 */
import type { ScannedBarcode } from '@/recognition/barcodes/scannedBarcode'
import { bytesToBase64 } from '@/recognition/encodings'
import { loadCodeReader } from '@/shell/plugins/codeReader'
import type { EnhanceMode, Quad } from '../scannerTypes'
import { loadZoneReader, readZone, type Zone } from '../zone/readZone'
import { findCodes } from './codes'
import { ENHANCEMENTS } from './enhance'
import { findOutline, OUTLINE_SIZE } from './outline'
import { readPrintedText, type TextRequest } from './printedText'
import { WHOLE_PICTURE } from './quads'
import { measureQuality } from './quality'
import { pageSizeOf, straighten } from './straighten'
import { longSideOf, type Picture, pictureOf, pixelsOf } from './surface'
import { loadTextEngine } from './textEngine'

const LARGEST_PAGE = 1600
const THUMBNAIL_SIZE = 320

const toJpeg = (canvas: OffscreenCanvas, quality: number) =>
  canvas.convertToBlob({ type: 'image/jpeg', quality })

/**
 * The cap only shrinks: an outline of 3000 × 2000 pixels gives a page of 1600 × 1067, while one of
 * 900 × 600 keeps its size.
 */
function pageOf(picture: Picture, quad: Quad) {
  return straighten(picture, quad, Math.min(LARGEST_PAGE, longSideOf(pageSizeOf(picture, quad))))
}

async function examine(picture: Picture, edgeDetection: boolean) {
  const pixels = pixelsOf(picture, OUTLINE_SIZE)
  const outline = edgeDetection ? await findOutline(pixels) : null
  const { width, height } = picture
  // Quality is measured on the reduced pixels, but width and height are those of the full picture.
  return { outline, quality: { ...measureQuality(pixels, outline), width, height } }
}

export interface FrameRequest {
  edgeDetection: boolean
  /** The size at which to look for a zone; null looks for none. */
  zoneSize: number | null
  codes: boolean
}

/** What the readers' worker does. Each operation is given a picture, and leaves nothing of it. */
export const OPERATIONS = {
  async readFrame(frame: Picture, { edgeDetection, zoneSize, codes }: FrameRequest) {
    const { outline, quality } = await examine(frame, edgeDetection)
    const zone = zoneSize ? await readZone(frame, zoneSize) : null
    // A zone that was found spares the search for codes, so an empty list does not prove that the
    // frame shows none.
    const barcodes: ScannedBarcode[] = codes && !zone ? await findCodes(frame, outline) : []
    return { outline, quality, zone, barcodes }
  },

  /** Turns a frame into a photo. */
  async keepFrame(frame: Picture, { edgeDetection }: { edgeDetection: boolean }) {
    const photo = await toJpeg(pictureOf(pixelsOf(frame)), 0.95)
    return { photo, ...(await examine(frame, edgeDetection)) }
  },

  async drawPage(photo: Picture, { quad, enhance }: { quad: Quad | null; enhance: EnhanceMode }) {
    // Enhancing may overwrite its input, which is harmless here because `pageOf` has just made
    // that page; the photo stays as it was.
    const page = pictureOf(ENHANCEMENTS[enhance](pageOf(photo, quad ?? WHOLE_PICTURE)))
    const small = await toJpeg(pictureOf(pixelsOf(page, THUMBNAIL_SIZE)), 0.8)
    const thumbnail = bytesToBase64(new Uint8Array(await small.arrayBuffer()))
    return { page: await toJpeg(page, 0.92), thumbnail: `data:image/jpeg;base64,${thumbnail}` }
  },

  findZone: (photo: Picture, _: null): Promise<Zone | null> => readZone(photo),

  findCodes,

  readText: (picture: Picture, request: TextRequest) => readPrintedText(picture, request),
}

/** What a worker loads before its first picture comes, by what it will be asked. */
export const PREPARATIONS = {
  frames: () => Promise.all([loadZoneReader(), loadCodeReader()]),
  text: loadTextEngine,
}

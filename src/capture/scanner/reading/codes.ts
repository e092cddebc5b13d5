import type { ScannedBarcode } from '@/recognition/barcodes/scannedBarcode'
import { bytesToBase64 } from '@/recognition/encodings'
import { readCodes } from '@/shell/plugins/codeReader'
import type { Quad } from '../scannerTypes'
import { pageSizeOf, straighten } from './straighten'
import { longSideOf, type Picture, pixelsOf } from './surface'

const LARGEST_PAGE = 1600

/** The codes in a picture, else on its straightened page: PDF417 is found only when it lies level. */
export async function findCodes(picture: Picture, outline: Quad | null): Promise<ScannedBarcode[]> {
  let codes = await readCodes(pixelsOf(picture))
  if (codes.length === 0 && outline) {
    const size = Math.min(LARGEST_PAGE, 1.5 * longSideOf(pageSizeOf(picture, outline)))
    codes = await readCodes(straighten(picture, outline, size))
  }
  return codes.map(({ format, text, bytes }) => {
    return { format, rawValue: text, rawBytes: bytesToBase64(bytes) }
  })
}

import type { FrameQuality, Quad } from '../scannerTypes'
import { boundsOf, WHOLE_PICTURE } from './quads'
import { greenOf, type Plane } from './surface'

const BURNT_OUT = 253
/** Brings the share of fine detail to the scale on which print is blurred below 3.5. */
const SHARPNESS_SCALE = 10
/** Weaker edges are the camera's noise. */
const FAINTEST_EDGE = 14

/** The middle of a rectangle: the edges of a document are sharp also when its print is not. */
function innerPart({ values, width, height }: Plane, quad: Quad): Plane {
  const { left, top, right, bottom } = boundsOf(quad)
  const inset = (from: number, to: number, length: number) =>
    [0.1, 0.9].map(share =>
      Math.floor(length * Math.min(1, Math.max(0, from + (to - from) * share))),
    )
  const [x0 = 0, x1 = 0] = inset(left, right, width)
  const [y0 = 0, y1 = 0] = inset(top, bottom, height)
  const part = new Uint8Array((x1 - x0) * (y1 - y0))
  for (let y = y0; y < y1; y += 1)
    part.set(values.subarray(y * width + x0, y * width + x1), (y - y0) * (x1 - x0))
  return { values: part, width: x1 - x0, height: y1 - y0 }
}

/**
 * How abruptly the edges turn in one direction, against how steep they are. That depends neither
 * on the light nor on how much print there is.
 */
function crispness({ values, width }: Plane, stride: number) {
  let [bends, slopes] = [0, 0]
  for (let at = width; at < values.length - width; at += 1) {
    const [before, after] = [values[at - stride] ?? 0, values[at + stride] ?? 0]
    const slope = Math.abs(after - before)
    if (slope < FAINTEST_EDGE) continue
    slopes += slope
    bends += Math.abs(before + after - 2 * (values[at] ?? 0))
  }
  return slopes ? bends / slopes : 0
}

/** Light and sharpness of the document, or of the whole frame while none is outlined. */
export function measureQuality(
  pixels: ImageData,
  quad: Quad | null,
): Omit<FrameQuality, 'width' | 'height'> {
  const part = innerPart(greenOf(pixels), quad ?? WHOLE_PICTURE)
  const count = Math.max(1, part.values.length)
  let [light, burnt] = [0, 0]
  for (const value of part.values) {
    light += value
    if (value >= BURNT_OUT) burnt += 1
  }
  const luma = light / count
  const paper = part.values.reduce((sum, value) => sum + Number(value >= luma), 0)
  return {
    luma: Math.round(luma),
    // White paper and screens are burnt out all over and still legible; glare is a spot.
    clipped: burnt > paper / 2 ? 0 : burnt / count,
    // A shaking hand blurs in one direction only.
    sharpness: SHARPNESS_SCALE * Math.min(crispness(part, 1), crispness(part, part.width)),
  }
}

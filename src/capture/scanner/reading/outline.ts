import { scanDocument } from 'scanic'
import type { Quad } from '../scannerTypes'
import { type Corners, distance, type Point, quadOf, sidesOf } from './quads'

/** The long side of the pixels that `findOutline` is made for. */
export const OUTLINE_SIZE = 640

const PROBES = 16
/** How far to either side of an edge its colours are compared, in pixels. */
const PROBE_REACH = 5
const FAINTEST_EDGE = 12
/** A thumb may hide the rest of an edge. */
const VISIBLE_SHARE = 0.6
const SMALLEST_SIDE = 40

function colourAt({ data, width, height }: ImageData, x: number, y: number) {
  const within = (value: number, length: number) =>
    Math.min(length - 1, Math.max(0, Math.round(value)))
  const at = 4 * (within(y, height) * width + within(x, width))
  return data.subarray(at, at + 3)
}

/** Whether the picture has another colour on one side of the line than on the other. */
function isEdge(pixels: ImageData, [from, to]: [Point, Point]) {
  const length = distance(from, to)
  if (length < SMALLEST_SIDE) return false
  const asideX = (PROBE_REACH * (from.y - to.y)) / length
  const asideY = (PROBE_REACH * (to.x - from.x)) / length
  let seen = 0
  for (let probe = 0.5; probe < PROBES; probe += 1) {
    const x = from.x + ((to.x - from.x) * probe) / PROBES
    const y = from.y + ((to.y - from.y) * probe) / PROBES
    const inside = colourAt(pixels, x + asideX, y + asideY)
    const outside = colourAt(pixels, x - asideX, y - asideY)
    const differs = (value: number, at: number) =>
      Math.abs(value - (outside[at] ?? 0)) >= FAINTEST_EDGE
    if (inside.some(differs)) seen += 1
  }
  return seen >= VISIBLE_SHARE * PROBES
}

/** A document's outline. The detector also reports lines that are no edges: these are dropped. */
export async function findOutline(pixels: ImageData): Promise<Quad | null> {
  const { corners: found } = await scanDocument(pixels, { mode: 'detect' })
  if (!found) return null
  const corners: Corners = [found.topLeft, found.topRight, found.bottomRight, found.bottomLeft]
  return sidesOf(corners).every(side => isEdge(pixels, side)) ? quadOf(corners, pixels) : null
}

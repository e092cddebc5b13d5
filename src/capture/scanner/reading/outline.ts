import { scanDocument } from 'scanic'
import { distance } from '../../guidance/quadGeometry'
import type { Quad } from '../scannerTypes'
import { type Point, quadOf, type Side, sidesOf } from './quads'

/** The long side of the pixels that `findOutline` is made for. */
export const OUTLINE_SIZE = 640

const PROBES = 16
/** How far the true edge may lie from the detector's, in pixels. */
const LEEWAY = 14
/** How far to either side of an edge its colours are compared. */
const PROBE_REACH = 2
const FAINTEST_EDGE = 10
/** An edge counts as no better for being stronger, or one dark spot would outweigh all others. */
const STRONGEST_EDGE = 60
/** A thumb may hide the rest of an edge. */
const VISIBLE_SHARE = 0.6
const SHORTEST_SIDE = 40

/** How much the colours at two points differ, in the channel where they differ most. */
function contrast({ data, width, height }: ImageData, a: Point, b: Point) {
  const within = (value: number, length: number) =>
    Math.min(length - 1, Math.max(0, Math.round(value)))
  const indexOf = ({ x, y }: Point) => 4 * (within(y, height) * width + within(x, width))
  const [first, second] = [indexOf(a), indexOf(b)]
  const difference = (channel: number) =>
    Math.abs((data[first + channel] ?? 0) - (data[second + channel] ?? 0))
  return Math.max(difference(0), difference(1), difference(2))
}

/** The straight edge of the picture that runs closest to a side; null when there is none. */
function edgeNear(pixels: ImageData, [from, to]: Side): Side | null {
  const length = distance(from, to)
  if (length < SHORTEST_SIDE) return null
  const pointAt = (along: number, aside: number) => ({
    x: from.x + (to.x - from.x) * along + ((from.y - to.y) * aside) / length,
    y: from.y + (to.y - from.y) * along + ((to.x - from.x) * aside) / length,
  })
  const offsets = Array.from({ length: 2 * LEEWAY + 1 }, (_, at) => at - LEEWAY)
  const probes = Array.from({ length: PROBES }, (_, at) => {
    const along = (at + 1) / (PROBES + 1)
    const across = (aside: number) =>
      contrast(pixels, pointAt(along, aside - PROBE_REACH), pointAt(along, aside + PROBE_REACH))
    return { along, contrasts: offsets.map(across) }
  })

  let best = { start: 0, end: 0, strength: 0, seen: 0 }
  for (const start of offsets) {
    for (const end of offsets) {
      let [strength, seen] = [0, 0]
      for (const { along, contrasts } of probes) {
        const found = contrasts[Math.round(start + (end - start) * along) + LEEWAY] ?? 0
        strength += Math.min(found, STRONGEST_EDGE) + found / 10
        if (found >= FAINTEST_EDGE) seen += 1
      }
      if (strength > best.strength) best = { start, end, strength, seen }
    }
  }
  return best.seen >= VISIBLE_SHARE * PROBES ? [pointAt(0, best.start), pointAt(1, best.end)] : null
}

function crossing([a, b]: Side, [c, d]: Side): Point {
  const along =
    ((c.x - a.x) * (d.y - c.y) - (c.y - a.y) * (d.x - c.x)) /
    ((b.x - a.x) * (d.y - c.y) - (b.y - a.y) * (d.x - c.x))
  return { x: a.x + along * (b.x - a.x), y: a.y + along * (b.y - a.y) }
}

/**
 * A document's outline. The detector cuts rounded corners and also reports lines that are no edges,
 * so each of its sides is moved onto the picture's own edge.
 */
export async function findOutline(pixels: ImageData): Promise<Quad | null> {
  const { corners } = await scanDocument(pixels, { mode: 'detect' })
  if (!corners) return null
  const { topLeft, topRight, bottomRight, bottomLeft } = corners
  const sides = sidesOf([topLeft, topRight, bottomRight, bottomLeft])
  const [top, right, bottom, left] = sides.map(side => edgeNear(pixels, side))
  if (!top || !right || !bottom || !left) return null
  const quad = quadOf(
    [crossing(left, top), crossing(top, right), crossing(right, bottom), crossing(bottom, left)],
    pixels,
  )
  const isInPicture = quad.every(fraction => fraction > -0.05 && fraction < 1.05)
  return isInPicture ? quad.map(fraction => Math.min(1, Math.max(0, fraction))) : null
}

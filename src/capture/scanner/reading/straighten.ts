import { distance } from '../../guidance/quadGeometry'
import type { Quad } from '../scannerTypes'
import { cornersOf, perspectiveOf } from './quads'
import { longSideOf, type Picture, pixelsOf } from './surface'

/** Width and height of what an outline holds, in pixels of the picture. */
export function pageSizeOf(picture: Picture, quad: Quad) {
  const [a, b, c, d] = cornersOf(quad, picture)
  return {
    width: Math.max(1, (distance(a, b) + distance(d, c)) / 2),
    height: Math.max(1, (distance(a, d) + distance(b, c)) / 2),
  }
}

/** What an outline holds, as if seen from straight above, with that long side. */
export function straighten(picture: Picture, quad: Quad, longSide: number): ImageData {
  const size = pageSizeOf(picture, quad)
  const scale = longSide / longSideOf(size)
  // Single samples of a much larger picture would miss thin strokes.
  const source = pixelsOf(picture, longSideOf(picture) * Math.min(1, 1.5 * scale))
  const page = new ImageData(Math.ceil(size.width * scale), Math.ceil(size.height * scale))
  const toSource = perspectiveOf(cornersOf(quad, source))
  const { data, width, height } = source
  const below = 4 * width

  let next = 0
  for (let row = 0.5; row < page.height; row += 1) {
    for (let column = 0.5; column < page.width; column += 1, next += 4) {
      const point = toSource(column / page.width, row / page.height)
      const x = Math.min(width - 1.001, Math.max(0, point.x - 0.5))
      const y = Math.min(height - 1.001, Math.max(0, point.y - 0.5))
      const right = x - (x | 0)
      const down = y - (y | 0)
      for (let channel = 0; channel < 3; channel += 1) {
        const at = (y | 0) * below + (x | 0) * 4 + channel
        const upper = (data[at] ?? 0) * (1 - right) + (data[at + 4] ?? 0) * right
        const lower = (data[at + below] ?? 0) * (1 - right) + (data[at + below + 4] ?? 0) * right
        page.data[next + channel] = upper + (lower - upper) * down
      }
      page.data[next + 3] = 255
    }
  }
  return page
}

import type { Quad } from '../scannerTypes'

export interface Point {
  x: number
  y: number
}

export type Side = [from: Point, to: Point]
export type Corners = [topLeft: Point, topRight: Point, bottomRight: Point, bottomLeft: Point]

interface Size {
  width: number
  height: number
}

const UNIT: Size = { width: 1, height: 1 }

export const WHOLE_PICTURE: Quad = [0, 0, 1, 0, 1, 1, 0, 1]

/** In pixels of a picture of that size. */
export function cornersOf(quad: Quad, { width, height } = UNIT): Corners {
  const corner = (at: number) => ({ x: (quad[at] ?? 0) * width, y: (quad[at + 1] ?? 0) * height })
  return [corner(0), corner(2), corner(4), corner(6)]
}

export function quadOf(corners: readonly Point[], { width, height } = UNIT): Quad {
  return corners.flatMap(({ x, y }) => [x / width, y / height])
}

/** Each side as its two ends, clockwise from the top. */
export function sidesOf([a, b, c, d]: Corners): Side[] {
  return [
    [a, b],
    [b, c],
    [c, d],
    [d, a],
  ]
}

export function boundsOf(quad: Quad) {
  const xs = quad.filter((_, at) => at % 2 === 0)
  const ys = quad.filter((_, at) => at % 2 === 1)
  const [left, right] = [Math.min(...xs), Math.max(...xs)]
  return { left, right, top: Math.min(...ys), bottom: Math.max(...ys) }
}

/** The same outline, with other corners on top: straightened, it is turned clockwise. */
export function turned(quad: Quad, quarters: number): Quad {
  const first = 8 - 2 * (quarters % 4)
  return [...quad.slice(first), ...quad.slice(0, first)]
}

export function contains(quad: Quad, { x, y }: Point) {
  return sidesOf(cornersOf(quad)).every(
    ([from, to]) => (to.x - from.x) * (y - from.y) >= (to.y - from.y) * (x - from.x),
  )
}

/** Takes a point of the straightened page, in fractions, to where the corners' picture shows it. */
export function perspectiveOf([a, b, c, d]: Corners): (across: number, down: number) => Point {
  const [skewX, skewY] = [a.x - b.x + c.x - d.x, a.y - b.y + c.y - d.y]
  const determinant = (b.x - c.x) * (d.y - c.y) - (d.x - c.x) * (b.y - c.y)
  const g = (skewX * (d.y - c.y) - (d.x - c.x) * skewY) / determinant
  const h = ((b.x - c.x) * skewY - skewX * (b.y - c.y)) / determinant
  const [acrossX, acrossY] = [b.x - a.x + g * b.x, b.y - a.y + g * b.y]
  const [downX, downY] = [d.x - a.x + h * d.x, d.y - a.y + h * d.y]
  return (across, down) => {
    const depth = g * across + h * down + 1
    return {
      x: (acrossX * across + downX * down + a.x) / depth,
      y: (acrossY * across + downY * down + a.y) / depth,
    }
  }
}

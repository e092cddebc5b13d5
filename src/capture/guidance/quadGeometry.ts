import type { Quad } from '../scanner/scannerTypes'

export interface Point {
  x: number
  y: number
}

export const NEAR_ZERO = 0.000001

/** Corners count clockwise from the top left, and on around. */
export function cornerOf(quad: Quad, index: number): Point {
  const at = (index % 4) * 2
  return { x: quad[at] ?? 0, y: quad[at + 1] ?? 0 }
}

export const cornersOf = (quad: Quad) => [0, 1, 2, 3].map(index => cornerOf(quad, index))

export const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)

/** As a fraction of the frame. */
export function quadArea(quad: Quad): number {
  const doubled = cornersOf(quad).reduce((sum, { x, y }, index) => {
    const next = cornerOf(quad, index + 1)
    return sum + x * next.y - next.x * y
  }, 0)
  return Math.abs(doubled) / 2
}

export function quadCentroid(quad: Quad): Point {
  return cornersOf(quad).reduce((mean, { x, y }) => ({ x: mean.x + x / 4, y: mean.y + y / 4 }), {
    x: 0,
    y: 0,
  })
}

/** By what share the longer of two opposite sides exceeds the shorter. */
export function quadTilt(quad: Quad): number {
  const side = (from: number) => distance(cornerOf(quad, from), cornerOf(quad, from + 1))
  const imbalance = (a: number, b: number) => Math.abs(a - b) / Math.max(a, b, NEAR_ZERO)
  return Math.max(imbalance(side(0), side(2)), imbalance(side(1), side(3)))
}

/** One corner at the border of the frame is no cut edge yet. */
export function quadEdgeCut(quad: Quad, margin: number): boolean {
  const isAtBorder = ({ x, y }: Point) => Math.min(x, y) < margin || Math.max(x, y) > 1 - margin
  return cornersOf(quad).filter(isAtBorder).length >= 2
}

/** False for crossed corners, and for three in a line. */
export function isConvex(quad: Quad): boolean {
  const turns = cornersOf(quad).map((a, index) => {
    const b = cornerOf(quad, index + 1)
    const c = cornerOf(quad, index + 2)
    return (b.x - a.x) * (c.y - b.y) - (b.y - a.y) * (c.x - b.x)
  })
  return turns.every(turn => turn >= 0.0001) || turns.every(turn => turn <= -0.0001)
}

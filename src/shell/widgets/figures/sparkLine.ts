export interface Point {
  x: number
  y: number
}

export interface ChartBox {
  width: number
  height: number
  /** Air on all sides, so that dots and lines are not cut. */
  inset: number
}

/** One point a value from left to right, the highest value at the top. */
export function sparkPoints(values: number[], { width, height, inset }: ChartBox): Point[] {
  const highest = Math.max(1, ...values)
  const steps = Math.max(values.length - 1, 1)
  return values.map((value, index) => ({
    x: inset + (index / steps) * (width - 2 * inset),
    y: height - inset - (value / highest) * (height - 2 * inset),
  }))
}

/** The points as a polyline wants them. */
export function polyline(points: Point[]) {
  return points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ')
}

/** The area under the line as a closed path, empty without points. */
export function areaPath(points: Point[], { height }: ChartBox) {
  const [first] = points
  const last = points.at(-1)
  if (!first || !last) return ''
  const line = points.map(({ x, y }) => `L${x.toFixed(1)} ${y.toFixed(1)}`).join('')
  return `M${first.x.toFixed(1)} ${height}${line}L${last.x.toFixed(1)} ${height}Z`
}

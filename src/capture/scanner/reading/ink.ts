import type { Plane } from './surface'

/**
 * The largest value in the square around each pixel. Each stride is a pass of three taps across and
 * one down, so strides 1, 3, 3 cover 15 × 15 pixels.
 */
export function localMaximum(values: Uint8Array, width: number, strides: number[]): Uint8Array {
  let from = values.slice()
  let to = values.slice()
  for (const reach of strides.flatMap(stride => [stride, stride * width])) {
    for (let at = reach, end = from.length - reach; at < end; at += 1) {
      // Without branches, which noise would make the processor guess wrongly.
      let largest = from[at] ?? 0
      let excess = (from[at - reach] ?? 0) - largest
      largest += excess & ~(excess >> 31)
      excess = (from[at + reach] ?? 0) - largest
      to[at] = largest + (excess & ~(excess >> 31))
    }
    ;[from, to] = [to, from]
  }
  return from
}

function invert(values: Uint8Array) {
  for (let at = 0; at < values.length; at += 1) values[at] = 255 - (values[at] ?? 0)
  return values
}

/**
 * How much darker each pixel is than the paper around it, 0 to 255. Shadows, tints and whatever
 * else is broader than the strides reach count as paper.
 */
export function inkOf({ values, width, height }: Plane, strides = [1, 3, 3]): Plane {
  const paper = invert(localMaximum(invert(localMaximum(values, width, strides)), width, strides))
  const ink = new Uint8Array(values.length)
  for (let at = 0; at < ink.length; at += 1) {
    const light = paper[at] ?? 0
    ink[at] = Math.max(0, (255 * (light - (values[at] ?? 0))) / (light + 1))
  }
  return { values: ink, width, height }
}

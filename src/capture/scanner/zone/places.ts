import type { Plane } from '../reading/surface'
import {
  correlation,
  normalise,
  PATCH_HEIGHT,
  PATCH_SIZE,
  PATCH_WIDTH,
  type Typeface,
  type Typefaces,
} from './glyphs'
import { bestOf, meanOf } from './lists'

/** What a search works on. */
export interface Page {
  ink: Plane
  typefaces: Typefaces
}

/** A centre in the picture, and its number in a row. */
export interface Spot {
  column: number
  x: number
  y: number
}

/** A spot with the way to the next one, which tells the direction and the size of the print. */
export interface Position extends Spot {
  stepX: number
  stepY: number
}

/** How perspective and the printer have changed the font's proportions. */
export interface Shape {
  wide: number
  tall: number
  slant: number
}

export const UPRIGHT: Shape = { wide: 1, tall: 1, slant: 0 }

/** The place of one character, with the one that suits it best so far. */
export interface Place {
  position: Position
  shape: Shape
  character: string
  score: number
}

/** A place with a lower score holds no character. */
export const GOOD_SCORE = 0.7
export const isGood = ({ score }: Place) => score > GOOD_SCORE
export const meanScore = (places: readonly { score: number }[]) =>
  meanOf(places, ({ score }) => score)
export const positionsOf = (places: Place[]) => places.map(({ position }) => position)

/** A column's position on the straight, evenly spaced line that runs closest to the spots. */
export function onLine(spots: readonly Spot[], column: number): Position {
  const middle = meanOf(spots, spot => spot.column)
  const spread = meanOf(spots, spot => (spot.column - middle) ** 2)
  const stepX = meanOf(spots, spot => (spot.column - middle) * spot.x) / spread
  const stepY = meanOf(spots, spot => (spot.column - middle) * spot.y) / spread
  const x = meanOf(spots, spot => spot.x) + stepX * (column - middle)
  const y = meanOf(spots, spot => spot.y) + stepY * (column - middle)
  return { column, x, y, stepX, stepY }
}

/** By pixels of a patch, as the print reads. */
export function shifted({ column, x, y, stepX, stepY }: Position, right: number, down: number) {
  return {
    column,
    x: x + (right * stepX - down * stepY) / PATCH_WIDTH,
    y: y + (right * stepY + down * stepX) / PATCH_WIDTH,
    stepX,
    stepY,
  }
}

const sampled = new Float32Array(PATCH_SIZE)

/** The normalised patch at a position. The next call overwrites it. */
export function patchAt({ values, width, height }: Plane, position: Position, shape: Shape) {
  const { stepX, stepY } = position
  const rightX = (stepX * shape.wide) / PATCH_WIDTH
  const rightY = (stepY * shape.wide) / PATCH_WIDTH
  const downX = (shape.slant * stepX - shape.tall * stepY) / PATCH_WIDTH
  const downY = (shape.slant * stepY + shape.tall * stepX) / PATCH_WIDTH
  let next = 0
  for (let row = 0.5 - PATCH_HEIGHT / 2; row < PATCH_HEIGHT / 2; row += 1) {
    for (let column = 0.5 - PATCH_WIDTH / 2; column < PATCH_WIDTH / 2; column += 1, next += 1) {
      const x = position.x + column * rightX + row * downX
      const y = position.y + column * rightY + row * downY
      if (!(x >= 0 && y >= 0 && x < width - 1 && y < height - 1)) {
        sampled[next] = 0
        continue
      }
      const at = (y | 0) * width + (x | 0)
      const right = x - (x | 0)
      const upper = (values[at] ?? 0) * (1 - right) + (values[at + 1] ?? 0) * right
      const lower = (values[at + width] ?? 0) * (1 - right) + (values[at + width + 1] ?? 0) * right
      sampled[next] = upper + (lower - upper) * (y - (y | 0))
    }
  }
  return normalise(sampled)
}

/** The character that suits exactly this position best. */
export function guessAt({ ink, typefaces }: Page, position: Position, shape: Shape): Place {
  const patch = patchAt(ink, position, shape)
  const place = { position, shape, character: '<', score: -1 }
  for (const [character, glyph] of typefaces.plain) {
    const score = correlation(patch, glyph)
    if (score <= place.score) continue
    place.score = score
    place.character = character
  }
  return place
}

/** Shifts a place, by ever smaller steps, to where its character fits best. */
export function settle(ink: Plane, start: Place, typeface: Typeface, steps: number[]): Place {
  const { shape, character } = start
  const glyph = typeface.get(character)
  const placeAt = (position: Position): Place => {
    return { position, shape, character, score: correlation(patchAt(ink, position, shape), glyph) }
  }
  const better = (place: Place, right: number, down: number) => {
    const forth = placeAt(shifted(place.position, right, down))
    if (forth.score > place.score) return forth
    const back = placeAt(shifted(place.position, -right, -down))
    return back.score > place.score ? back : place
  }
  let place = placeAt(start.position)
  for (const step of steps) place = better(better(place, step, 0), 0, step)
  return place
}

const CERTAIN_SCORE = 0.88
const NEARBY = [
  [-2, 0],
  [2, 0],
  [0, -2],
  [0, 2],
] as const

/** The character at a position or just beside it. */
export function lookAt(page: Page, position: Position, shape: Shape): Place {
  const there = guessAt(page, position, shape)
  const nearby = there.score > CERTAIN_SCORE ? [] : NEARBY
  const others = nearby.map(([right, down]) => guessAt(page, shifted(position, right, down), shape))
  const best = bestOf([there, ...others], ({ score }) => score)
  return settle(page.ink, best, page.typefaces.plain, [1, 0.5])
}

const isLikely = ({ wide, tall }: Shape) => Math.abs(tall - 1) < 0.36 && Math.abs(wide - 1) < 0.21

/** The shape that suits the characters of these places best, sought by ever smaller steps. */
export function fitShape(
  ink: Plane,
  places: Place[],
  typeface: Typeface,
  steps: number[],
  start: Shape,
): Shape {
  const fitOf = (shape: Shape) => ({
    shape,
    score: meanOf(places, ({ position, character }) =>
      correlation(patchAt(ink, position, shape), typeface.get(character)),
    ),
  })
  let best = fitOf(start)
  for (const step of steps) {
    for (const measure of ['slant', 'tall', 'wide'] as const) {
      const { shape } = best
      const others = [step, -step].map(change => ({ ...shape, [measure]: shape[measure] + change }))
      best = bestOf([best, ...others.filter(isLikely).map(fitOf)], ({ score }) => score)
    }
  }
  return best.shape
}

import type { Plane } from '../reading/surface'
import { correlation, PATCH_WIDTH, type Typeface } from './glyphs'
import type { ZonePlace } from './layouts'
import { bestOf, meanOf } from './lists'
import {
  fitShape,
  onLine,
  type Page,
  type Place,
  type Position,
  patchAt,
  positionsOf,
  settle,
  UPRIGHT,
} from './places'

export interface Rival {
  character: string
  /** How far behind it is, as a share of what tells the two glyphs apart: 0 is a draw. */
  lead: number
}

export interface ReadPlace extends ZonePlace {
  rivals: Rival[]
}

/** Position, blur and shape of a place are those of so many around it. */
const NEIGHBOURS = 9
const REFIT_EVERY = 3
const CANDIDATES = 5
/** A zone's pitch and line are exact, so a glyph that fits only beside its place is suspect. */
const SHIFT_COST = 0.02
/** Where both may stand, a round character is far more often a zero. */
const LETTER_O_COST = 0.04

/** In pixels of a patch. */
function shiftBetween({ x, y, stepX, stepY }: Position, to: Position) {
  return (PATCH_WIDTH * Math.hypot(to.x - x, to.y - y)) / Math.hypot(stepX, stepY)
}

function readPlace(ink: Plane, start: ZonePlace, typeface: Typeface): ReadPlace {
  const patch = patchAt(ink, start.position, start.shape)
  const candidates = Array.from(start.allowed, character => {
    return { ...start, character, score: correlation(patch, typeface.get(character)) }
  })
    .sort((a, b) => b.score - a.score)
    .slice(0, CANDIDATES)
    .map(candidate => {
      const { character, score, position } = settle(ink, candidate, typeface, [1, 0.5, 0.25])
      const roundCost = character === 'O' && start.allowed.includes('0') ? LETTER_O_COST : 0
      const shiftCost = SHIFT_COST * shiftBetween(start.position, position) ** 2
      return { ...start, character, position, score: score - shiftCost - roundCost }
    })

  const best = bestOf(candidates, ({ score }) => score)
  const glyph = typeface.get(best.character) ?? patch
  const rivals = candidates
    .filter(candidate => candidate !== best)
    .map(({ character, score }) => {
      const difference = 1 - correlation(glyph, typeface.get(character))
      return { character, lead: (best.score - score) / difference }
    })
  return { ...best, rivals }
}

function bestTypeface({ ink, typefaces }: Page, places: Place[]): Typeface {
  const seen = places.map(({ position, shape, character }) => {
    return { character, patch: patchAt(ink, position, shape).slice() }
  })
  return bestOf(typefaces.all, typeface =>
    meanOf(seen, ({ character, patch }) => correlation(patch, typeface.get(character))),
  )
}

/** Reads each place of a zone's line closely, among the characters that its field allows. */
export function readLine(page: Page, line: ZonePlace[]): ReadPlace[] {
  let typeface = page.typefaces.plain
  let shape = UPRIGHT
  return line.map((place, at) => {
    const first = Math.max(0, Math.min(at - (NEIGHBOURS - 1) / 2, line.length - NEIGHBOURS))
    const around = line.slice(first, first + NEIGHBOURS)
    if (at % REFIT_EVERY === 0) {
      typeface = bestTypeface(page, around)
      shape = fitShape(page.ink, around, typeface, [0.04, 0.02], place.shape)
    }
    const position = onLine(positionsOf(around), place.position.column)
    return readPlace(page.ink, { ...place, position, shape }, typeface)
  })
}

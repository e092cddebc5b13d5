import { inkOf } from '../reading/ink'
import { greenOf, type Picture, pixelsOf } from '../reading/surface'
import { drawTypefaces, PATCH_HEIGHT, PATCH_WIDTH, type Typefaces } from './glyphs'
import { judgeZone, type Verdict } from './judgeZone'
import { fitLayout } from './layouts'
import { meanScore, type Page, type Place, shifted } from './places'
import { readLine } from './readLine'
import { findRows, findSeeds } from './rows'
import { SEARCH_SIZES, SECOND_TRY_SIZES } from './searchSizes'

export interface Zone extends Verdict {
  /** How well the print matches, up to 1. */
  score: number
  /** Its corners as fractions of the picture, clockwise from the start of its first line. */
  quad: number[]
}

/** A zone that matches so well is the right print; further seeds would only find it again. */
const FOUND_SCORE = 0.9

let typefaces: Typefaces | undefined

export async function loadZoneReader() {
  typefaces ??= await drawTypefaces()
  return typefaces
}

function outlineOf(lines: Place[][], { width, height }: Page['ink']) {
  const [top, bottom] = [lines[0], lines.at(-1)]
  const corner = (place: Place | undefined, right: number, down: number) => {
    if (!place) return []
    const { x, y } = shifted(place.position, (right * PATCH_WIDTH) / 2, (down * PATCH_HEIGHT) / 2)
    return [x / width, y / height]
  }
  return [
    ...corner(top?.[0], -1, -1),
    ...corner(top?.at(-1), 1, -1),
    ...corner(bottom?.at(-1), 1, 1),
    ...corner(bottom?.[0], -1, 1),
  ]
}

function* zonesOn(page: Page): Generator<Zone> {
  for (const seed of findSeeds(page)) {
    const places = fitLayout(findRows(page, seed))
    if (!places) continue
    // The search has placed some wrong characters; a second reading stands on the right ones.
    const lines = places.map(line => readLine(page, readLine(page, line)))
    const score = meanScore(lines.flat())
    const zone = { ...judgeZone(lines), score, quad: outlineOf(lines, page.ink) }
    yield zone
    if (zone.reading?.valid || score > FOUND_SCORE) return
  }
}

const worthOf = ({ isSure, score }: Zone) => Number(isSure) + score

/**
 * Finds and reads a machine-readable zone, any way up: at one size of the picture, or at as many as
 * it takes. It answers with the first that is sure and valid, else with the best that it saw.
 */
export async function readZone(picture: Picture, onlySize?: number): Promise<Zone | null> {
  const typefaces = await loadZoneReader()
  let best: Zone | null = null
  for (const size of onlySize ? [onlySize] : [...SEARCH_SIZES, ...SECOND_TRY_SIZES]) {
    if (!best && size === SECOND_TRY_SIZES[0]) break
    for (const zone of zonesOn({ ink: inkOf(greenOf(pixelsOf(picture, size))), typefaces })) {
      if (zone.isSure && zone.reading?.valid) return zone
      if (!best || worthOf(zone) > worthOf(best)) best = zone
    }
  }
  return best
}

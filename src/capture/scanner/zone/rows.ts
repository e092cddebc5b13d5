import { findBlobChains, SEED_LENGTH } from './blobChains'
import { bestOf, meanOf } from './lists'
import {
  fitShape,
  GOOD_SCORE,
  guessAt,
  isGood,
  lookAt,
  meanScore,
  onLine,
  type Page,
  type Place,
  positionsOf,
  shifted,
  UPRIGHT,
} from './places'

/** The places of one line of print, by column. Rows of one zone count their columns alike. */
export type Row = Map<number, Place>

const MOST_CHAINS = 20
const MOST_SEEDS = 6
/** So many places without a character end a row. */
const LONGEST_GAP = 4
const FARTHEST_COLUMN = 50
const SHORTEST_ROW = 24
const NEXT_ROW_SCORE = 0.75

const byColumn = (a: Place, b: Place) => a.position.column - b.position.column
const goodPlacesOf = (row: Row) => [...row.values()].filter(isGood).sort(byColumn)

/** Short runs of places that look like a zone's print, the most promising first. */
export function findSeeds(page: Page): Place[][] {
  const seeds = findBlobChains(page.ink)
    .slice(0, MOST_CHAINS)
    .flatMap(chain =>
      [1, -1].map(wayUp => {
        const spots = chain.slice(-SEED_LENGTH).map((spot, at) => ({ ...spot, column: wayUp * at }))
        return spots.map(spot => lookAt(page, onLine(spots, spot.column), UPRIGHT)).sort(byColumn)
      }),
    )
  // Nothing but a zone has runs of filler.
  const promiseOf = (seed: Place[]) =>
    meanScore(seed) + 0.1 * meanOf(seed, ({ character }) => Number(character === '<'))
  return seeds
    .filter(seed => meanScore(seed) > GOOD_SCORE)
    .sort((a, b) => promiseOf(b) - promiseOf(a))
    .slice(0, MOST_SEEDS)
}

/** Reads a seed again, in the shape that suits it. */
function refine(page: Page, seed: Place[]): Place[] {
  const start = seed[0]?.shape ?? UPRIGHT
  const shape = fitShape(page.ink, seed, page.typefaces.plain, [0.12, 0.06, 0.03], start)
  const line = positionsOf(seed)
  return line.map(({ column }) => lookAt(page, onLine(line, column), shape))
}

/** Goes from character to character to both ends of a seed's row; null when it is too short. */
function walk(page: Page, seed: Place[]): Row | null {
  const row: Row = new Map(seed.map(place => [place.position.column, place]))
  for (const way of [1, -1]) {
    const good = way > 0 ? [...seed] : seed.toReversed()
    let shape = seed[0]?.shape ?? UPRIGHT
    let column = good.at(-1)?.position.column ?? 0
    for (let gap = 0; gap < LONGEST_GAP && Math.abs(column) < FARTHEST_COLUMN; gap += 1) {
      column += way
      const place = lookAt(page, onLine(positionsOf(good.slice(-SEED_LENGTH)), column), shape)
      row.set(column, place)
      if (!isGood(place)) continue
      gap = -1
      good.push(place)
      if (column % 4 === 0)
        shape = fitShape(page.ink, good.slice(-6), page.typefaces.plain, [0.04], shape)
    }
  }
  return goodPlacesOf(row).length >= SHORTEST_ROW ? row : null
}

/** Where a zone's next row may lie, in pixels of a patch. */
const ROW_DISTANCES = Array.from({ length: 13 }, (_, at) => 18 + 2.5 * at)
const ROW_OFFSETS = [-4.5, 0, 4.5]

/** The row below (1) or above (-1). */
function rowBeside(page: Page, row: Row, side: number): Row | null {
  const good = goodPlacesOf(row)
  const middle = good.slice((good.length - SEED_LENGTH) / 2).slice(0, SEED_LENGTH)
  const line = positionsOf(middle)
  const slant = meanOf(middle, ({ shape }) => shape.slant / shape.tall)
  const movedBy = (right: number, down: number) =>
    middle.map(({ position, shape }) => ({
      position: shifted(onLine(line, position.column), right + down * slant, down),
      shape,
    }))

  const tries = ROW_DISTANCES.flatMap(distance =>
    ROW_OFFSETS.map(offset => ({ distance, places: movedBy(offset, side * distance) })),
  )
  const { places } = bestOf(tries, ({ distance, places }) => {
    const some = places.filter((_, at) => at % 2 === 0)
    const guesses = some.map(({ position, shape }) => guessAt(page, position, shape))
    return meanScore(guesses) - 0.002 * distance
  })
  const found = places.map(({ position, shape }) => lookAt(page, position, shape))
  const seed = refine(page, found)
  return meanScore(seed) > NEXT_ROW_SCORE ? walk(page, seed) : null
}

/** The row of a seed with up to two on either side, from top to bottom. */
export function findRows(page: Page, seed: Place[]): Row[] {
  const first = walk(page, refine(page, seed))
  if (!first) return []
  const beyond = (side: number) => {
    const next = rowBeside(page, first, side)
    return [next, next && rowBeside(page, next, side)].filter(row => row !== null)
  }
  return [...beyond(-1).reverse(), first, ...beyond(1)]
}

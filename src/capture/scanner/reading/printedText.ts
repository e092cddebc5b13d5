import type { OcrBox } from '@/recognition/ocrLine'
import { distance } from '../../guidance/quadGeometry'
import type { Quad } from '../scannerTypes'
import type { Zone } from '../zone/readZone'
import { evenInk, evenPaper } from './enhance'
import { contains, cornersOf, perspectiveOf, quadOf, turned, WHOLE_PICTURE } from './quads'
import { straighten } from './straighten'
import type { Picture } from './surface'
import { recogniseLines } from './textEngine'

const PAGE_SIZE = 1250
/** Patterns and portraits are read as scraps of low confidence. */
const LOWEST_CONFIDENCE = 0.3
const SURE_CONFIDENCE = 0.75
/** A page with so many letters in words that were read surely stood the right way up. */
const ENOUGH_LETTERS = 24
/** Upright first; then as a document lies that was turned to fill an upright phone's frame. */
const QUARTER_TURNS = [0, 3, 1, 2]

/** A document's height over the length of its zone's lines, with some room to spare. */
const HEIGHT_OVER_ZONE = 0.8
const MARGIN_BESIDE_ZONE = 0.06

export interface TextRequest {
  /** Null reads the whole picture. */
  outline: Quad | null
  zone: Zone | null
  /** Also try the other ways up, which takes as long again for each. */
  anyWayUp: boolean
}

/** The upright page that a zone stands at the foot of: the outline, if the zone lies within it. */
function pageAbove(zone: Zone, outline: Quad | null, picture: Picture): Quad {
  const [start, end, lastEnd, lastStart] = cornersOf(zone.quad, picture)
  if (outline && cornersOf(zone.quad).every(corner => contains(outline, corner))) {
    const alignment = (quad: Quad) => {
      const [left, right] = cornersOf(quad, picture)
      const along = (right.x - left.x) * (end.x - start.x) + (right.y - left.y) * (end.y - start.y)
      return along / distance(left, right)
    }
    return QUARTER_TURNS.map(quarters => turned(outline, quarters)).reduce((best, quad) =>
      alignment(quad) > alignment(best) ? quad : best,
    )
  }
  const [alongX, alongY] = [lastEnd.x - lastStart.x, lastEnd.y - lastStart.y]
  const point = (along: number, up: number) => ({
    x: lastStart.x + along * alongX + up * alongY,
    y: lastStart.y + along * alongY - up * alongX,
  })
  const [left, right] = [-MARGIN_BESIDE_ZONE, 1 + MARGIN_BESIDE_ZONE]
  const top = [point(left, HEIGHT_OVER_ZONE), point(right, HEIGHT_OVER_ZONE)]
  return quadOf([...top, point(right, -0.02), point(left, -0.02)], picture)
}

/** The first row of the straightened page that belongs to the zone. */
function firstZoneRow(zone: Zone, quad: Quad, { height }: ImageData) {
  const toPicture = perspectiveOf(cornersOf(quad))
  let row = 0
  while (row < height && !contains(zone.quad, toPicture(0.5, row / height))) row += 1
  return row
}

/**
 * The engine misreads a zone into names that look right, and its check digits would not show it.
 * So nothing that looks like one of its lines is passed on.
 */
const isZoneLike = (text: string) => /[<«‹]{2}|<.*<|^[A-Z0-9<«]{28,}$/.test(text)

async function readPage(page: ImageData) {
  const lines = await recogniseLines(page)
  return lines.filter(
    ({ text, confidence = 0 }) =>
      confidence >= LOWEST_CONFIDENCE && /[\p{L}\d]/u.test(text) && !isZoneLike(text),
  )
}

function sureLetters(lines: OcrBox[]) {
  return lines
    .filter(({ confidence = 0, w, h }) => confidence >= SURE_CONFIDENCE && w > h)
    .flatMap(({ text }) => text.match(/[A-Za-z0-9]{3,}/g) ?? [])
    .join('').length
}

/** Even ink brings out blurred print, but also a security pattern: then even paper reads better. */
async function readAgain(page: ImageData, first: OcrBox[]) {
  const second = await readPage(evenPaper(page))
  return sureLetters(second) > sureLetters(first) ? second : first
}

async function readAroundZone(picture: Picture, outline: Quad | null, zone: Zone) {
  const quad = pageAbove(zone, outline, picture)
  const page = straighten(picture, quad, PAGE_SIZE)
  const top = firstZoneRow(zone, quad, page)
  const h = Math.round(page.width / (zone.lines[0]?.length ?? 1))
  page.data.fill(255, 4 * page.width * top, 4 * page.width * (top + 2 * h * zone.lines.length))

  const zoneLines = (zone.isSure ? zone.lines : []).map((text, row): OcrBox => {
    const box = { x: 0, y: top + 2 * h * row, w: page.width, h }
    return { text, ...box, confidence: zone.score, script: 'Latin', engine: 'zone' }
  })
  return [...(await readAgain(page, await readPage(evenInk(page)))), ...zoneLines]
}

/** A document's printed lines, with boxes in pixels of its straightened page. */
export async function readPrintedText(picture: Picture, request: TextRequest): Promise<OcrBox[]> {
  const { outline, zone, anyWayUp } = request
  if (zone) return readAroundZone(picture, outline, zone)
  let best: { page: ImageData; lines: OcrBox[] } | undefined
  for (const quarters of anyWayUp ? QUARTER_TURNS : [0]) {
    const page = straighten(picture, turned(outline ?? WHOLE_PICTURE, quarters), PAGE_SIZE)
    const lines = await readPage(evenInk(page))
    if (!best || sureLetters(lines) > sureLetters(best.lines)) best = { page, lines }
    if (sureLetters(best.lines) >= ENOUGH_LETTERS) break
  }
  if (!best) return []
  // Live frames come again by themselves.
  return anyWayUp ? readAgain(best.page, best.lines) : best.lines
}

import { CHARACTERS } from './glyphs'
import { bestOf } from './lists'
import { GOOD_SCORE, type Place } from './places'
import type { Row } from './rows'

/** What may stand in a place: a letter, a digit, either, or the holder's sex. Filler always may. */
const ALLOWED = new Map([
  ['a', CHARACTERS.replace(/\d/g, '')],
  ['9', CHARACTERS.replace(/[A-Z]/g, '')],
  ['x', CHARACTERS],
  ['s', 'MFX<'],
])

const NUMBER_TO_EXPIRY = 'xxxxxxxxx9aaa9999999s9999999'

/** Cards; passports and large visas; larger cards and small visas. */
const LAYOUTS = [
  ['axaaa'.padEnd(30, 'x'), `${'9999999s9999999aaa'.padEnd(29, 'x')}9`, 'a'.repeat(30)],
  ['a'.repeat(44), NUMBER_TO_EXPIRY.padEnd(44, 'x')],
  ['a'.repeat(36), NUMBER_TO_EXPIRY.padEnd(36, 'x')],
]

export interface ZonePlace extends Place {
  /** The characters that its field may hold. */
  allowed: string
}

/** A layout laid over the rows from a column on; null when it reaches beyond them. */
function overlay(layout: string[], rows: Row[], firstColumn: number): ZonePlace[][] | null {
  const lines: ZonePlace[][] = []
  for (const [index, kinds] of layout.entries()) {
    const line: ZonePlace[] = []
    for (const kind of kinds) {
      const place = rows[index]?.get(firstColumn + line.length)
      if (!place) return null
      line.push({ ...place, allowed: ALLOWED.get(kind) ?? CHARACTERS })
    }
    lines.push(line)
  }
  return lines
}

/** The part of the rows that is most like a zone, line by line. */
export function fitLayout(rows: Row[]): ZonePlace[][] | null {
  const zones = LAYOUTS.flatMap(layout =>
    rows.flatMap((row, top) =>
      Array.from(row.keys(), column => overlay(layout, rows.slice(top), column)),
    ),
  ).filter(zone => zone !== null)
  if (zones.length === 0) return null
  return bestOf(zones, zone => zone.flat().reduce((sum, { score }) => sum + score - GOOD_SCORE, 0))
}

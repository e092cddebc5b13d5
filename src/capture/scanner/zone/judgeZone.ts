import { replaceAt, toMrzLetters, withoutFiller } from '@/recognition/mrz/characters'
import type { MrzReading } from '@/recognition/mrz/mrzReading'
import { printedNumber } from '@/recognition/mrz/parseMrz'
import { readMrz } from '@/recognition/mrz/readMrz'
import type { ReadCharacter } from './readLine'

const LOWEST_SCORE = 0.8
const CLEAR_LEAD = 0.25
/** With more ways to read a zone, a wrong one would too often pass its checks by chance. */
const MOST_ALTERNATIVES = 16

export interface Verdict {
  lines: string[]
  reading: MrzReading | null
  /** The reading is what the document says. Whether its check digits hold is `reading.valid`. */
  isSure: boolean
}

const withZeros = (text: string) => text.replaceAll('O', '0')

/** The parser's repairs suit typing errors; here they could only turn a number into another. */
function isAsPrinted({ layout, lines, documentNumber }: MrzReading) {
  const { printed } = printedNumber(layout, lines)
  return withZeros(withoutFiller(printed)) === withZeros(documentNumber)
}

/** Filler, once it has begun to fill the name's line, goes on to its end. */
function hasWholeName({ layout, lines }: MrzReading) {
  const name = layout === 'TD1' ? lines[2] : lines[0]?.slice(5)
  return !/<{4}[A-Z]/.test(name ?? '')
}

function holds(reading: MrzReading | null) {
  return reading?.valid && isAsPrinted(reading) && hasWholeName(reading)
}

function readLines(lines: string[]): MrzReading | null {
  const reading = readMrz(lines.join('\n'))
  if (!reading) return null
  const { surname, givenNames } = reading
  return { ...reading, surname: toMrzLetters(surname), givenNames: toMrzLetters(givenNames) }
}

/** The lines with close rivals in any of their places; null when there are too many such ways. */
function alternativesOf(zone: ReadCharacter[][], lines: string[]): string[][] | null {
  let ways = [lines]
  for (const [row, line] of zone.entries()) {
    for (const [column, { character, rivals }] of line.entries()) {
      const close = rivals.filter(
        rival => rival.lead < CLEAR_LEAD && withZeros(rival.character) !== withZeros(character),
      )
      const changed = close.flatMap(rival =>
        ways.map(way => way.with(row, replaceAt(way[row] ?? '', column, rival.character))),
      )
      ways = [...ways, ...changed]
      if (ways.length > MOST_ALTERNATIVES) return null
    }
  }
  return ways.slice(1)
}

/**
 * A zone is sure when every character is clear, or when its checks hold and would fail with any of
 * the close rivals. No check covers names, states and sex, so these must be clear by themselves.
 */
export function judgeZone(zone: ReadCharacter[][]): Verdict {
  const lines = zone.map(line => line.map(({ character }) => character).join(''))
  const reading = readLines(lines)
  const isLegible = zone.flat().every(({ score }) => score >= LOWEST_SCORE)
  const others = isLegible ? alternativesOf(zone, lines) : null
  if (!reading || !others || !isAsPrinted(reading) || !hasWholeName(reading))
    return { lines, reading, isSure: false }
  const isOnlyWay = reading.valid && !others.some(other => holds(readLines(other)))
  return { lines, reading, isSure: others.length === 0 || isOnlyWay }
}

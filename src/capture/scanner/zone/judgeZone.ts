import { mrzCheckDigit, replaceAt, toMrzLetters, withoutFiller } from '@/recognition/mrz/characters'
import type { MrzReading } from '@/recognition/mrz/mrzReading'
import { printedNumber } from '@/recognition/mrz/parseMrz'
import { readMrz } from '@/recognition/mrz/readMrz'
import { findStateByCode } from '@/reference/states'
import type { ReadPlace } from './readLine'

type JudgedPlace = Pick<ReadPlace, 'character' | 'score' | 'rivals'>

const LOWEST_SCORE = 0.8
const CLEAR_LEAD = 0.25
/** With more ways to read a zone, a wrong one would too often pass its checks by chance. */
const MOST_ALTERNATIVES = 64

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

/** Two zeros that are taken for the letter O can make up for each other in a check digit. */
function mayBeZeros({ documentNumber }: MrzReading) {
  const zeros = withZeros(documentNumber)
  return zeros !== documentNumber && mrzCheckDigit(zeros) === mrzCheckDigit(documentNumber)
}

const passesChecks = (reading: MrzReading) => reading.valid && isAsPrinted(reading)

/** Counts what real documents hardly have: unknown states, and letters amid the name's filler. */
function odditiesOf({ layout, lines, issuingState, nationality }: MrzReading) {
  const name = (layout === 'TD1' ? lines[2] : lines[0]?.slice(5)) ?? ''
  const strays = name.match(/<{3}[A-Z]/g) ?? []
  return strays.length + [issuingState, nationality].filter(code => !findStateByCode(code)).length
}

function readLines(lines: string[]): MrzReading | null {
  const reading = readMrz(lines.join('\n'))
  if (!reading) return null
  const { surname, givenNames } = reading
  return { ...reading, surname: toMrzLetters(surname), givenNames: toMrzLetters(givenNames) }
}

/** The lines with close rivals in any of their places; null when there are too many such ways. */
function alternativesOf(zone: JudgedPlace[][], lines: string[]): string[][] | null {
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
 * A zone is sure when every character is clear, or when it passes its checks and each reading with
 * a close rival fails them or is odd. No check covers names and sex: these must be clear.
 */
export function judgeZone(zone: JudgedPlace[][]): Verdict {
  const lines = zone.map(line => line.map(({ character }) => character).join(''))
  const reading = readLines(lines)
  const isLegible = zone.flat().every(({ score }) => score >= LOWEST_SCORE)
  const others = isLegible ? alternativesOf(zone, lines) : null
  if (!reading || !others || !isAsPrinted(reading) || mayBeZeros(reading))
    return { lines, reading, isSure: false }

  const isRuledOut = (other: MrzReading | null) =>
    !other || !passesChecks(other) || odditiesOf(other) > odditiesOf(reading)
  const isSure = others.every(other => reading.valid && isRuledOut(readLines(other)))
  return { lines, reading, isSure }
}

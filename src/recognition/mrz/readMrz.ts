import type { MrzReading } from './mrzReading'
import { parseTd1, parseTd2, parseTd3 } from './parseMrz'

const SHORTEST_LINE = 24
/** Characters that a text reader may drop or add at a line's ends. */
const SLACK = 4

function cleanMrzLine(text: string): string {
  return text
    .toUpperCase()
    .replace(/[«‹([{≪]/g, '<')
    .replace(/[^A-Z0-9<]/g, '')
}

/** Brings a line to its length: surplus filler goes first, a K among it counts as filler. */
function fitMrzLine(line: string, length: number): string {
  let fitted = line
  while (fitted.length > length && /[<K]$/.test(fitted)) fitted = fitted.slice(0, -1)
  return fitted.slice(0, length).padEnd(length, '<')
}

/** A run of lines that may be a zone, or nothing when one of them is too short or too long. */
function runOfLines(lines: string[], start: number, count: number, length: number): string[][] {
  const run = lines.slice(start, start + count)
  const isZone = run.length === count && run.every(line => Math.abs(line.length - length) <= SLACK)
  return isZone ? [run.map(line => fitMrzLine(line, length))] : []
}

const isWithin = (line: string, from: number, to: number) =>
  line.length >= from && line.length <= to

/** Zones that a text reader delivered as a single line. */
function joinedLines(line: string): string[][] {
  const cut = (length: number, ...starts: number[]) =>
    starts.map((start, index) => fitMrzLine(line.slice(start, starts[index + 1]), length))
  const sets: string[][] = []
  if (isWithin(line, 86, 90)) sets.push(cut(44, 0, 44))
  if (isWithin(line, 70, 74)) sets.push(cut(36, 0, 36))
  if (isWithin(line, 88, 92) && !/^[PV]/.test(line)) sets.push(cut(30, 0, 30, 60))
  return sets
}

/** Every way in which cleaned lines may form a zone. */
function findMrzLineSets(lines: string[]): string[][] {
  const runs = lines.flatMap((_, start) => [
    ...runOfLines(lines, start, 2, 44),
    ...runOfLines(lines, start, 2, 36),
    ...runOfLines(lines, start, 3, 30),
  ])
  return [...runs, ...lines.flatMap(joinedLines)]
}

function parseMrzLineSet(lines: string[]): MrzReading | null {
  if (lines.length === 3) return parseTd1(lines)
  return lines[0]?.length === 44 ? parseTd3(lines) : parseTd2(lines)
}

const rank = ({ score, valid }: MrzReading) => score + (valid ? 10 : 0)

/** The best reading of a machine-readable zone in typed or recognised text. */
export function readMrz(text: string): MrzReading | null {
  const lines = text
    .split(/\r?\n/)
    .map(cleanMrzLine)
    .filter(line => line.length >= SHORTEST_LINE)
  let best: MrzReading | null = null
  for (const set of findMrzLineSets(lines)) {
    const reading = parseMrzLineSet(set)
    if (reading && (!best || rank(reading) > rank(best))) best = reading
  }
  return best
}

/*
 * Photographs each made-up document with a set amount of damage, has the scanner's readers work on
 * the photo and scores their answers. A document with a code yields one trial; one with a zone
 * yields two, for the zone and for the printed values. The cases run one after another, because
 * they all draw from the same seeded random source and another order would change the pictures.
 */
import { frameReader, textReader } from '@/capture/scanner/camera/readers'
import { randomFrom } from '@/records/testingRandom'
import { loadSvg, photograph } from './photograph'
import type { ScannerCase } from './scannerCases'

const DAMAGES = [0, 0.33, 0.67, 1]

export interface Trial {
  kind: 'zone' | 'print' | 'code'
  damage: number
  /** The share of what was to be read that was read. */
  read: number
  isWrong: boolean
  ms: number
}

async function timed<Answer>(work: Promise<Answer>) {
  const start = performance.now()
  return [await work, performance.now() - start] as const
}

async function* trialsOf(photo: Blob, { zone: lines, values = [], code }: ScannerCase) {
  const request = { edgeDetection: true, zoneSize: null, codes: false }
  const { outline } = await frameReader.ask('readFrame', photo, request)
  if (!lines) {
    const [codes, ms] = await timed(frameReader.ask('findCodes', photo, outline))
    // The same code found twice still counts as one read, but a single differing value makes the
    // trial wrong.
    const right = codes.filter(({ rawValue }) => rawValue === code).length
    yield { kind: 'code', read: Math.min(1, right), isWrong: codes.length > right, ms } as const
    return
  }

  const [zone, zoneMs] = await timed(frameReader.ask('findZone', photo, null))
  const isRight = zone?.lines.join() === lines.join()
  // Right lines that the reader is not sure of count as unread. Wrong lines count as wrong only
  // when it is sure.
  const read = Number(isRight && zone?.isSure)
  yield { kind: 'zone', read, isWrong: Boolean(zone?.isSure) && !isRight, ms: zoneMs } as const

  const [print, ms] = await timed(
    textReader.ask('readText', photo, { outline, zone, anyWayUp: true }),
  )
  // The zone was handed to the reader, so text that comes from it would credit print that was
  // never read.
  const printed = print.filter(({ engine }) => engine !== 'zone')
  const found = values.filter(value => printed.some(({ text }) => text.includes(value)))
  // Three of four values found give 0.75.
  yield { kind: 'print', read: found.length / values.length, isWrong: false, ms } as const
}

export default async function measure(cases: ScannerCase[]): Promise<Trial[]> {
  const random = randomFrom(7)
  const trials: Trial[] = []
  frameReader.prepare()
  textReader.prepare()
  for (const [index, made] of cases.entries()) {
    // The damage goes round with the index: cases 0 to 3 get 0, 0.33, 0.67 and 1, and case 4
    // starts again at 0.
    const damage = DAMAGES[index % DAMAGES.length] ?? 0
    const photo = await photograph(await loadSvg(made.svg), damage, random)
    for await (const trial of trialsOf(photo, made)) trials.push({ ...trial, damage })
  }
  return trials
}

// @vitest-environment node
import { expect, it } from 'vitest'
import { replaceAt } from '@/recognition/mrz/characters'
import { passportLines } from '@/recognition/mrz/testDocuments'
import { judgeZone } from './judgeZone'

interface Flaw {
  at: [row: number, column: number]
  score?: number
  /** A character that fits the place nearly as well. */
  rival?: string
}

function placesOf(lines: string[], flaw?: Flaw) {
  return lines.map((line, row) =>
    Array.from(line, (character, column) => {
      // Places without the flaw score 0.95, above the 0.8 that judgeZone demands; a rival's lead
      // of 0.1 is below its limit of 0.25, so the rival counts as close.
      const { score = 0.95, rival } = flaw?.at.join() === `${row},${column}` ? flaw : {}
      return { character, score, rivals: rival ? [{ character: rival, lead: 0.1 }] : [] }
    }),
  )
}

const PASSPORT = passportLines()

it.each<[string, Flaw | undefined, boolean]>([
  ['clear print', undefined, true],
  ['a doubtful digit that the check digit settles', { at: [1, 3], rival: '6' }, true],
  ['a doubtful letter in the name, which no check covers', { at: [0, 7], rival: 'M' }, false],
  ['a doubtful sex', { at: [1, 20], rival: 'M' }, false],
  ['a smudge in the filler that might be a letter', { at: [0, 40], rival: 'K' }, true],
  ['a place that matches no character well', { at: [1, 3], score: 0.7 }, false],
])('a zone with %s', (_, flaw, isSure) => {
  // A flaw changes the score or the rivals but not the character, so the lines equal PASSPORT even
  // where the verdict is unsure.
  expect(judgeZone(placesOf(PASSPORT, flaw))).toMatchObject({ isSure, lines: PASSPORT })
})

// The S scores well and has no rival, so there is no other reading to weigh: the refusal must come
// from the tests on the reading itself.
it('is not sure of a number that passes its check only once it is repaired', () => {
  const [names, numbers] = PASSPORT
  expect(judgeZone(placesOf([names, replaceAt(numbers, 3, 'S')])).isSure).toBe(false)
})

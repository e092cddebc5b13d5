/*
 * Pairs the same sixty boxes 500 times and gives the median time of one pass.
 */
import { pairLabelsAndValues } from '@/recognition/printed/pairing/pairLabelsAndValues'
import { boxesOf } from '@/recognition/printed/testBoxes'

export interface RecognitionFigures {
  pairingMs: number
}

const ROUNDS = 500

/** Twenty boxes: labels with their values, and text that no label claims. */
const CARD = [
  ['REPUBLIC OF KAVELIA', 'NATIONAL REGISTRATION CARD', 'NRC No. 123456/78/1', 'Remarks:'],
  ['Surname / Nom', 'Given names', 'Date of birth', 'Sex'],
  ['BANDA', 'RUTH CHIPO', '14 FEB 90', 'F'],
  ['Nationality', 'Place of birth', 'Date of expiry', 'Signature of the registrar'],
  ['KAVELIAN', 'NORTHGATE', '01.02.2031', 'If found return to the nearest office'],
]

export default function measure(): RecognitionFigures {
  // Three copies of the card make the 60 boxes. They are built once, outside the clock.
  const boxes = boxesOf([...CARD, ...CARD, ...CARD])
  const timesMs = Array.from({ length: ROUNDS }, () => {
    const start = performance.now()
    pairLabelsAndValues(boxes)
    return performance.now() - start
  })
  // Index 250 of the sorted times. ROUNDS has to stay even, since a broken index finds nothing and
  // gives NaN.
  return { pairingMs: timesMs.sort((a, b) => a - b)[ROUNDS / 2] ?? Number.NaN }
}

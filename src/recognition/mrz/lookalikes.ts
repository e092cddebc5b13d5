import { replaceAt } from './characters'

/** Printed character and what it may be, in the order in which chip reading tries them. */
const LOOKALIKES = [
  '<K',
  'K<',
  '6G',
  'G6',
  'EO',
  'OE',
  'IS',
  'SI',
  'MW',
  'WM',
  'CM',
  'UK',
  '0O',
  'O0',
  '1I',
  'I1',
]

/** Numbers that differ from a printed one by a single look-alike character. */
export function mrzLookalikeVariants(number: string, limit = 12): string[] {
  const variants = [...number].flatMap((character, index) =>
    LOOKALIKES.filter(([from]) => from === character).map(([, to = '']) =>
      replaceAt(number, index, to),
    ),
  )
  return [...new Set(variants)].slice(0, limit)
}

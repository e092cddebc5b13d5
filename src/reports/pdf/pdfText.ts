/** Signs and what is printed in their place, replaced in this order. */
export type Folding = readonly (readonly [sign: string, ascii: string])[]

/** The built-in Helvetica prints ASCII only: signs are spelt out, accents come off, the rest goes. */
export function foldToAscii(value: unknown, folding: Folding): string {
  return folding
    .reduce((text, [sign, ascii]) => text.replaceAll(sign, ascii), String(value ?? ''))
    .replace(/\p{L}/gu, letter => letter.normalize('NFD'))
    .replace(/[\u007f-\u{10ffff}]/gu, '')
}

/** @english */
const REPORT_FOLDING: Folding = [
  ['≥', '>='],
  ['≤', '<='],
  ['≠', '!='],
  ['×', 'x'],
  ['÷', '/'],
  ['–', '-'],
  ['—', '-'],
  ['−', '-'],
  ['‘', "'"],
  ['’', "'"],
  ['“', '"'],
  ['”', '"'],
  ['…', '...'],
  ['\u00a0', ' '],
  ['•', '*'],
  ['●', '*'],
  ['→', '->'],
  ['←', '<-'],
  ['⇒', '=>'],
  ['\u2713', 'OK'],
  ['\u2714', 'OK'],
  ['\u2718', 'X'],
  ['\u2716', 'X'],
  ['°', 'deg '],
]

export const toPdfText = (value: unknown) => foldToAscii(value, REPORT_FOLDING)

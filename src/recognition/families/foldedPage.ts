import { foldUpper } from '../textMatching'

export interface PageLine {
  printed: string
  folded: string
}

/** The lines of one frame or photo, folded once for all readers. */
export interface FoldedPage {
  lines: PageLine[]
  /** All folded lines, parted by line feeds. */
  text: string
}

export function foldedPage(texts: string[]): FoldedPage {
  const lines = texts.map(printed => ({ printed, folded: foldUpper(printed) }))
  return { lines, text: lines.map(({ folded }) => folded).join('\n') }
}

/**
 * Matches any of the patterns. A blank in them stands for any white space or none, because a text
 * reader drops blanks and a phrase may run over a line's end.
 */
export const phrases = (...patterns: RegExp[]) =>
  new RegExp(patterns.map(({ source }) => source.replaceAll(' ', '\\s*')).join('|'))

/** Words that speak for a family, or against it. Each counts once. */
export type Marker = [weight: number, words: RegExp]

export const markerScore = (markers: Marker[], text: string) =>
  markers.reduce((score, [weight, words]) => (words.test(text) ? score + weight : score), 0)

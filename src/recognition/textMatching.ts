/** Letters that no canonical decomposition turns into plain ones. */
const PLAIN_LETTERS = new Map([
  ['Ł', 'L'],
  ['Ø', 'O'],
  ['Đ', 'D'],
  ['Ħ', 'H'],
  ['Æ', 'E'],
  ['Œ', 'E'],
])

/** Capitals without accents; letters such as Æ and Ł stay, so a name may be read from it. */
export function foldUpper(text: string): string {
  return text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toUpperCase()
}

/** The form in which printed words are compared: plain capitals. */
export function foldForMatching(text: string): string {
  return foldUpper(text).replace(/[ŁØĐĦÆŒ]/g, letter => PLAIN_LETTERS.get(letter) ?? letter)
}

export const collapseBlanks = (text: string) => text.replace(/\s+/g, ' ').trim()

const wordsOf = (text: string) =>
  ` ${foldForMatching(text)
    .split(/[^\p{L}\d]+/u)
    .filter(Boolean)
    .join(' ')} `

/** Whether a text holds all words of a part, one behind the other. */
export const holdsWords = (text: string, part: string) => wordsOf(text).includes(wordsOf(part))

/** Closes up the numbers that are printed in groups. */
export const joinDigitGroups = (text: string) => text.replace(/(?<=\d)[ \u00a0](?=\d)/g, '')

export interface IssuerHeaderRow {
  a3: string
  /** The document's name as the officer sees it. */
  label: string
  re: RegExp
}

/** Tells an issuer by any of its header words, parted by "|", where they stand as whole words. */
export function issuerHeaderRow(a3: string, label: string, alternatives: string): IssuerHeaderRow {
  return { a3, label, re: new RegExp(`(?<![A-Z])(?:${alternatives})(?![A-Z])`) }
}

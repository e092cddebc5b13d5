/** Letters that no canonical decomposition turns into plain ones. */
const PLAIN_LETTERS = new Map([
  ['Ł', 'L'],
  ['Ø', 'O'],
  ['Đ', 'D'],
  ['Ħ', 'H'],
  ['Æ', 'E'],
  ['Œ', 'E'],
])

/** The form in which printed words are compared: capitals without accents. */
export function foldForMatching(text: string): string {
  return text
    .normalize('NFC')
    .toUpperCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[ŁØĐĦÆŒ]/g, letter => PLAIN_LETTERS.get(letter) ?? letter)
}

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

import { foldUpper } from '../../textMatching'

/**
 * Any of the phrases as worn print gives it: in any letter case, with or without its accents,
 * apostrophes and blanks, also inside a longer word. One written as <WORD> must stand alone,
 * since common words and names hold it.
 */
export function loosePattern(alternatives: string[]): RegExp {
  const source = alternatives
    .map(phrase => phrase.replace(/^<(.+)>$/, '(?<![A-Z])$1(?![A-Z])'))
    .join('|')
    .replaceAll(' ', '\\s*')
    .replaceAll("'", "['’]?")
    .replace(/[ÉÈÇÃÚ]/g, letter => `[${letter}${foldUpper(letter)}]`)
  return new RegExp(source, 'i')
}

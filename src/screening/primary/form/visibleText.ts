/** Controls, marks that turn the direction of what follows, and spaces without a width. */
const HIDDEN = /[\p{Cc}\p{Bidi_Control}\u200B\u2060\uFEFF]/gu
/** What leaves no trace on the screen. The joiners among it stay in a text: some scripts need them. */
const UNSEEN = /[\s\p{Default_Ignorable_Code_Point}\u2800]/gu

/** A typed or pasted text as it is to be stored: on one line, with nothing hidden in it. */
export function visibleText(text: string): string {
  return text
    .replace(/[\t-\r]+/g, ' ')
    .replace(HIDDEN, '')
    .trim()
}

/** A name needs two characters that can be seen. */
export function isName(text: string): boolean {
  return [...visibleText(text).replace(UNSEEN, '')].length >= 2
}

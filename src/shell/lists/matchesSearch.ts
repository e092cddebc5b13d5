/** Whether any of the texts contains what was typed, in either case. Blanks alone match everything. */
export function matchesSearch(search: string, texts: readonly (string | null | undefined)[]) {
  const sought = search.trim().toLowerCase()
  return (
    !sought ||
    texts.some(text =>
      String(text ?? '')
        .toLowerCase()
        .includes(sought),
    )
  )
}

/** The test of a text in small letters for every word of a search, made once for many texts. */
export function hasEveryWord(search: string) {
  const words = search.toLowerCase().split(/\s+/)
  return (text: string) => words.every(word => text.includes(word))
}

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

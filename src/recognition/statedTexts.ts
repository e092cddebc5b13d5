/** The facts that have a text; those that are absent or empty are left out. */
export function statedTexts(
  facts: Record<string, string | null | undefined>,
): Record<string, string> {
  return Object.fromEntries(
    Object.entries(facts).flatMap(([key, text]) => (text ? [[key, text]] : [])),
  )
}

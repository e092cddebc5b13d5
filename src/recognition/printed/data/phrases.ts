/** A list of phrases parted by a bar between blanks; backslashes stand as they are written. */
export function phrases(list: TemplateStringsArray): string[] {
  return String.raw(list)
    .trim()
    .split(/\s+\|\s+/)
}

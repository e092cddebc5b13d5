/** A list of phrases parted by a bar between blanks; backslashes stand as they are written. */
export function phrases(list: TemplateStringsArray, ...parts: string[]): string[] {
  return String.raw(list, ...parts)
    .trim()
    .split(/\s+\|\s+/)
}

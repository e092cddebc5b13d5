/** "9+" above a `max` of 9, and no badge for none. */
export function badgeText(count: number, max: number): string | undefined {
  if (count <= 0) return undefined
  return count > max ? `${max}+` : String(count)
}

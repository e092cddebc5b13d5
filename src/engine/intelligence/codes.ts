/** Whether any of the codes stands on the list. */
export function overlaps(codes: readonly string[], list: readonly string[]): boolean {
  return codes.some(code => list.includes(code))
}

/** A caller's list; what is no list counts as an empty one. */
export function listOf<Item>(value: readonly Item[] | null | undefined): readonly Item[] {
  return Array.isArray(value) ? value : []
}

/** The signs of a case without those that were marked both present and absent. */
export function settleSigns(
  present: readonly string[] | undefined,
  absent: readonly string[] | undefined,
) {
  const conflicts = listOf(present).filter(code => listOf(absent).includes(code))
  const isSettled = (code: string) => !conflicts.includes(code)
  return {
    present: listOf(present).filter(isSettled),
    absent: listOf(absent).filter(isSettled),
    conflicts,
  }
}

/** The first item for each key; items without a key are left out. */
export function dedupeBy<T>(
  list: readonly T[] | null | undefined,
  keyOf: (item: T) => unknown,
): T[] {
  const seen = new Set([''])
  return (list ?? []).filter(item => {
    const key = String(keyOf(item) ?? '').trim()
    if (seen.has(key)) return false
    seen.add(key)
    return true
  })
}

/** The items under their keys, both in the order in which they came. */
export function groupBy<T, Key>(items: readonly T[], keyOf: (item: T) => Key) {
  const groups = new Map<Key, [T, ...T[]]>()
  for (const item of items) {
    const key = keyOf(item)
    const group = groups.get(key)
    if (group) group.push(item)
    else groups.set(key, [item])
  }
  return groups
}

/**
 * The pages to read again before the next one, when so many rows have left the list since the last:
 * the others have moved up onto pages that were read already.
 */
export function pagesToAskAgain(next: number, left: number, pageSize: number) {
  const count = Math.min(next - 1, Math.ceil(Math.max(0, left) / pageSize))
  return Array.from({ length: count }, (_, back) => next - 1 - back)
}

export function isBlank(value: unknown): boolean {
  return (value ?? '') === '' || (typeof value === 'string' && value.trim() === '')
}

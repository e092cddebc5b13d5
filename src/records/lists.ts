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

export function isBlank(value: unknown): boolean {
  return (value ?? '') === '' || (typeof value === 'string' && value.trim() === '')
}

/** A JSON object: neither null nor a list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The objects of a list. Null when it is no list, or holds other things only: that is not "none". */
export function recordList(value: unknown) {
  if (!Array.isArray(value)) return null
  const records = value.filter(isRecord)
  return records.length === 0 && value.length > 0 ? null : records
}

/** The objects of a list; none for anything else. */
export function recordsIn(list: unknown) {
  return Array.isArray(list) ? list.filter(isRecord) : []
}

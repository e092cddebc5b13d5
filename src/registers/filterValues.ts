/** One value of a filter, and its English label. */
export interface FilterOption<Value> {
  v: Value
  l: string
}

/** The option's own value for what an address or the list's memory holds; null for anything else. */
export function optionValue<Value>(options: readonly FilterOption<Value>[], value: unknown) {
  return options.find(({ v }) => v === value)?.v ?? null
}

export function optionLabel(options: readonly FilterOption<unknown>[], value: unknown) {
  return options.find(({ v }) => v === value)?.l ?? ''
}

/** A second tap clears a filter. */
export const toggled = <Value>(held: Value | null, value: Value | null) =>
  held === value ? null : value

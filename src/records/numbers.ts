import { readCount } from './values'

const BRITISH = new Intl.NumberFormat('en-GB')

/** 12,345; a dash where there is no number. */
export function formatCount(value: unknown): string {
  const count = readCount(value)
  return count === null ? '—' : BRITISH.format(count)
}

/** In whole per cent, a half going up; 0 of nothing. */
export function percentOf(part: number, whole: number): number {
  // Multiplied first, or 23 of 40 would be 57; and a small fall must not round to −0.
  return whole > 0 ? Math.round((part * 100) / whole) || 0 : 0
}

/** Null when there was nothing before. */
export function percentChange(now: number, before: number): number | null {
  return before > 0 ? percentOf(now - before, before) : null
}

export function sumOf<Item>(items: readonly Item[], countOf: (item: Item) => number): number {
  return items.reduce((sum, item) => sum + countOf(item), 0)
}

/** 0 for an empty list. */
export function largestOf<Item>(items: readonly Item[], countOf: (item: Item) => number): number {
  return items.reduce((largest, item) => Math.max(largest, countOf(item)), 0)
}

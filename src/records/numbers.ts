import { readCount } from './values'

const BRITISH = new Intl.NumberFormat('en-GB')

/** 12,345; a dash where there is no number. */
export function formatCount(value: unknown): string {
  const count = readCount(value)
  return count === null ? '—' : BRITISH.format(count)
}

/** 999, 1.5K, 2K, 1.2M. */
export function compactCount(count: number | null | undefined): string {
  const short = (value: number) => value.toFixed(1).replace(/\.0$/, '')
  if (!count) return '0'
  if (count >= 1_000_000) return `${short(count / 1_000_000)}M`
  return count >= 1000 ? `${short(count / 1000)}K` : String(count)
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

/** A change as +3, +0 or -3. */
export const withSign = (change: number) => (change < 0 ? String(change) : `+${change}`)

/** Points as +3, 0 or -3. */
export const signedPoints = (points: number) => (points === 0 ? '0' : withSign(points))

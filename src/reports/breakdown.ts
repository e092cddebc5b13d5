import { percentOf } from '@/records/numbers'
import { spaced } from '@/records/values'

export interface BreakdownRow {
  code: string
  label: string
  count: number
  pct: number
}

export interface PoeRow {
  poe: string
  count: number
  /** How many of them the report singles out. */
  marked: number
  pct: number
}

/** A card lists no more of its codes than this. */
export const MOST_ROWS = 8

const UNKNOWN_POE = 'Unknown'

const byCount = (a: { count: number }, b: { count: number }) => b.count - a.count

/** How often each code comes, as a share of `whole`: the most frequent first, then as first met. */
export function breakdown(codes: readonly string[], whole: number, labelOf = spaced) {
  const counts = new Map<string, number>()
  for (const code of codes) counts.set(code, (counts.get(code) ?? 0) + 1)
  return Array.from(counts, ([code, count]): BreakdownRow => {
    return { code, label: labelOf(code), count, pct: percentOf(count, whole) }
  }).sort(byCount)
}

/** The rows of each point of entry, the busiest first. */
export function breakdownByPoe<Row extends { poe: string }>(
  rows: readonly Row[],
  isMarked: (row: Row) => boolean,
): PoeRow[] {
  const posts = new Map<string, Omit<PoeRow, 'pct'>>()
  for (const row of rows) {
    const poe = row.poe || UNKNOWN_POE
    const post = posts.get(poe) ?? { poe, count: 0, marked: 0 }
    post.count += 1
    if (isMarked(row)) post.marked += 1
    posts.set(poe, post)
  }
  return [...posts.values()]
    .map(post => ({ ...post, pct: percentOf(post.count, rows.length) }))
    .sort(byCount)
}

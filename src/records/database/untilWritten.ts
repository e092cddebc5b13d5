import type { StoreName } from './stores'
import { commitsTo } from './transactions'

/** Another tab may write without this page noticing. */
const MAX_AGE_MS = 60_000

/**
 * Keeps what a pass over a whole store found until somebody writes to the store: the engine and the
 * screens ask every few seconds, and a store may hold a year's work. Who asks during a pass shares it.
 */
export function untilWritten<T, S extends StoreName = StoreName>(read: (store: S) => Promise<T>) {
  const kept = new Map<S, { commits: number; readAt: number; result: Promise<T> }>()
  return (store: S): Promise<T> => {
    const last = kept.get(store)
    const commits = commitsTo(store)
    const readAt = Date.now()
    const age = last ? readAt - last.readAt : Number.POSITIVE_INFINITY
    if (last?.commits === commits && age >= 0 && age < MAX_AGE_MS) return last.result
    const result = read(store)
    kept.set(store, { commits, readAt, result })
    // The callers hear of the failure; the next one tries again.
    result.catch(() => kept.delete(store))
    return result
  }
}

import type { StoreName } from './stores'
import { commitsTo } from './transactions'

/** Another tab may write without this page noticing. */
const MAX_AGE_MS = 60_000

/**
 * Keeps what a pass over a whole store found until somebody writes to the store: the engine and the
 * screens ask every few seconds, and a store may hold a year's work.
 */
export function untilWritten<T>(read: (store: StoreName) => Promise<T>) {
  const kept = new Map<StoreName, { commits: number; readAt: number; result: T }>()
  return async (store: StoreName): Promise<T> => {
    const last = kept.get(store)
    const commits = commitsTo(store)
    const readAt = Date.now()
    const age = last ? readAt - last.readAt : Number.POSITIVE_INFINITY
    if (last?.commits === commits && age >= 0 && age < MAX_AGE_MS) return last.result
    const result = await read(store)
    kept.set(store, { commits, readAt, result })
    return result
  }
}

import { commitsTo } from './commits'
import type { StoreName } from './stores'

/**
 * Keeps what was found in a store until somebody writes to the store: the engine and the
 * screens ask every few seconds, and a store may hold a year's work. Who asks during a read shares it.
 */
export function untilWritten<T, S extends StoreName = StoreName>(read: (store: S) => Promise<T>) {
  const kept = new Map<S, { commits: number; result: Promise<T> }>()
  return (store: S): Promise<T> => {
    const last = kept.get(store)
    const commits = commitsTo(store)
    if (last?.commits === commits) return last.result
    const result = read(store)
    kept.set(store, { commits, result })
    // The callers hear of the failure; the next one tries again.
    result.catch(() => kept.delete(store))
    return result
  }
}

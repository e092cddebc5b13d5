import { commitsTo } from './commits'
import { getDb } from './connection'
import type { StoreName } from './stores'

/**
 * Keeps what was found in a store until somebody writes to it: the engine and the screens ask every
 * few seconds, and a store may hold a year's work. Who asks during a read shares it.
 */
export function untilWritten<T, S extends StoreName = StoreName>(read: (store: S) => Promise<T>) {
  const kept = new Map<S, { db: IDBDatabase; commits: number; result: Promise<T> }>()
  return async (store: S): Promise<T> => {
    const db = await getDb()
    const last = kept.get(store)
    const commits = commitsTo(store)
    if (last?.db === db && last.commits === commits) return last.result
    const result = read(store)
    kept.set(store, { db, commits, result })
    // The callers hear of the failure; the next one tries again.
    result.catch(() => kept.delete(store))
    return result
  }
}

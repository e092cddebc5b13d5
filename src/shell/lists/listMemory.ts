import { readSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { parseJson, sessionStore } from '@/records/keyValueStorage'

/** Rows in the first window of a list, and rows that each growth adds. */
export const LIST_WINDOW_SIZE = 100

/** How a list was left, so that it opens the same way when the user comes back. */
export interface ListMemory {
  /** The scroll offset in pixels. */
  top: number
  query: string
  filters: Record<string, unknown> | null
  limit: number
}

const memoryKey = (listKey: string) => `list.${listKey}`
const userId = () => readSession()?.id ?? null

export function writeListMemory(listKey: string, memory: ListMemory) {
  const entry = { ...memory, at: Date.now(), user_id: userId() }
  sessionStore.set(memoryKey(listKey), JSON.stringify(entry))
}

/** Null where the list was left by another user. */
export function readListMemory(listKey: string): ListMemory | null {
  const stored = parseJson(sessionStore.get(memoryKey(listKey)))
  if (!isRecord(stored) || stored.user_id !== userId()) return null
  return {
    top: Number(stored.top) || 0,
    query: typeof stored.query === 'string' ? stored.query : '',
    filters: isRecord(stored.filters) ? stored.filters : null,
    limit: Number(stored.limit) || LIST_WINDOW_SIZE,
  }
}

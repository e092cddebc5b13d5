/**
 * Persistent (`device`) and per-session (`session`) key-value storage that never throws: a phone
 * may refuse both. Writes tell whether they were stored.
 */
export interface KeyValueStorage {
  get(key: string): string | null
  set(key: string, value: string): boolean
  remove(key: string): boolean
  keys(): string[]
}

function failSoft(area: () => Storage): KeyValueStorage {
  function read<T>(use: (storage: Storage) => T, otherwise: T): T {
    try {
      return use(area())
    } catch {
      return otherwise
    }
  }
  function write(use: (storage: Storage) => void): boolean {
    try {
      use(area())
      return true
    } catch {
      return false
    }
  }
  return {
    get: key => read(storage => storage.getItem(key), null),
    set: (key, value) => write(storage => storage.setItem(key, value)),
    remove: key => write(storage => storage.removeItem(key)),
    keys: () => read(storage => Object.keys(storage), []),
  }
}

export const deviceStorage = failSoft(() => localStorage)
export const sessionStore = failSoft(() => sessionStorage)

/** The value of a JSON text, or null when it cannot be read. */
export function parseJson(text: string | null | undefined): unknown {
  if (!text) return null
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

import { Capacitor } from '@capacitor/core'

/**
 * The phone's encrypted key store, for secrets. A browser has none: there a value lasts until the
 * page is left. Each operation rejects when the store fails, and may take any time.
 */
interface ProtectedStorage {
  outlivesPage: boolean
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
}

const PATIENCE_MS = 5_000

/** Requests wait for a key store: one that hangs must not stop them. Its work goes on all the same. */
export function withinPatience<T>(answer: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The key store does not answer.')), PATIENCE_MS)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

const loadPlugin = () => import('@aparajita/capacitor-secure-storage')

const phoneStorage: ProtectedStorage = {
  outlivesPage: true,
  get: async key => (await loadPlugin()).SecureStorage.getItem(key),
  set: async (key, value) => (await loadPlugin()).SecureStorage.setItem(key, value),
}

const memory = new Map<string, string>()

const memoryStorage: ProtectedStorage = {
  outlivesPage: false,
  get: async key => memory.get(key) ?? null,
  set: async (key, value) => void memory.set(key, value),
}

export const protectedStorage = Capacitor.isNativePlatform() ? phoneStorage : memoryStorage

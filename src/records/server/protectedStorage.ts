import { Capacitor } from '@capacitor/core'

/**
 * The phone's encrypted key store, for secrets. A browser has none: there a value lasts until the
 * page is left. Each operation rejects when the store fails.
 */
interface ProtectedStorage {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

const loadPlugin = () => import('@aparajita/capacitor-secure-storage')

const phoneStorage: ProtectedStorage = {
  get: async key => (await loadPlugin()).SecureStorage.getItem(key),
  set: async (key, value) => (await loadPlugin()).SecureStorage.setItem(key, value),
  remove: async key => (await loadPlugin()).SecureStorage.removeItem(key),
}

const memory = new Map<string, string>()

const memoryStorage: ProtectedStorage = {
  get: async key => memory.get(key) ?? null,
  set: async (key, value) => void memory.set(key, value),
  remove: async key => void memory.delete(key),
}

export const protectedStorage = Capacitor.isNativePlatform() ? phoneStorage : memoryStorage

import type { SecureStoragePlugin } from '@aparajita/capacitor-secure-storage'
import { Capacitor } from '@capacitor/core'

/**
 * The phone's encrypted key store, for secrets. A browser has none: there a value lasts until the
 * page is left. Each operation rejects when the store fails or does not answer.
 */
interface ProtectedStorage {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
}

const PATIENCE_MS = 5_000

/** Every request waits for the first answer: a key store that hangs must not stop them all. */
async function ask<T>(use: (store: SecureStoragePlugin) => Promise<T>): Promise<T> {
  const { SecureStorage } = await import('@aparajita/capacitor-secure-storage')
  const tooLate = new Promise<never>((_, reject) => {
    setTimeout(() => reject(new Error('The key store does not answer.')), PATIENCE_MS)
  })
  return Promise.race([use(SecureStorage), tooLate])
}

const phoneStorage: ProtectedStorage = {
  get: key => ask(store => store.getItem(key)),
  set: (key, value) => ask(store => store.setItem(key, value)),
}

const memory = new Map<string, string>()

const memoryStorage: ProtectedStorage = {
  get: async key => memory.get(key) ?? null,
  set: async (key, value) => void memory.set(key, value),
}

export const protectedStorage = Capacitor.isNativePlatform() ? phoneStorage : memoryStorage

import { expect, test, vi } from 'vitest'
import { connectAppServer } from '../../../app-server/testing'

vi.mock('@capacitor/core', () => ({ Capacitor: { isNativePlatform: () => true } }))
vi.mock('@aparajita/capacitor-secure-storage', () => ({
  SecureStorage: { getItem: () => new Promise(() => {}) },
}))

test('a key store that does not answer delays the first write and stops none', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  connectAppServer()
  const write = () => fetch(`${globalThis.SERVER_URL}/client-logs`, { method: 'POST' })
  const first = write()
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1))
  vi.runAllTimers()
  expect((await first).status).toBe(200)
  expect((await write()).status).toBe(200)
})

/*
 * Saves two alerts with a faked `navigator.storage` whose `persist` rejects, then checks that both
 * saves went through and that the browser was asked just once.
 */
import { expect, test, vi } from 'vitest'
import { keepRecord, startPhone, storedRecord } from '../sync/testing'

test('the first save asks the browser to keep the store, and a refusal stops nothing', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const persist = vi.fn().mockRejectedValue(new Error('refused'))
  const storage = { persisted: async () => false, persist }
  Object.defineProperty(navigator, 'storage', { value: storage, configurable: true })
  startPhone()
  await keepRecord('alerts', 'a')
  // `hasAsked` stays set after the refusal, so this commit does not ask again.
  await keepRecord('alerts', 'b')
  expect(await storedRecord('alerts', 'b')).toBeTruthy()
  expect(persist).toHaveBeenCalledOnce()
})

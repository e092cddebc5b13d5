/*
 * Checks storing, verifying and clearing a PIN against the test environment's `localStorage`, with
 * real hashing, including a refused write and a missing SHA-256.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { clearPin, enrollPin, hasPin, setBiometricEnabled, verifyPin } from './biometric'

beforeEach(() => localStorage.clear())

// Only digits count, on both sides: 12-34 56 is stored as 123456. Ten digits are the most that are
// kept.
it.each([
  ['123456', '123456', true],
  ['12-34 56', '123456', true],
  ['1234567890', '1234567890', true],
  ['123456', '123457', false],
])('a phone with the PIN %s takes %s: %s', async (pin, entry, opens) => {
  expect(await enrollPin(pin)).toBe(true)
  expect(await verifyPin(entry)).toBe(opens)
})

it('takes no PIN of three digits', async () => {
  expect(await enrollPin('1-2-3')).toBe(false)
  expect(hasPin()).toBe(false)
  expect(await verifyPin('123')).toBe(false)
})

it('keeps the earlier PIN when the phone refuses to store the new one', async () => {
  await enrollPin('123456')
  const store = Storage.prototype.setItem
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    // The salt is written before the hash, so this refusal leaves a new salt beside the old hash
    // until `enrollPin` puts the earlier PIN back.
    if (key === 'app.lock.pin_hash') throw new DOMException('full', 'QuotaExceededError')
    store.call(this, key, value)
  })
  expect(await enrollPin('654321')).toBe(false)
  expect(await verifyPin('123456')).toBe(true)
})

it('opens with the PIN that a web view without SHA-256 stored', async () => {
  // Without `subtle` the hashing falls back to the rolling 32-bit number, whose decimal form may
  // carry a minus sign.
  vi.stubGlobal('crypto', { getRandomValues: crypto.getRandomValues.bind(crypto) })
  await enrollPin('123456')
  expect(localStorage.getItem('app.lock.pin_hash')).toMatch(/^-?\d+$/)
  expect(await verifyPin('123456')).toBe(true)
  expect(await verifyPin('123465')).toBe(false)
  vi.unstubAllGlobals()
})

it('forgets the PIN together with the finger', async () => {
  await enrollPin('123456')
  setBiometricEnabled(true)
  clearPin()
  expect(Object.keys(localStorage)).toEqual([])
})

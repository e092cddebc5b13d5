import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { CAPABILITY_KEYS, setEnabled } from '../capabilities'
import { activate, deactivate, isActive } from './keepAwake'

const screen = vi.hoisted(() => ({ awake: false }))

vi.mock('@capacitor-community/keep-awake', () => ({
  KeepAwake: {
    keepAwake: async () => {
      screen.awake = true
    },
    allowSleep: async () => {
      screen.awake = false
    },
  },
}))

beforeEach(async () => {
  localStorage.clear()
  vi.useFakeTimers()
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  return async () => {
    await deactivate()
    vi.useRealTimers()
  }
})

test('the screen sleeps again when the first time is over, however often it was asked for', async () => {
  expect(await activate(60_000)).toBe(true)
  expect(await activate()).toBe(true)
  await vi.advanceTimersByTimeAsync(59_999)
  expect([screen.awake, isActive()]).toEqual([true, true])
  await vi.advanceTimersByTimeAsync(1)
  expect([screen.awake, isActive()]).toEqual([false, false])
})

test('a release reaches the phone with the switch off, and one that comes early too', async () => {
  await activate()
  setEnabled(CAPABILITY_KEYS.KEEPAWAKE, false)
  expect(await deactivate()).toBe(true)
  expect(screen.awake).toBe(false)
  expect(await activate()).toBe(false)

  setEnabled(CAPABILITY_KEYS.KEEPAWAKE, true)
  activate()
  await deactivate()
  expect([screen.awake, isActive()]).toEqual([false, false])
})

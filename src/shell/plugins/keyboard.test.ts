import { Capacitor } from '@capacitor/core'
import { expect, test, vi } from 'vitest'
import { followKeyboardHeight } from './keyboard'

const listeners = vi.hoisted(() => new Map<string, (info: object) => void>())

vi.mock('@capacitor/keyboard', () => ({
  Keyboard: {
    addListener: async (name: string, listener: (info: object) => void) => {
      listeners.set(name, listener)
      return { remove: async () => void listeners.delete(name) }
    },
  },
}))

function resizePage(height: number) {
  window.innerHeight = height
  window.dispatchEvent(new Event('resize'))
}

test('only what the keyboard covers counts, not what the phone has taken off the page', async () => {
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  const full = window.innerHeight
  let covered = 0
  const following = new AbortController()
  await followKeyboardHeight(height => {
    covered = height
  }, following.signal)

  listeners.get('keyboardWillShow')?.({ keyboardHeight: 300 })
  expect(covered).toBe(300)
  resizePage(full - 300)
  expect(covered).toBe(0)
  listeners.get('keyboardWillHide')?.({})
  resizePage(full)
  expect(covered).toBe(0)

  following.abort()
  expect(listeners.size).toBe(0)
})

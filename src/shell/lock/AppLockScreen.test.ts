/*
 * Mounts the lock screen, presses its keys by their labels and reads back its text and its
 * `unlocked` events. Storage is emptied before each test, so the screen asks for a new PIN unless
 * the test enrolled one before mounting.
 */
import { mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { enrollPin, verifyPin } from '@/shell/plugins/biometric'
import AppLockScreen from './AppLockScreen.vue'

// jsdom draws no dialogs.
HTMLDialogElement.prototype.showModal = vi.fn()
HTMLDialogElement.prototype.close = vi.fn()

let screen: VueWrapper

beforeEach(() => {
  localStorage.clear()
  // Only the timeouts are faked: `vi.waitFor` moves them on with each check, while the promises of
  // the hashing settle by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => vi.useRealTimers())

const openScreen = () => {
  screen = mount(AppLockScreen, { props: { open: true } })
}
const press = (name: string) => screen.get(`[aria-label="${name}"]`).trigger('click')
const enter = async (digits: string) => {
  for (const digit of digits) await press(`Digit ${digit}`)
}
/** Waits, on the fake clock, for what the screen says next. */
const see = (text: string) => vi.waitFor(() => expect(screen.text()).toContain(text))
const unlocked = (via: string) =>
  vi.waitFor(() => expect(screen.emitted('unlocked')).toEqual([[{ via }]]))

it('opens for the PIN alone, and forgets a wrong entry', async () => {
  await enrollPin('123456')
  openScreen()
  await enter('123455')
  await see('Incorrect PIN — try again.')
  expect(screen.findAll('.is-lit')).toHaveLength(0)
  await enter('1')
  expect(screen.text()).not.toContain('Incorrect PIN')
  // Takes back the 1 typed above, so that the next entry starts from an empty pad.
  await press('Delete last digit')
  await enter('1234567') // The seventh is one too many.
  await unlocked('pin')
})

it('asks for a new PIN twice, from the start when the two differ', async () => {
  openScreen()
  await enter('123456')
  await see('Re-enter to confirm')
  await enter('123457')
  await see("PINs didn't match — start again.")
  await enter('654321')
  await see('Re-enter to confirm')
  await enter('654321')
  await unlocked('pin-setup')
  expect(await verifyPin('654321')).toBe(true)
})

it('takes an entry that was corrected at the last moment once', async () => {
  openScreen()
  // The fake clock stands still between these presses, so the timer of the sixth digit is still
  // pending when the 2 makes 111112 and replaces it.
  await enter('111111')
  await press('Delete last digit')
  await enter('2')
  await see('Re-enter to confirm')
  await enter('111112')
  await unlocked('pin-setup')
})

/*
 * Runs initPwa against a fake service worker container and dispatches the browser's install events
 * by hand. Whether it has started and the pending offer are module state, so each test imports the
 * module afresh after a reset, and the cleanup takes its window listeners off again.
 */
import { Capacitor } from '@capacitor/core'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { onAppEvent } from '@/records/appEvents'

const register = vi.fn(async () => ({}))

beforeEach(() => {
  localStorage.clear()
  vi.resetModules()
  register.mockClear()
  vi.stubEnv('DEV', false)
  vi.stubGlobal('isSecureContext', true)
  Object.defineProperty(navigator, 'serviceWorker', { value: { register }, configurable: true })
  // Only records the calls, and the listeners are still attached; the cleanup reads them from
  // here.
  vi.spyOn(window, 'addEventListener')
})
afterEach(() => {
  // What a test has loaded would hear the offers of the next.
  for (const [type, listener] of vi.mocked(window.addEventListener).mock.calls) {
    window.removeEventListener(type, listener)
  }
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

function offerInstallation() {
  // Without `cancelable`, preventDefault would have no effect and defaultPrevented would stay
  // false.
  const offer = new Event('beforeinstallprompt', { cancelable: true })
  window.dispatchEvent(offer)
  return offer
}

it('keeps the offer to install until it is taken, and registers one worker', async () => {
  const { initPwa, pendingInstallOffer } = await import('./pwa')
  const events: string[] = []
  for (const name of ['poe:install-available', 'poe:installed']) {
    onAppEvent(name, () => events.push(name))
  }
  initPwa()
  initPwa()
  expect(register.mock.calls).toEqual([['/sw.js', { scope: '/' }]])

  const offer = offerInstallation()
  expect([offer.defaultPrevented, pendingInstallOffer()]).toEqual([true, offer])
  window.dispatchEvent(new Event('appinstalled'))
  expect(pendingInstallOffer()).toBe(null)
  expect(events).toEqual(['poe:install-available', 'poe:installed'])
})

it('does without a worker on an insecure page, and does nothing at all on a phone', async () => {
  // The check for a secure page comes after the listeners are attached, so the offer is still
  // caught.
  vi.stubGlobal('isSecureContext', false)
  const insecure = await import('./pwa')
  insecure.initPwa()
  const offer = offerInstallation()
  expect(insecure.pendingInstallOffer()).toBe(offer)

  // The first module has already started; a fresh one makes the native platform the only reason to
  // stop.
  vi.resetModules()
  vi.stubGlobal('isSecureContext', true)
  const phone = await import('./pwa')
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  phone.initPwa()
  offerInstallation()
  expect(phone.pendingInstallOffer()).toBe(null)
  expect(register).not.toHaveBeenCalled()
})

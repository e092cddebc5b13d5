/*
 * Mounts the install hint under invented devices and checks which title, if any, it shows. The
 * clock is faked and localStorage emptied for each test; within a test, dismissals persist across
 * mounts, which the last test builds on. The expected outcomes match the choice made in
 * installHint.ts.
 */
import { Capacitor } from '@capacitor/core'
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import InstallHint from './InstallHint.vue'

const IPHONE = { userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X)' }
const MACINTOSH = { userAgent: 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)' }
/**
 * Same user agent as the Macintosh: only more than one touch point tells the iPad apart.
 */
const IPAD = { ...MACINTOSH, maxTouchPoints: 5 }
const ANDROID = { userAgent: 'Mozilla/5.0 (Linux; Android 14)', maxTouchPoints: 5 }

const DAY_MS = 86_400_000
const INSTALL = 'Install ZUR Eveduzode on iPhone'
const DOWNLOAD = 'Download the Android app'

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

async function openOn(device: object) {
  // Replaces the whole navigator, so whatever a device leaves out, such as `standalone`, reads as
  // undefined.
  vi.stubGlobal('navigator', { ...device })
  const hint = mount(InstallHint)
  await vi.advanceTimersByTimeAsync(800)
  return hint
}
const titleOn = async (device: object) => {
  const hint = (await openOn(device)).find('strong')
  return hint.exists() ? hint.text() : null
}

it('tells each device its own way to more than a browser tab', async () => {
  expect(await titleOn(IPHONE)).toBe(INSTALL)
  expect(await titleOn(IPAD)).toBe(INSTALL)
  expect(await titleOn(ANDROID)).toBe(DOWNLOAD)
  expect(await titleOn(MACINTOSH)).toBe(DOWNLOAD)
})

it('leaves alone who has the application already', async () => {
  expect(await titleOn({ ...IPHONE, standalone: true })).toBe(null)
  vi.stubGlobal('__POE_PWA_BUILD', true)
  expect(await titleOn(ANDROID)).toBe(null)
  vi.stubGlobal('__POE_PWA_BUILD', undefined)
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  expect(await titleOn(ANDROID)).toBe(null)
})

it('comes back after a fortnight on Android, and never on an iPhone', async () => {
  for (const device of [ANDROID, IPHONE]) {
    const hint = await openOn(device)
    await hint.get('button').trigger('click')
    expect(hint.find('strong').exists()).toBe(false)
  }
  // About a minute short of fourteen days the Android hint still rests; two minutes later that
  // span is over.
  vi.setSystemTime(Date.now() + 14 * DAY_MS - 60_000)
  expect(await titleOn(ANDROID)).toBe(null)
  vi.setSystemTime(Date.now() + 120_000)
  expect(await titleOn(ANDROID)).toBe(DOWNLOAD)
  expect(await titleOn(IPHONE)).toBe(null)

  // Text that is no number becomes NaN, which is not above zero, so it counts as never dismissed.
  localStorage.setItem('poe.nonios_hint_dismissed_at', 'yesterday')
  expect(await titleOn(ANDROID)).toBe(DOWNLOAD)
})

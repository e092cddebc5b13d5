/*
 * Sets the shared update state by hand and checks what the banner makes of it, with no updater or
 * service involved. The state lives in modules and outlasts each mount, so it is reset before
 * every test. A real router supplies the route, because the banner shows on some pages and not on
 * others.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRouter, createWebHashHistory } from 'vue-router'
import { ota, otaNow } from './otaState'
import UpdateBanner from './UpdateBanner.vue'

const routes = [{ path: '/:path', component: { template: '<div />' } }]
const router = createRouter({ history: createWebHashHistory('/'), routes })

enableAutoUnmount(afterEach)
beforeEach(async () => {
  vi.useFakeTimers()
  await router.push('/home')
  Object.assign(ota, { currentBundle: null, latestKnown: null, lastResult: null })
  ota.isDownloaded = false
  Object.assign(otaNow, { isNative: true, nativeVersion: '1.0.15', isDownloading: false })
})
afterEach(() => vi.useRealTimers())

async function show() {
  const banner = mount(UpdateBanner, { attachTo: document.body, global: { plugins: [router] } })
  // Advancing by zero lets pending promises and renders finish without moving the clock.
  await vi.advanceTimersByTimeAsync(0)
  return banner
}

it('tells how far an update is, on the home page only', async () => {
  const banner = await show()
  expect(banner.text()).toBe('')
  Object.assign(otaNow, { isDownloading: true, downloadPct: 41.6 })
  await vi.advanceTimersByTimeAsync(0)
  expect(banner.get('[role="status"]').text()).toBe('Updating 42%')
  otaNow.downloadPct = 100
  ota.isDownloaded = true
  await vi.advanceTimersByTimeAsync(0)
  expect(banner.text()).toBe('Update ready')

  await router.push('/alerts')
  expect(banner.text()).toBe('')
  await router.push('/home')
  expect(banner.text()).toBe('Update ready')
  const dialog = document.createElement('div')
  dialog.setAttribute('aria-modal', 'true')
  document.body.append(dialog)
  // Nothing announces a dialog added to the page by hand; the banner notices it at its next look,
  // one second later at most.
  await vi.advanceTimersByTimeAsync(1000)
  expect(banner.text()).toBe('')
  dialog.remove()
})

it('leads to the download page when the application itself is too old', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  // Older than 1.0.15 when compared number by number, though it would sort after it as text.
  otaNow.nativeVersion = '1.0.9'
  const banner = await show()
  const pill = banner.get('button')
  expect(pill.text()).toBe('App out of date')

  await pill.trigger('click')
  expect(banner.text()).toContain('Install the latest app from the download page.')
  // Left alone, the opened text folds back into the pill.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(banner.text()).toBe('App out of date')

  await pill.trigger('click')
  await banner.findAll('button')[1]?.trigger('click')
  expect(String(open.mock.lastCall?.[0])).toBe(`${location.origin}/welcome/apps.html`)
  expect(banner.text()).toBe('App out of date')
})

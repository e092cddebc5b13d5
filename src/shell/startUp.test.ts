/*
 * Checks how start-up hooks into a real router that keeps its history in memory. Its three routes
 * include one that rejects like a file that cannot be fetched. App events and `__SYNC_NOW__` are
 * shared by all tests, while the router is made anew for each.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, onTestFinished } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { emitAppEvent } from '@/records/appEvents'
import { onRouterReady, openFirstScreen } from './startUp'

const component = { template: '<div />' }
const routes = [
  { path: '/home', component },
  { path: '/alerts/:id/war-room', component },
  { path: '/unloadable', component: () => Promise.reject(new Error('no network')) },
]

/** It goes nowhere once its test is over, though it still hears the links. */
function makeRouter() {
  const router = createRouter({ history: createMemoryHistory(), routes })
  onTestFinished(() => void router.beforeEach(() => false))
  return router
}

it('asks for sending after each move, and follows links that name a path', async () => {
  const router = makeRouter()
  await router.push('/home')
  onRouterReady(router)
  const reasons: unknown[] = []
  globalThis.__SYNC_NOW__ = reason => reasons.push(reason)

  // Only the first value moves the router; no leading slash, a number and a missing route each
  // leave it where it is.
  for (const route of ['/alerts/7/war-room', 'alerts', 7, undefined]) {
    emitAppEvent('app:deep-link', { route })
    await flushPromises()
    expect(router.currentRoute.value.path).toBe('/alerts/7/war-room')
  }
  await router.push('/alerts/7/war-room') // No move at all.
  // The move to `/home` came before the hook was set, and a repeated address reaches `afterEach`
  // as a failure, so one reason remains.
  expect(reasons).toEqual(['router-after-each'])
})

it('moves on although the sending fails', async () => {
  const router = makeRouter()
  onRouterReady(router)
  globalThis.__SYNC_NOW__ = () => {
    throw new Error('broken')
  }
  await expect(router.push('/home')).resolves.toBeUndefined()
})

it('shows the home page for a first screen that does not load, and tells of a later one', async () => {
  const router = makeRouter()
  // Not awaited, so that `openFirstScreen` meets the failure through `isReady`; the empty catch
  // only keeps the rejection from going unhandled.
  router.push('/unloadable').catch(() => {})
  await openFirstScreen(router)
  expect(router.currentRoute.value.path).toBe('/home')

  // The error handler is attached only here, so the toast below stems from the second failure.
  onRouterReady(router)
  await expect(router.push('/unloadable')).rejects.toThrow('no network')
  await flushPromises()
  const notice = document.querySelector('ion-toast')
  expect(notice?.message).toMatch(/network connection/)
  await notice?.dismiss()
})

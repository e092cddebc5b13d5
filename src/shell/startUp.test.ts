import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { emitAppEvent } from '@/records/appEvents'
import { onRouterReady } from './startUp'

it('asks for sending after each move, and follows links that name a path', async () => {
  const component = { template: '<div />' }
  const routes = ['/home', '/alerts/:id/war-room'].map(path => ({ path, component }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/home')
  onRouterReady(router)
  const reasons: unknown[] = []
  globalThis.__SYNC_NOW__ = reason => reasons.push(reason)

  for (const route of ['/alerts/7/war-room', 'alerts', 7, undefined]) {
    emitAppEvent('app:deep-link', { route })
    await flushPromises()
    expect(router.currentRoute.value.path).toBe('/alerts/7/war-room')
  }
  await router.push('/alerts/7/war-room') // No move at all.
  expect(reasons).toEqual(['router-after-each'])
})

import { beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/records/appEvents'
import { CAPABILITY_KEYS, setEnabled } from '../capabilities'
import { getStatus, lastKnown, type NetworkStatus, start, stop, subscribe } from './network'

const native = vi.hoisted(() => ({
  listeners: new Set<(status: { connected: boolean; connectionType: string }) => void>(),
  getStatus: async () => ({ connected: true, connectionType: 'cellular' }),
}))

vi.mock('@capacitor/network', () => ({
  Network: {
    getStatus: () => native.getStatus(),
    async addListener(_event: string, listener: (status: NetworkStatus) => void) {
      native.listeners.add(listener)
      return { remove: async () => void native.listeners.delete(listener) }
    },
  },
}))

function pluginReports(status: NetworkStatus) {
  for (const tell of native.listeners) tell(status)
}
const wifi = { connected: true, connectionType: 'wifi' }
const offline = { connected: false, connectionType: 'none' }

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  native.getStatus = async () => ({ connected: true, connectionType: 'cellular' })
  return stop
})

test('the plugin drives the monitor until it is stopped', async () => {
  const heard: NetworkStatus[] = []
  const events: unknown[] = []
  const unsubscribe = subscribe(status => heard.push(status))
  const stopEvents = onAppEvent('network-changed', status => events.push(status))
  expect(heard).toEqual([lastKnown()])

  await start()
  await start()
  pluginReports(wifi)
  window.dispatchEvent(new Event('offline'))
  expect(heard.slice(1)).toEqual([{ connected: true, connectionType: 'cellular' }, wifi])
  expect(events).toEqual(heard.slice(1))
  expect(lastKnown()).toEqual(wifi)

  stop()
  expect(native.listeners.size).toBe(0)
  unsubscribe()
  stopEvents()
})

test('without a status from the plugin the browser drives the monitor, and the plugin is let go', async () => {
  native.getStatus = () => Promise.reject(new Error('no status'))
  await start()
  expect(native.listeners.size).toBe(0)
  window.dispatchEvent(new Event('offline'))
  expect(lastKnown()).toEqual(offline)
  expect(await getStatus()).toEqual({ connected: true, connectionType: 'unknown' })

  stop()
  window.dispatchEvent(new Event('online'))
  expect(lastKnown()).toEqual(offline)
})

test('a stop while the monitor starts leaves nothing behind', async () => {
  const starting = start()
  stop()
  await starting
  expect(native.listeners.size).toBe(0)
})

test('with the switch off only the browser is asked', async () => {
  setEnabled(CAPABILITY_KEYS.NETWORK, false)
  await start()
  expect(native.listeners.size).toBe(0)
  expect(await getStatus()).toEqual({ connected: true, connectionType: 'unknown' })
})

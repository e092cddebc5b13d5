/*
 * Plays a phone whose key store answers late, and checks which record wins when the answer comes.
 * The helper sends a first write, lets the patience of five seconds run out and hands back a
 * function that releases the stored record, so each test decides what happens before that release.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getDeviceId } from '../device'

/**
 * Vitest moves vi.mock above the imports, so the object that its factory uses must be created by
 * vi.hoisted.
 */
const keyStore = vi.hoisted(() => ({ getItem: vi.fn(), setItem: vi.fn() }))
vi.mock('@capacitor/core', () => ({ Capacitor: { isNativePlatform: () => true } }))
vi.mock('@aparajita/capacitor-secure-storage', () => ({ SecureStorage: keyStore }))

beforeEach(() => {
  vi.resetModules()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  keyStore.setItem.mockReset()
})
afterEach(() => {
  vi.useRealTimers()
})

/** A phone whose key store has not answered the first read within the time that a write waits. */
async function startWithSlowKeyStore() {
  let answer = (_text: string) => {}
  keyStore.getItem.mockReturnValue(
    new Promise(resolve => {
      answer = resolve
    }),
  )
  const { connectAppServer } = await import('../../../app-server/testing')
  const { readSession } = await import('../access/session')
  const server = connectAppServer()
  const served = vi.spyOn(server, 'fetch')
  async function signatureOfWrite() {
    const response = await fetch(`${globalThis.SERVER_URL}/client-logs`, { method: 'POST' })
    expect(response.status).toBe(200)
    return served.mock.lastCall?.[0].headers.get('X-Device-Signature')
  }
  const first = signatureOfWrite()
  await vi.advanceTimersByTimeAsync(5000)
  expect(await first).toBe(null)

  const user_id = readSession()?.id
  const device = { id: getDeviceId(), secret: 'stored' }
  // The record has no fetched_at, which parseRecord turns into 0: it is not fresh, so a load after
  // this answer does ask the server.
  const answerLate = () => answer(JSON.stringify({ data: { device }, user_id }))
  return { server, user_id, signatureOfWrite, answerLate, ...(await import('./bootstrap')) }
}

test('a slow key store delays one write, and its late answer keeps the device’s secret', async () => {
  const { server, signatureOfWrite, answerLate, loadBootstrap } = await startWithSlowKeyStore()
  server.state.deviceSecrets.set(getDeviceId(), 'stored')
  // Fetches nothing yet: while the read is pending, load returns null and arranges to run again
  // once the record is known.
  await loadBootstrap()
  expect(await signatureOfWrite()).toBe(null)
  expect(keyStore.setItem).not.toHaveBeenCalled()

  answerLate()
  await vi.waitFor(() => expect(keyStore.setItem).toHaveBeenCalled())
  expect(JSON.parse(keyStore.setItem.mock.lastCall?.[1]).data).toMatchObject({
    device: { secret: 'stored' },
    channels: {},
  })
  expect(await signatureOfWrite()).toMatch(/^t=/)
})

test('a late answer does not undo a sign-in that came before it', async () => {
  const { user_id, answerLate, adoptDevice, getBootstrap } = await startWithSlowKeyStore()
  await adoptDevice({ id: getDeviceId(), secret: 'new' }, user_id)
  // The cache already holds the record of the sign-in, and readStoredRecord fills it only while it
  // is null.
  answerLate()
  await vi.advanceTimersByTimeAsync(100)
  expect(getBootstrap()).toMatchObject({ device: { secret: 'new' } })
})

/*
 * Tests the document that the app loads from `/bootstrap` against an in-process server: when it is
 * fetched again, which answers may replace it, and how the device's secret is kept or dropped. The
 * module under test holds its document across tests, so the set-up adopts this device for a new
 * user before each one. Counting the requests to the path tells a reused document from a fetched
 * one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppServer } from '../../../app-server/appServer'
import { connectAppServer } from '../../../app-server/testing'
import { onAppEvent } from '../appEvents'
import { getDeviceId } from '../device'
import {
  adoptDevice,
  channelConfigured,
  enumValues,
  getBootstrap,
  loadBootstrap,
} from './bootstrap'

let server: AppServer
/**
 * Raised for each test: adoption under another user leaves a document with nothing but the device,
 * so nothing loaded earlier carries over.
 */
let user = 100

beforeEach(async () => {
  // Only `Date` is faked; timers stay real, so requests can finish while the tests move the clock.
  vi.useFakeTimers({ toFake: ['Date'] })
  server = connectAppServer()
  user += 1
  await adoptDevice({ id: getDeviceId(), secret: 'secret' }, user)
  return () => vi.useRealTimers()
})

const bootstrapRequests = () => server.requests.filter(({ path }) => path.startsWith('/bootstrap'))

test('the first load after a sign-in fetches the document and keeps the device’s secret', async () => {
  const announced: unknown[] = []
  const stop = onAppEvent('bootstrap-changed', document => announced.push(document))
  // The second load joins the one under way even though it is forced: one request, one shared
  // object, one announcement.
  const [first, second] = await Promise.all([
    loadBootstrap({ userId: user }),
    loadBootstrap({ force: true, userId: user }),
  ])
  stop()
  expect(bootstrapRequests()).toHaveLength(1)
  expect(first).toMatchObject({ device: { id: getDeviceId(), secret: 'secret' } })
  expect(second).toBe(first)
  expect(announced).toEqual([first])
  expect(enumValues('alerts', 'routed_to_level')).toContain('PHEOC')
  expect(enumValues('alerts', 'no_such_field')).toBe(null)
})

test('a document is good for an hour, and a confirmed one for another', async () => {
  const document = await loadBootstrap({ userId: user })
  const after = async (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    expect(await loadBootstrap({ userId: user })).toEqual(document)
    return bootstrapRequests().length
  }
  // The calls run from left to right. At 59 minutes the document is still good, at 60 it is asked
  // for again, and at 119 that answer is only 59 minutes old, so the count stays at 2.
  expect([await after(59), await after(1), await after(59)]).toEqual([1, 2, 2])
  await loadBootstrap({ force: true, userId: user })
  expect(bootstrapRequests()).toHaveLength(3)
})

// The last two faults arrive with status 200, so the body has to be judged as well.
test.each([
  ['a refusal', { status: 403 }],
  ['a failing server', { status: 503 }],
  ['no connection', { drop: true }],
  ['a denial', { status: 200, body: { success: false, data: { errors: [] } } }],
  ['an answer without a document', { status: 200, body: { success: true, data: null } }],
])('%s leaves the known document', async (_name, fault) => {
  const known = await loadBootstrap({ userId: user })
  server.fail('/bootstrap', fault)
  expect(await loadBootstrap({ force: true, userId: user })).toEqual(known)
  // Makes sure that a loaded document was kept, since a merely adopted one has no `channels`.
  expect(known).toHaveProperty('channels')
})

test('a document for another device drops the secret', async () => {
  const data = { device: { id: 'HALVERN-OTHER' } }
  server.fail('/bootstrap', { status: 200, body: { success: true, data } })
  // The whole document equals the answer, so no secret was carried over to the other device.
  expect(await loadBootstrap({ userId: user })).toEqual(data)
})

test('only this device’s identity with a secret is adopted', async () => {
  const id = getDeviceId()
  const before = getBootstrap()
  for (const device of [null, { id }, { id, secret: '' }, { id: 'HALVERN-OTHER', secret: 'x' }]) {
    expect(await adoptDevice(device, user)).toBe(false)
  }
  expect(await adoptDevice({ id, secret: 'x' }, 0)).toBe(false)
  // The very same object: a refused adoption does not even rebuild the document.
  expect(getBootstrap()).toBe(before)

  await loadBootstrap({ userId: user })
  expect(await adoptDevice({ id, secret: 'new' }, user)).toBe(true)
  // For the same user only the secret changes and the loaded parts stay; for another user, below,
  // everything but the device goes.
  expect(getBootstrap()).toMatchObject({ device: { secret: 'new' }, channels: {} })
  expect(await adoptDevice({ id, secret: 'theirs' }, user + 1000)).toBe(true)
  expect(getBootstrap()).toEqual({ device: { id, secret: 'theirs' } })
})

test('a channel counts as configured until the server says otherwise', async () => {
  expect(channelConfigured('sms')).toBe(true)
  // The text `'true'` does not count as configured, only the boolean does. Names match in either
  // case, and once channels are known, an unlisted one such as `PUSH` is off; `constructor` must
  // not be found through the object's prototype.
  const channels = { SMS: { configured: 'true' }, EMAIL: { configured: true } }
  server.fail('/bootstrap', { status: 200, body: { data: { channels } } })
  await loadBootstrap({ userId: user })
  expect(['email', 'SMS', 'PUSH', 'constructor'].map(channelConfigured)).toEqual([
    true,
    false,
    false,
    false,
  ])
})

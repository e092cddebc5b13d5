/*
 * Checks which requests deviceFetch marks with a device id and signs, how it counts them and how
 * it takes over the global fetch. Tests start from emptied local storage and reset modules, so the
 * code under test is imported inside them and shares its state only until the next reset. The
 * fetch put in place beforehand notes the headers of a request and passes it on, so a test can
 * compare what left with what the server took.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppServer } from '../../../app-server/appServer'
import { connectAppServer } from '../../../app-server/testing'
import { getDeviceId } from '../device'

const SECRET = 'a-secret-of-this-device'
let server: AppServer
let sent: Headers[]

beforeEach(() => {
  localStorage.clear()
  vi.resetModules()
  server = connectAppServer()
  // The flag lives on globalThis, which vi.resetModules does not touch; left true, it would make
  // installDeviceFetch return without installing anything.
  globalThis.__poeFetchIntercepted = undefined
  server.state.deviceSecrets.set(getDeviceId(), SECRET)
  sent = []
  const { fetch } = globalThis
  globalThis.fetch = (input, options) => {
    // Building a Request from another one uses up its body, so the headers are read from a clone
    // and the original can still be sent.
    const copy = input instanceof Request ? input.clone() : input
    sent.push(new Request(copy, options).headers)
    return fetch(input, options)
  }
})

/** The request layer of a phone that has just started, with the secret of an earlier sign-in. */
async function startWithSecret() {
  const { adoptDevice } = await import('./bootstrap')
  expect(await adoptDevice({ id: getDeviceId(), secret: SECRET }, 1)).toBe(true)
  return import('./deviceFetch')
}

const lastSignature = () => sent.at(-1)?.get('X-Device-Signature') ?? null

test('the server accepts the signature of a write, with and without a body', async () => {
  const { deviceFetch } = await startWithSecret()
  for (const body of ['{"records":["é"]}', undefined]) {
    const response = await deviceFetch(`${globalThis.SERVER_URL}/client-logs`, {
      method: 'POST',
      body,
    })
    expect(response.status).toBe(200)
    expect(lastSignature()).toMatch(/^t=\d{10},v1=[0-9a-f]{64}$/)
  }
})

// The path is appended to SERVER_URL as it stands: 'x/y' gives an address that begins with the
// same characters yet lies outside the server, which a bare prefix comparison would miss. The
// lower-case methods rely on deviceFetch turning them into capitals.
test.each([
  ['a read', '', {}, ['device', 'unsigned']],
  ['a read with null for options', '', null, ['device', 'unsigned']],
  ['a read of headers', '/x', { method: 'head' }, ['device', 'unsigned']],
  ['a write', '/x', { method: 'post' }, ['device', 'signed']],
  ['a write of form data', '/x', { method: 'POST', body: new FormData() }, ['device', 'unsigned']],
  ['a preflight', '/x', { method: 'OPTIONS' }, ['no device', 'unsigned']],
  ['a write to a neighbour', 'x/y', { method: 'POST' }, ['no device', 'unsigned']],
])('%s', async (_name, path, options, [device, signature]) => {
  const { deviceFetch } = await startWithSecret()
  await deviceFetch(globalThis.SERVER_URL + path, options)
  expect(sent[0]?.get('X-Device-Id')).toBe(device === 'device' ? getDeviceId() : null)
  expect(sent[0]?.get('X-POE-Env') !== null).toBe(device === 'device')
  expect(lastSignature() !== null).toBe(signature === 'signed')
})

test('a request object keeps its method and headers, and goes out unsigned', async () => {
  const { deviceFetch } = await startWithSecret()
  const headers = { Accept: 'application/json' }
  const request = new Request(`${globalThis.SERVER_URL}/client-logs`, {
    method: 'POST',
    headers,
    body: '{}',
  })
  await deviceFetch(request)
  expect(server.requests.at(-1)).toMatchObject({ method: 'POST', body: {} })
  expect(sent[0]?.get('Accept')).toBe('application/json')
  expect(sent[0]?.get('X-Device-Id')).toBe(getDeviceId())
  expect(lastSignature()).toBe(null)
})

test('the first write of a run is signed with a secret that an old installation left open', async () => {
  const record = {
    etag: null,
    data: { device: { id: getDeviceId(), secret: SECRET }, channels: {} },
    fetched_at: 5,
    user_id: 1,
  }
  localStorage.setItem('poe.bootstrap.v1', JSON.stringify(record))
  const { deviceFetch } = await import('./deviceFetch')
  await deviceFetch(`${globalThis.SERVER_URL}/client-logs`, { method: 'POST', body: '{}' })
  expect(lastSignature()).not.toBe(null)

  const { getBootstrap } = await import('./bootstrap')
  expect(getBootstrap()).toEqual(record.data)
  expect(localStorage.getItem('poe.bootstrap.v1')).toBe(null)
})

test('a browser still signs after a reload, until another user’s document comes', async () => {
  await startWithSecret()
  // The test before may store its own key as late as now.
  await vi.waitFor(() => expect(localStorage.getItem('poe.signingKey.v1')).toContain(getDeviceId()))
  expect(JSON.stringify(localStorage)).not.toContain(SECRET)

  // Stands for a reload: the cached record, the in-memory store and ownKeyId are gone, while the
  // note in localStorage and the key in IndexedDB remain.
  vi.resetModules()
  const { deviceFetch } = await import('./deviceFetch')
  const { loadBootstrap } = await import('./bootstrap')
  const write = () =>
    deviceFetch(`${globalThis.SERVER_URL}/client-logs`, { method: 'POST', body: '{}' })
  await loadBootstrap({ userId: 1 })
  expect((await write()).status).toBe(200)
  expect(lastSignature()).not.toBe(null)

  // Forced, because the document fetched just before is under an hour old. The note names user 1,
  // so dropSigningKeyUnless removes it and the next write finds no key.
  await loadBootstrap({ userId: 2, force: true })
  await write()
  expect(lastSignature()).toBe(null)
})

test('only requests that somebody waits for are counted, and only while they run', async () => {
  const { deviceFetch, inFlightRequests } = await startWithSecret()
  server.fail('/users', { drop: true })
  const users = deviceFetch(`${globalThis.SERVER_URL}/users`)
  const pushes = deviceFetch(`${globalThis.SERVER_URL}/primary-screenings`)
  // Nothing is awaited before this: for a read, deviceFetch raises the count before it first gives
  // up control. The screenings address is background traffic, which leaves 1.
  expect(inFlightRequests.value).toBe(1)
  await expect(users).rejects.toThrow('Failed to fetch')
  await pushes
  expect(inFlightRequests.value).toBe(0)
})

test('the installed layer replaces the platform’s fetch once and learns the server’s clock', async () => {
  const platformFetch = globalThis.fetch
  const { deviceFetch, installDeviceFetch } = await startWithSecret()
  globalThis.fetch = async (input, options) => {
    await platformFetch(input, options)
    return new Response(null, {
      status: 500,
      headers: { Date: new Date(Date.now() + 3_600_000).toUTCString() },
    })
  }
  installDeviceFetch()
  // The second call must do nothing: it would otherwise take deviceFetch for the platform's fetch,
  // and a request would call itself without end.
  installDeviceFetch()
  expect(globalThis.fetch).toBe(deviceFetch)
  await fetch(`${globalThis.SERVER_URL}/users`)
  const { getServerSkewMs } = await import('../time/clock')
  // toUTCString drops the milliseconds, so up to 999 ms of the added hour are lost; the bound
  // leaves ten seconds for this and the trip.
  expect(getServerSkewMs()).toBeGreaterThan(3_590_000)
})

/*
 * Checks how requestJson builds an address and a body, when it counts an answer as accepted, and
 * how it reports one that never arrives whole. Answers come from the connected server or from a
 * fetch that a test puts in its place.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AppServer } from '../../../app-server/appServer'
import { connectAppServer } from '../../../app-server/testing'
import { readSession } from '../access/session'
import { adminApi } from './adminApi'
import { requestJson } from './requestJson'

let server: AppServer

beforeEach(() => {
  server = connectAppServer()
})
afterEach(() => {
  vi.useRealTimers()
})

test('a request carries its query without the empty values, and its body as JSON', async () => {
  // Only null, undefined and the empty string are left out, so page 0 stays.
  const query = { search: 'a&b c', page: 0, risk: '', to: null }
  await adminApi('/users?all=1', { query, body: { name: 'é' } })
  expect(server.requests.at(-1)).toEqual({
    method: 'POST',
    path: `/users?all=1&user_id=${readSession()?.id}&search=a%26b%20c&page=0`,
    body: { name: 'é' },
  })
})

// A blank answer is accepted only with status 204 or for DELETE; otherwise the status must be 2xx
// and the body must say success true.
test.each([
  ['GET', 200, '{"success":true,"data":[]}', true],
  ['GET', 200, '{"success":false,"data":[]}', false],
  ['GET', 200, '{"data":[]}', false],
  ['GET', 500, '{"success":true}', false],
  ['POST', 200, '<html>Sign in to this network</html>', false],
  ['POST', 200, '', false],
  ['PATCH', 204, null, true],
  ['DELETE', 200, '', true],
  ['DELETE', 200, '<html>Sign in to this network</html>', false],
  ['DELETE', 404, '', false],
] as const)('%s answered with %i %s is accepted: %s', async (method, status, text, accepted) => {
  globalThis.fetch = async () => new Response(text, { status })
  const answer = await requestJson('/x', { method })
  expect(answer).toMatchObject({ accepted, status, failure: null })
  if (!accepted) expect(answer.data).toBeUndefined()
})

test('a missing answer tells why', async () => {
  vi.useFakeTimers()
  server.fail('/slow', { delayMs: 60_000 }, 2)
  const caller = new AbortController()
  const answers = [requestJson('/slow'), requestJson('/slow', { signal: caller.signal })]
  // Both requests are under way by now, so this abort ends in the catch block, where the caller's
  // signal is checked before the time limit.
  caller.abort()
  await vi.advanceTimersByTimeAsync(8000)

  const broken = new ReadableStream({ pull: stream => stream.error(new Error('Aborted by peer')) })
  // The response arrives but its body breaks, yet the status becomes 0: the text is awaited inside
  // the same try block as the fetch.
  globalThis.fetch = async () => new Response(broken)
  expect(await Promise.all([...answers, requestJson('/cut')])).toMatchObject([
    { status: 0, failure: 'timeout' },
    { status: 0, failure: 'aborted' },
    { status: 0, failure: 'network', failureText: 'Aborted by peer' },
  ])
})

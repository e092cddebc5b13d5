// @vitest-environment node
import { expect, test } from 'vitest'
import {
  classifyFetchError,
  classifyServerResult,
  describeTaxonomyCode,
  TAXONOMY_CODES,
} from './diagnosticCodes'

// The `toString` row guards the lookup: a code that happens to be the name of an inherited object
// member must not find that member. `DEVICE_RATE_LIMITED` is a known code without a sentence, so
// its own words are shown.
test.each([
  [TAXONOMY_CODES.SYNC_NETWORK, 'No connection to the server. Retrying when online.'],
  [TAXONOMY_CODES.DEVICE_RATE_LIMITED, 'device rate limited'],
  ['toString', 'tostring'],
  [null, ''],
])('%s reads "%s"', (code, text) => {
  expect(describeTaxonomyCode(code)).toBe(text)
})

const wrongServer = { code: 'ENV_MISMATCH' }
const notFound = { message: 'Primary screening NOT FOUND' }

// Most rows hold two hints that disagree, so they pin the order of the tests in
// `classifyServerResult`: a 503 outranks the wrong-server code, a 429 outranks `retryable: false`,
// and "not found" helps a 401 but not a 403. The text 'false' is no boolean and leaves a 404 to be
// retried.
test.each([
  [503, wrongServer, 'SYNC_SERVER_5XX', 'retry'],
  [400, wrongServer, 'ENV_MISMATCH', 'park'],
  [409, { error: wrongServer }, 'ENV_MISMATCH', 'park'],
  [409, { retryable: true }, 'SYNC_CONFLICT_409', 'neither'],
  [429, { retryable: false }, 'SYNC_REJECTED_4XX', 'retry'],
  [422, { error: { retryable: true }, retryable: false }, 'SYNC_REJECTED_4XX', 'retry'],
  [404, { retryable: false }, 'SYNC_REJECTED_TERMINAL', 'park'],
  [404, { retryable: 'false' }, 'SYNC_REJECTED_4XX', 'retry'],
  [422, notFound, 'SYNC_REJECTED_4XX', 'retry'],
  [422, { error: { message: 'Unknown notification' } }, 'SYNC_REJECTED_4XX', 'retry'],
  [422, { message: 'Sex is required' }, 'SYNC_REJECTED_TERMINAL', 'park'],
  [401, notFound, 'SYNC_REJECTED_4XX', 'retry'],
  [401, null, 'ROUTE_REFUSED_SCOPE', 'park'],
  [403, notFound, 'ROUTE_REFUSED_SCOPE', 'park'],
  [410, null, 'SYNC_REJECTED_4XX', 'retry'],
  [302, null, null, 'neither'],
])('an answer %i with %j means %s: %s', (status, body, code, then) => {
  // 'neither' matches no comparison, so both flags are expected to be false.
  const expected = { code, terminal: then === 'park', retryable: then === 'retry' }
  expect(classifyServerResult(status, body)).toEqual(expected)
})

test('without an answer the record is tried again', () => {
  const retry = { terminal: false, retryable: true }
  expect(classifyServerResult(0, null, 'timeout')).toEqual({ code: 'SYNC_TIMEOUT', ...retry })
  expect(classifyServerResult(null, null, 'refused')).toEqual({ code: 'SYNC_NETWORK', ...retry })
})

// The last two rows pass the same programming error: only the `online` argument turns it into a
// network failure.
test.each([
  [new DOMException('late', 'TimeoutError'), true, 'aborted'],
  [new Error('The user aborted a request.'), undefined, 'aborted'],
  [new TypeError('Failed to fetch'), undefined, 'unreachable'],
  ['The network connection was lost.', true, 'unreachable'],
  [new Error('x is not a function'), false, 'offline'],
  [new Error('x is not a function'), true, undefined],
])('%s, online %s: %s', (failure, online, kind) => {
  // The optional chaining turns a null result into undefined, which is what the last row expects.
  expect(classifyFetchError(failure, online)?.kind).toBe(kind)
})

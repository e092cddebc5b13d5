/*
 * Drives the logger against a simulated server and checks the queue in localStorage and the
 * requests that arrived. The logger and its helpers keep state in their modules, such as the
 * breadcrumbs and the pause after a failed upload, so each test imports them afresh. The clock is
 * faked, which lets windows and pauses pass without waiting.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppServer } from '../../../app-server/appServer'
import { connectAppServer } from '../../../app-server/testing'
import { readLogQueue } from './logQueue'

let server: AppServer
let logger: typeof import('./logger').logger

beforeEach(async () => {
  localStorage.clear()
  // Has to come before the import, which would otherwise return the module of the previous test
  // with its state.
  vi.resetModules()
  logger = (await import('./logger')).logger
  // Only these are faked. Promises still settle by themselves, so a flush can be awaited without
  // moving the clock.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  server = connectAppServer('screener')
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => vi.useRealTimers()
})

function uploads() {
  return server.requests.filter(({ path }) => path === '/client-logs')
}

function lastEntry() {
  const entry = readLogQueue().at(-1)
  if (!entry) throw new Error('Nothing was logged')
  // Parsed so that tests can compare extra as an object. It throws if extra was cut and is no
  // longer JSON.
  return { ...entry, extra: JSON.parse(entry.extra ?? 'null') }
}

// Each pair is a message and the text expected in the queue. Near misses are included: a document
// number with a small letter stays, escaped quotes do not end a name early, and the page parameter
// survives beside the redacted ones.
test.each([
  ['passport A1234567', 'passport [DOC]'],
  ['passport a1234567', 'passport a1234567'],
  ['call +260971234567 now', 'call [PHONE] now'],
  ['from jane.doe@health.example', 'from [EMAIL]'],
  ['sent bearer abc.DEF-1', 'sent Bearer [REDACTED]'],
  ['{"traveler_full_name": "Jane \\"J\\" Doe"}', '{"traveler_full_name": "[REDACTED]"}'],
  ['pass QVABCDEFGHJKMN.0123456789abcdef', 'pass QVABCDEFGHJKMN.[REDACTED]'],
  [
    '/registers?page=1&search=jane%20doe&q=doe#x',
    '/registers?page=1&search=[REDACTED]&q=[REDACTED]#x',
  ],
  ['/verify/q-1_.0123456789ABCDEF01', '/verify/q-1_.[REDACTED]'],
])('the message %j is kept as %j', (message, kept) => {
  logger.info(message)
  expect(lastEntry().message).toBe(kept)
})

test('a long message is cut', () => {
  logger.info('x'.repeat(9000))
  expect(lastEntry().message).toBe('x'.repeat(8000) + '…[truncated]')
})

test('an entry tells who was signed in, what led to it and what went wrong', () => {
  // JSON.stringify alone would throw on the BigInt. The object is passed twice, and its second
  // appearance is written as circular although it does not contain itself.
  const shared = { at: 1n }
  logger.breadcrumb('scan', 'document A1234567', { tries: 2 })
  logger.report('SCAN_FAILED', 'no reading', { first: shared, again: shared }, 'WARN')
  expect(lastEntry()).toMatchObject({
    taxonomy: 'SCAN_FAILED',
    source: 'report:SCAN_FAILED',
    level: 'WARN',
    role_key: 'SCREENER',
    device_id: null,
    platform: 'WEB',
    breadcrumbs: [{ category: 'scan', message: 'document [DOC]', data: '{"tries":2}' }],
    extra: { first: { at: '1n' }, again: '[Circular]' },
  })
})

test('repeats within a window are counted on its first entry, later ones on the next', async () => {
  const fail = () => logger.reportWindowed('SYNC_TIMEOUT', 'late', { a: 1 }, 'WARN', 60_000)
  fail()
  fail()
  fail()
  expect(logger.pendingCount()).toBe(1)
  // Three calls make one entry and two repeats; the window of 60,000 ms is given in seconds.
  expect(lastEntry().extra).toEqual({ a: 1, window_s: 60, repeats: 2 })

  await logger.flush()
  // The window is still open but its entry has been uploaded, so this repeat has nowhere to be
  // counted and is carried over.
  fail()
  expect(logger.pendingCount()).toBe(0)
  // Exactly the window's length later the window is over, as the age must be less than 60,000 ms
  // to count as a repeat.
  vi.setSystemTime(Date.now() + 60_000)
  fail()
  expect(lastEntry().extra).toEqual({ a: 1, window_s: 60, repeats_previous_window: 1 })

  // A clock set back puts now before the window's start, which opens a new window instead of
  // folding for up to an hour.
  vi.setSystemTime(Date.now() - 3_600_000)
  fail()
  expect(logger.pendingCount()).toBe(2)
})

test('the queue keeps the newest 1000 entries, and 500 when the storage is full', () => {
  // A client_uuid is all that the queue asks of a stored entry, so these short ones count.
  const old = Array(1000).fill({ client_uuid: 'old' })
  localStorage.setItem('qu_poe_client_log_queue', JSON.stringify(old))
  logger.info('newest')
  expect(logger.pendingCount()).toBe(1000)
  expect(lastEntry().message).toBe('newest')

  const { setItem } = Storage.prototype
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    // An old entry takes about 22 characters with its comma: 1000 of them exceed the limit, while
    // 500 come to about 11,000 and leave room for the new ones.
    if (value.length > 20_000) throw new Error('full')
    setItem.call(this, key, value)
  })
  logger.info('after all')
  expect(logger.pendingCount()).toBe(500)
  expect(lastEntry().message).toBe('after all')
})

test('uploads go oldest first in batches of 25, and what comes meanwhile waits its turn', async () => {
  for (let n = 1; n <= 30; n++) logger.info(`entry ${n}`)
  const uploading = logger.flush()
  logger.info('meanwhile')
  await uploading
  // Of 30 entries 25 have gone; the 5 left and the one logged during the upload make 6. The upload
  // must not write back the queue as it was at its start.
  expect(logger.pendingCount()).toBe(6)
  await logger.flush()
  expect(logger.pendingCount()).toBe(0)
  expect(uploads().map(({ body }) => body)).toMatchObject([
    { records: Array.from({ length: 25 }, (_, n) => ({ message: `entry ${n + 1}` })) },
    { records: { length: 6, 5: { message: 'meanwhile' } } },
  ])
})

test('a batch too large to outlive the page is sent as an ordinary request', async () => {
  globalThis.fetch = async (_input, options) => {
    // Browsers limit the body of a keepalive request to about 64 KB. This batch has over 200,000
    // characters, so it gets through only without that flag.
    if (options?.keepalive && String(options.body).length > 65_000) {
      throw new TypeError('Failed to fetch')
    }
    return new Response(null, { status: 204 })
  }
  for (let n = 0; n < 25; n++) logger.info('x'.repeat(8000))
  await logger.flush()
  expect(logger.pendingCount()).toBe(0)
})

test('nothing is lost while the server cannot take entries, and it is left alone for a while', async () => {
  // The first reading goes into the entry being built, and the second tells the flush that the
  // phone is offline.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(true).mockReturnValueOnce(false)
  logger.info('kept')
  await logger.flush()
  expect(uploads()).toHaveLength(0)

  for (const [fault, pauseMs] of [
    [{ status: 500 }, 60_000],
    [{ status: 200, body: '<html>Sign in to this network</html>' }, 60_000],
    [{ status: 404 }, 5 * 60_000],
  ] as const) {
    // Emptied each round, so that the count below covers this fault alone.
    server.requests.length = 0
    server.fail('/client-logs', fault)
    await logger.flush()
    vi.advanceTimersByTime(pauseMs - 1)
    // One millisecond before the pause ends, this flush must send nothing, which leaves the single
    // failed upload.
    await logger.flush()
    expect(uploads()).toHaveLength(1)
    expect(logger.pendingCount()).toBe(1)
    // Completes the pause, so the next round, or the flush after the loop, may send again.
    vi.advanceTimersByTime(1)
  }
  await logger.flush()
  expect(logger.pendingCount()).toBe(0)
})

/*
 * Checks how probe results become suite results and a report, with Capacitor made to name Android
 * and the notifications plugin replaced by a stub. The stub answers from `phone` and notes there
 * what it was asked to do, so a test can set the permission first and read the calls afterwards.
 */
import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { enrollPin, verifyPin } from '@/shell/plugins/biometric'
import type { ProbeStatus } from './probe'
import { reportText, runAllDiagnostics, runProbeSuite, suiteOverall } from './runDiagnostics'
import { probeNotifications } from './suites/notifications'
import { wrapperSuite } from './suites/wrapperSuite'

// jsdom's files cannot be read this way.
Blob.prototype.arrayBuffer ??= async () => new ArrayBuffer(3)

/**
 * `vi.mock` is moved above the imports, so its factory can use only what `vi.hoisted` has made
 * before it.
 */
const phone = vi.hoisted(() => ({ display: 'granted', calls: [] as string[] }))

vi.mock('@capacitor/local-notifications', () => ({
  LocalNotifications: {
    checkPermissions: async () => ({ display: phone.display }),
    getPending: async () => ({ notifications: [] }),
    createChannel: async () => {},
    requestPermissions: async () => phone.calls.push('ask'),
    schedule: async () => phone.calls.push('schedule'),
    cancel: async () => phone.calls.push('cancel'),
  },
}))

beforeEach(() => {
  phone.calls = []
  phone.display = 'granted'
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  // Vitest runs the returned function after each test, so faked timers do not reach the next one.
  return () => vi.useRealTimers()
})

test.each<[ProbeStatus[], string]>([
  [[], 'skip'],
  [['skip'], 'skip'],
  [['pass', 'skip'], 'pass'],
  [['fail', 'skip'], 'fail'],
  [['fail', 'pass'], 'partial'],
  [['fail', 'warn'], 'partial'],
  [['warn', 'pass'], 'partial'],
])('a suite of %j is "%s"', (statuses, overall) => {
  expect(suiteOverall(statuses.map(status => ({ status })))).toBe(overall)
})

test('on a phone nothing fails, and the lock’s keys are neither written nor removed', async () => {
  // Enrolled before the spies are set, or its own writes would be counted as the run's.
  await enrollPin('402913')
  const writes = [vi.spyOn(Storage.prototype, 'setItem'), vi.spyOn(Storage.prototype, 'removeItem')]
  // A listener that throws must not end the run.
  const run = await runAllDiagnostics(() => {
    throw new Error('of no concern to the run')
  })
  const keys = writes.flatMap(({ mock }) => mock.calls.map(([key]) => key))
  expect(keys.filter(key => key.startsWith('app.lock.'))).toEqual([])
  expect(await verifyPin('402913')).toBe(true)

  const report = JSON.parse(reportText(run))
  expect(Object.keys(report).join()).toBe('generatedAt,durationMs,env,counts,suites')
  expect(report.counts).toEqual({ pass: 38, warn: 2, fail: 0, skip: 0 })
  // The barcode suite is the tenth in the list, so a new suite before it moves this index. Its
  // third probe is chosen because it has a hint: that key is left out where there is none.
  const scanner = report.suites[9]
  expect(scanner.summary).toBe('2/3 probes passed; see details.')
  expect(Object.keys(scanner.tests[2]).join()).toBe('id,name,status,detail,hint,error,durationMs')
})

test.each([
  ['granted', 'pass', ['schedule', 'cancel']],
  ['prompt', 'skip', []],
])('with the permission "%s" the notice’s probe is a %s', async (display, status, calls) => {
  phone.display = display
  expect((await probeNotifications()).at(-1)).toMatchObject({ id: 'refuses-past', status })
  // Without the permission the probe must neither ask for it nor schedule anything.
  await vi.waitFor(() => expect(phone.calls).toEqual(calls))
})

test('a wrapper that never loads and a suite that breaks down are one failed probe each', async () => {
  vi.useFakeTimers()
  // Never settles, so only the import limit of 6000 ms can end it.
  const load = () => new Promise<object>(() => {})
  const stuck = runProbeSuite(
    'a',
    'A',
    wrapperSuite({ load, needs: [], found: '' }, () => []),
  )
  await vi.advanceTimersByTimeAsync(6000)
  expect(await stuck).toMatchObject({
    summary: 'Plugin is not functional in this environment.',
    tests: [{ detail: 'Could not import.', error: { message: 'import timed out after 6000ms' } }],
  })
  // A rejection with plain text has neither name nor stack: the name falls back to "Error", the
  // text becomes the message and the stack is null.
  expect(await runProbeSuite('b', 'B', () => Promise.reject('no error object'))).toMatchObject({
    overall: 'fail',
    tests: [
      { id: 'suite-init', error: { name: 'Error', message: 'no error object', stack: null } },
    ],
  })
})

/*
 * Opens the settings screen on a simulated phone and checks the update card and the test panel by
 * what they show. The updater, share and filesystem plugins are mocked, while requests to the
 * update service go to an instance of the app server's own service inside the test. That service
 * and the stored state are set up anew before each test, which then changes only what it needs
 * before it opens the screen.
 */
import { Capacitor } from '@capacitor/core'
import type { LatestVersion } from '@capgo/capacitor-updater'
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { buildSettings } from '@/buildSettings'
import { startPhone } from '@/records/sync/testing'
import {
  appears,
  find,
  goTo,
  holdClock,
  openScreen,
  press,
  shown,
  textOf,
  told,
} from '@/shell/testing'
import { otaNow, remember } from '@/shell/updates/otaState'
import { createUpdateService } from '../../../app-server/updateService'
import { formatLastCheck } from './updateFacts'

const SERVICE = 'https://updates.test/ota'
const HEALTH = '/api/v1/healthz'

/**
 * Mock factories are hoisted above the imports, so what they use must come from vi.hoisted; an
 * ordinary const would not be initialised yet.
 */
const phone = vi.hoisted(() => ({
  latest: async (): Promise<Partial<LatestVersion>> => ({}),
  files: new Map<string, string>(),
}))

vi.mock('@capgo/capacitor-updater', () => ({
  CapacitorUpdater: {
    // Looked up at each call, so a test can replace phone.latest after the mock is made.
    getLatest: () => phone.latest(),
    list: async () => ({ bundles: [] }),
    // Never settles, so a download that is started neither ends nor fails during a test.
    download: () => new Promise(() => {}),
  },
}))
vi.mock('@capacitor/share', () => ({ Share: { share: async () => {} } }))
vi.mock('@capacitor/filesystem', () => ({
  Directory: { Data: 'DATA', Cache: 'CACHE', Documents: 'DOCUMENTS' },
  Encoding: { UTF8: 'utf8' },
  Filesystem: {
    // Gives the audit three cases: versions is a directory, any other named path is missing, and
    // the empty path of the Documents root is refused with a text that does not match the audit's
    // pattern for not found.
    async stat({ path }: { path: string }) {
      if (path === 'versions') return { type: 'directory' }
      throw new Error(path ? 'File does not exist' : 'Denied')
    },
    // Two more than the ten entries that the audit lists, each of 1536 / 1024 = 1.5 KB.
    readdir: async () => ({
      files: Array.from({ length: 12 }, (_, n) => ({ name: `bundle-${n}`, size: 1536 })),
    }),
    // Kept in memory so that the export test can read the file back.
    writeFile: async ({ path, data }: { path: string; data: string }) =>
      phone.files.set(path, data),
    getUri: async () => ({ uri: 'file:///diagnostics' }),
  },
}))

let service: ReturnType<typeof createUpdateService>

beforeEach(() => {
  startPhone()
  service = createUpdateService('/ota')
  // Taken after startPhone, so that requests to other addresses go on to the fetch in place by
  // then.
  const askAppServer = globalThis.fetch
  globalThis.fetch = (input, init) =>
    String(input).startsWith(SERVICE)
      ? service.fetch(new Request(input, init))
      : askAppServer(input, init)
  Object.assign(buildSettings, { updateServer: SERVICE })
  phone.latest = async () => ({ kind: 'up_to_date' })
  remember({
    currentBundle: { version: '1.0.36', status: 'success', downloaded: null },
    latestKnown: null,
    lastCheckAt: null,
    lastResult: null,
    lastError: null,
    isDownloaded: false,
  })
})

async function openSettings({ native }: { native: boolean }) {
  // The audit asks the updater's state and the permission probe asks Capacitor, so both must give
  // the same answer.
  Object.assign(otaNow, { isNative: native, pluginReady: native })
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(native)
  await import('./panel/OtaDevPanel.vue')
  await openScreen('/settings', 'national')
  await appears('OTA DevPanel mounted')
}

async function runSuite() {
  await press('Run full test suite')
  await appears('Suite complete')
  // One word for each test in the order of the rows, read from the labels of their marks.
  return [...document.querySelectorAll('.test [role=img]')]
    .map(mark => mark.getAttribute('aria-label'))
    .join(' ')
}

const logged = () => shown('.entry').join('\n')

describe('the card of software updates', () => {
  test.each([
    [{ kind: 'up_to_date' }, 'You are on the latest version', 'Up to date'],
    [
      { version: '1.0.41', url: 'x', sessionKey: 'k' },
      'New version available — downloading in background',
      'New version available',
    ],
    [{ error: 'x', message: 'No such channel' }, 'No such channel', 'Last attempt failed'],
  ] as const)('with 1.0.40 known, tells of the answer %o', async (answer, message, status) => {
    remember({ latestKnown: { version: '1.0.40' } })
    phone.latest = async () => answer
    await openSettings({ native: true })
    await press(/^Check for updates now Polls updates\.test /)
    await told(message)
    await appears(`Last check Just now Status ${status}`)
  })

  test('says so when the downloaded bundle is gone', async () => {
    // The state claims a downloaded bundle while the mocked list is empty, so applying has to fail
    // and the button has to go.
    remember({ isDownloaded: true })
    await openSettings({ native: true })
    await press(/^Apply downloaded update/)
    await told('Apply failed')
    expect(find(/^Apply downloaded update/)).toBeUndefined()
  })

  // The first four lie on the limits, 59, 60, 3600 and 86400 seconds before the given now. The
  // last two are a text that is no time and no check at all.
  test.each([
    ['2026-03-11T09:59:01', 'Just now'],
    ['2026-03-11T09:59:00', '1 min ago'],
    ['2026-03-11T09:00:00', '1 h ago'],
    ['2026-03-10T10:00:00', '10 Mar 2026 10:00'],
    ['lately', 'lately'],
    [null, 'Never'],
  ])('writes a last check at %s', (at, text) => {
    expect(formatLastCheck(at, Date.parse('2026-03-11T10:00:00'))).toBe(text)
  })
})

describe('the test panel', () => {
  test('on a phone all tests pass but the one that is skipped, and everything is exported', async () => {
    await openSettings({ native: true })
    expect(await runSuite()).toBe('pass pass pass pass pass pass pass skip pass pass')
    await appears('9/10 passed all pass')
    expect(logged()).toContain('composable lastResult: null → no_new')

    await press('File-system audit', 'File System Audit')
    await appears('Data/versions ✓ exists (directory) Documents root (read test) error: Denied')
    await appears(
      /bundle-9 \(1\.5 KB\) …and 2 more localStorage qw_poe_ota_v1 ✓ \d+ chars — currentBundle=1\.0\.36/,
    )

    await press('Export diagnostics')
    await appears(/Diagnostics shared: ota-diagnostics-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d\.json/)
    const exported = JSON.parse([...phone.files.values()].join())
    expect(exported).toMatchObject({
      updateServer: SERVICE,
      ota: { lastResult: 'no_new', currentBundle: { version: '1.0.36' } },
      circuit: { failures: 0, open: false, openedAt: null },
      serverProbe: null,
      localStorage: { lastResult: 'no_new' },
    })
    // The 17 audit rows are 4 for the places, 12 for the listing (the count, ten entries and the
    // line for 2 more) and 1 for the stored state.
    expect([
      exported.permMatrix.length,
      exported.testSuite.length,
      exported.fsAudit.length,
    ]).toEqual([9, 10, 17])

    await press('Reset OTA state')
    // The reset removes the stored copy, while the state in memory still shows its last result.
    expect(localStorage.getItem('qw_poe_ota_v1')).toBeNull()
    expect(textOf()).toContain('Last result no_new')
  })

  test('without an update service nothing is asked, and no test of it passes', async () => {
    Object.assign(buildSettings, { updateServer: '' })
    await openSettings({ native: false })
    // Spied on only once the screen is open, so requests made while opening it do not count.
    const asked = vi.spyOn(globalThis, 'fetch')
    await press('Server health probe')
    await appears('Server probe latency Not configured')
    expect(await runSuite()).toBe('fail fail fail fail pass fail pass pass fail pass')
    expect(shown('.test').filter(row => row.includes('Not configured'))).toHaveLength(4)
    // Other requests may pass through fetch, hence the filter. None goes to the service, because
    // requireUpdateService throws before fetch is called.
    expect(asked.mock.calls.filter(([url]) => String(url).includes('/api/v1'))).toEqual([])
  })

  // An HTTP error, a dropped connection and a readable answer without a bundles count. The last
  // one has status ok, yet the sixth test must fail for it as well.
  test.each([
    [{ status: 503 }, 'healthz returned HTTP 503'],
    [{ drop: true }, 'ms: Failed to fetch'],
    [
      { status: 200, body: { status: 'ok', checks: { db: { ok: true } } } },
      'missing fields: bundles, disk',
    ],
  ])(
    'a probe that met %o fails the test of the bundle, which asks no more',
    async (fault, line) => {
      service.fail(HEALTH, fault)
      await openSettings({ native: true })
      await press('Server health probe')
      await appears(line)
      expect(await runSuite()).toBe('pass pass pass pass pass fail pass skip pass pass')
      expect(textOf()).toContain('bundles.active=null')
      // The number matters as much as the order: probe and suite together make four requests, so
      // an extra one from the failing test would show here.
      expect(service.requests.map(({ method }) => method)).toEqual(['GET', 'HEAD', 'GET', 'GET'])
    },
  )

  test('four failed polls open the breaker for a minute; a new visit begins anew', async () => {
    holdClock(Date.now())
    // checkNow hands this rejection back as a result with ok false, not as a throw, so nothing is
    // retried and each press adds one failure.
    phone.latest = () => Promise.reject(new Error('No route to host'))
    await openSettings({ native: true })
    const pollFourTimes = () => press(...Array.from({ length: 4 }, () => 'Force poll now'))
    await pollFourTimes()
    await appears('OPEN — 4 failures (resets in 60s)')
    expect(find('Circuit open (60s)')).toHaveProperty('disabled', true)
    expect(logged()).toContain('Poll failed. reason=transport error=No route to host')

    // 59 of the 60 seconds leave 1 on the button; the last second closes the breaker and clears
    // its failures.
    vi.advanceTimersByTime(59_000)
    await flushPromises()
    expect(find('Circuit open (1s)')).toBeDefined()
    vi.advanceTimersByTime(1000)
    await appears('Closed — 0 failure(s)')
    expect(find('Reset circuit breaker')).toBeUndefined()

    await pollFourTimes()
    await appears('OPEN — 4 failures')
    await goTo('/home')
    await goTo('/settings')
    // The breaker's failures and the log belong to one visit, so both start afresh here.
    await appears('Closed — 0 failure(s)')
    await appears('Live Event Log (1)')
  })
})

/*
 * Runs the updater's modules against a pretend phone: three Capacitor plugins are mocked, and
 * `phone` holds the bundles, the service's answer, the listeners and a log of calls. A test
 * prepares the phone, calls `start` to load the modules afresh with given stored state, then
 * pushes reports in with `tell` or moves the fake clock. It reads the outcome from the updater's
 * refs, from local storage or from `phone.calls`, where `next` followed by `reload` means a switch
 * of bundles.
 */
import { Capacitor } from '@capacitor/core'
import type { BundleInfo, DownloadOptions, LatestVersion } from '@capgo/capacitor-updater'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { OtaState } from './otaState'

type Bundle = Pick<BundleInfo, 'id' | 'version' | 'status'>
type Report = (report: object) => void

/** The phone's side: its bundles, what its update service answers, and what it was asked to do. */
const phone = vi.hoisted(() => ({
  running: 'builtin',
  bundles: [] as Bundle[],
  latest: async (): Promise<Partial<LatestVersion>> => ({ kind: 'up_to_date' }),
  download: async (_offer: DownloadOptions): Promise<object> => ({}),
  reports: new Map<string, Report>(),
  calls: [] as string[],
}))

// Vitest lifts these mocks above the imports, which is why `phone` has to come from `vi.hoisted`.
// The functions look up `phone.latest` and `phone.download` only when called, so a test may swap
// them after `start`.
vi.mock('@capgo/capacitor-updater', () => ({
  CapacitorUpdater: {
    current: async () => ({ bundle: { id: 'x', version: phone.running, status: 'success' } }),
    list: async () => ({ bundles: phone.bundles }),
    getDeviceId: async () => ({ deviceId: 'device-1' }),
    getPluginVersion: async () => ({ version: '7.51.21' }),
    // The channel is refused here, so one that was stored earlier has to survive.
    getChannel: async () => Promise.reject(new Error('offline')),
    getLatest: () => phone.latest(),
    download: (offer: DownloadOptions) => phone.download(offer),
    // Deletions stay out of `phone.calls`; they show only in `phone.bundles`.
    delete: async ({ id }: { id: string }) => {
      phone.bundles = phone.bundles.filter(kept => kept.id !== id)
    },
    // One listener is kept for each name, so after a second `start` a report reaches the newly
    // loaded modules.
    addListener: async (name: string, report: Report) => phone.reports.set(name, report),
    next: async ({ id }: { id: string }) => phone.calls.push(`next ${id}`),
    reload: async () => phone.calls.push('reload'),
  },
}))
vi.mock('@capacitor/app', () => ({
  App: {
    // One step below the 1.0.15 that `nativeTooOld` compares with, so the application counts as
    // too old.
    getInfo: async () => ({ version: '1.0.14' }),
    addListener: async (name: string, report: Report) => phone.reports.set(name, report),
  },
}))
vi.mock('@capacitor/network', () => ({
  Network: {
    addListener: async (name: string, report: Report) => phone.reports.set(name, report),
  },
}))

/**
 * The id is made from the version, so a switch to 1.0.40 is logged as `next id-1.0.40`.
 */
const bundle = (version: string, status: Bundle['status'] = 'success') => ({
  id: `id-${version}`,
  version,
  status,
})
const tell = (name: string, report: object = {}) => phone.reports.get(name)?.(report)

const OFFER = {
  url: 'https://updates.example/a.zip',
  version: '1.0.41',
  sessionKey: 'iv:key',
  checksum: 'signed',
}

/** Fetches a bundle as the updater does: only what it returns is signed. */
async function download(offer: DownloadOptions, isSigned = true) {
  // The values are logged in the order url, version, session key, checksum. An extra field that
  // was passed on, such as a manifest, would show up here.
  phone.calls.push(`download ${Object.values(offer).join(' ')}`)
  tell('download', { percent: 5 })
  // The call has just been logged, so the first download gets `id-1` and a repeat of the same
  // version gets another id. The status stays `pending`, which is what `deleteRefused` looks for.
  const fetched = { id: `id-${phone.calls.length}`, version: offer.version, status: 'pending' }
  // A second of fake time, so a test can look at the state halfway through.
  await new Promise(resolve => setTimeout(resolve, 1_000))
  // The bundle is on the phone before the verdict on its signature, and `downloadComplete` is told
  // for a refused one too. The updater's code must therefore correct `isDownloaded` after the
  // failure.
  phone.bundles.push(fetched as Bundle)
  tell('download', { percent: 100 })
  tell('downloadComplete', { bundle: fetched })
  if (isSigned) {
    tell('updateAvailable', { bundle: fetched })
    return fetched
  }
  tell('downloadFailed', { version: offer.version })
  throw new Error('Failed to download')
}

/**
 * Starts the application as if anew. Storage is written before the import because `otaState` reads
 * it while it loads, and the module reset clears what lives in module variables, such as the
 * `started` promise and the last interaction.
 */
async function start(stored: Partial<OtaState> = {}) {
  localStorage.setItem('qw_poe_ota_v1', JSON.stringify(stored))
  vi.resetModules()
  const { startUpdater, useOtaUpdater } = await import('./otaUpdater')
  const updater = useOtaUpdater()
  startUpdater()
  // Joins the run that `startUpdater` began, as `init` hands out one shared promise.
  await updater.init()
  // Lets the work that `init` does not wait for go on: the identity and the attempt to switch at
  // launch.
  await vi.advanceTimersByTimeAsync(0)
  return updater
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubEnv('VITE_UPDATE_SERVER', 'https://updates.example')
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  localStorage.clear()
  sessionStorage.clear()
  // A route that an update may interrupt, so only what a test adds can hold the switch back.
  location.hash = '#/home'
  Object.assign(phone, { running: 'builtin', bundles: [], calls: [] })
  phone.latest = async () => ({ kind: 'up_to_date' })
  phone.download = download
})
// Going back to real timers drops the idle rounds that are still pending. The page is emptied
// because a sheet or dialog left on it would block the switch in the next test.
afterEach(() => {
  vi.useRealTimers()
  document.body.innerHTML = ''
})

describe('what is known of updates', () => {
  it('is kept from one start to the next', async () => {
    phone.running = '1.0.40'
    // The last run ended with a download, nothing waits now and 1.0.40 is running, so `downloaded`
    // turns into `applied`.
    const updater = await start({ lastResult: 'downloaded', channel: 'live' })
    expect(updater.lastResult.value).toBe('applied')
    expect(updater.nativeTooOld.value).toBe(true)
    tell('updateAvailable', { bundle: { version: '1.0.41', checksum: 'c' } })
    expect(updater.updateAvailable.value).toBe(true)

    // The channel is still the stored one because the phone refused to tell it. The offer came
    // without a url, and JSON leaves undefined fields out.
    expect(JSON.parse(localStorage.getItem('qw_poe_ota_v1') ?? '')).toEqual({
      currentBundle: { version: '1.0.40', status: 'success', downloaded: null },
      latestKnown: { version: '1.0.41', checksum: 'c' },
      lastCheckAt: null,
      lastResult: 'available',
      lastError: null,
      pluginVersion: '7.51.21',
      channel: 'live',
      deviceId: 'device-1',
      isDownloaded: false,
      handedOverId: null,
    })
  })

  // Each row holds the answer, the expected result, the expected error and whether the check
  // counts as answered. A blocked or unsigned offer is still an answer; only the timeout is not. A
  // thrown error that says there is no new version counts as a normal answer too.
  it.each<[Partial<LatestVersion> | Error, string, string | null, boolean]>([
    [{ kind: 'up_to_date' }, 'no_new', null, true],
    [{ error: 'no_new_version_available', message: 'None' }, 'no_new', null, true],
    [{ kind: 'blocked' }, 'blocked', 'Update blocked by server', true],
    [{ kind: 'blocked', error: 'paused', message: 'Later' }, 'blocked', 'paused', true],
    [OFFER, 'available', null, true],
    [{ ...OFFER, sessionKey: undefined }, 'failed', 'v1.0.41 is not signed', true],
    [{ error: 'broken', message: 'No such channel' }, 'failed', 'No such channel', true],
    [new Error('No new version available'), 'no_new', null, true],
    [new Error('timeout'), 'failed', 'timeout', false],
  ])('follows the answer %o', async (answer, result, error, isAnswered) => {
    const updater = await start()
    phone.latest = async () => {
      if (answer instanceof Error) throw answer
      return answer
    }
    // Two calls at once share one check, so both get the very same outcome object.
    const [first, second] = await Promise.all([updater.checkNow(), updater.checkNow()])
    expect(second).toBe(first)
    expect(first.ok).toBe(isAnswered)
    expect([updater.lastResult.value, updater.lastError.value]).toEqual([result, error])
    expect(updater.isChecking.value).toBe(false)
    // The fake clock has not moved since the check, so the times match exactly. For the same
    // reason an offer is still `available`: its download would need a second.
    expect(updater.lastCheckAt.value).toBe(new Date().toISOString())
  })

  it('follows a download to its end', async () => {
    phone.running = '1.0.40'
    const updater = await start()
    // A percentage out of range is cut to 100.
    tell('download', { percent: 142 })
    expect([updater.isDownloading.value, updater.downloadPct.value]).toEqual([true, 100])
    // A failure for the version that runs already ends the progress but is not kept as an error.
    tell('downloadFailed', { version: '1.0.40' })
    expect([updater.isDownloading.value, updater.lastError.value]).toEqual([false, null])
    tell('downloadFailed', { version: '1.0.41' })
    expect(updater.lastError.value).toBe('Download failed for v1.0.41')

    tell('downloadComplete', { bundle: { version: '1.0.41' } })
    expect([updater.downloaded.value, updater.lastResult.value]).toEqual([true, 'downloaded'])
    tell('updateFailed', { bundle: { version: '1.0.41' } })
    expect([updater.downloaded.value, updater.lastError.value]).toEqual([
      false,
      'Apply failed for v1.0.41',
    ])
    // Another version than the known one reports ready, so it becomes the running bundle.
    tell('appReady', { bundle: { version: '1.0.42' } })
    expect(updater.currentBundle.value?.version).toBe('1.0.42')
    tell('breakingAvailable', { version: '2.0.0' })
    expect(updater.latestKnown.value).toEqual({ version: '2.0.0', breaking: true })
  })

  it('stays told when the updater ends its check', async () => {
    phone.running = '1.0.40'
    const updater = await start()
    // The reports in the order in which the updater ends its own check: perhaps a failure, then
    // `noNeedUpdate`, then `appReady` for the running version.
    const endCheck = (failed?: string) => {
      if (failed) tell('downloadFailed', { version: failed })
      tell('noNeedUpdate', { bundle: { version: phone.running } })
      tell('appReady', { bundle: { version: phone.running } })
    }
    const told = () => [updater.downloaded.value, updater.lastResult.value, updater.lastError.value]
    // Neither of the two closing reports may wipe out the failure.
    endCheck('1.0.41')
    expect(told()).toEqual([false, 'failed', 'Download failed for v1.0.41'])
    tell('downloadComplete', { bundle: { version: '1.0.41' } })
    tell('updateAvailable', { bundle: { version: '1.0.41' } })
    // The running version reports ready while 1.0.41 waits, which must not clear `downloaded`.
    tell('appReady', { bundle: { version: phone.running } })
    expect(told()).toEqual([true, 'available', null])
    // This time no failure came before, so `no_new` is recorded, and the waiting bundle stays
    // known.
    endCheck()
    expect(told()).toEqual([true, 'no_new', null])
  })

  it('is never asked for in a build without an update service', async () => {
    vi.stubEnv('VITE_UPDATE_SERVER', '')
    const asked = vi.fn(phone.latest)
    phone.latest = asked
    const updater = await start()
    // Well past the five seconds after which the first check would run.
    await vi.advanceTimersByTimeAsync(60_000)
    tell('resume')
    const refusal = { ok: false, reason: 'unsupported', error: 'Not configured' }
    expect(await updater.checkNow()).toEqual(refusal)
    expect(asked).not.toHaveBeenCalled()
  })

  it('is asked for after the start, on return and when the network is back', async () => {
    const asked = vi.fn(phone.latest)
    phone.latest = asked
    await start()
    await vi.advanceTimersByTimeAsync(5_000)
    expect(asked).toHaveBeenCalledTimes(1)
    // The return asks at once, while the lost connection asks for nothing, so two more seconds
    // bring the count to 2 and not 3.
    tell('resume')
    tell('networkStatusChange', { connected: false })
    await vi.advanceTimersByTimeAsync(2_000)
    expect(asked).toHaveBeenCalledTimes(2)
    tell('networkStatusChange', { connected: true })
    await vi.advanceTimersByTimeAsync(2_000)
    expect(asked).toHaveBeenCalledTimes(3)
  })

  it('is nothing in a browser', async () => {
    vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('web')
    // The stored flag claims a waiting bundle, yet applying is refused because this is no phone.
    const updater = await start({ isDownloaded: true })
    expect(await updater.checkNow()).toMatchObject({ ok: false, reason: 'unsupported' })
    expect(await updater.applyDownloadedNow()).toEqual({ ok: false, reason: 'not_native' })
  })
})

describe('an offered bundle', () => {
  it('is fetched once, and started when the application starts again', async () => {
    phone.latest = async () => ({ ...OFFER, manifest: [] })
    const updater = await start()
    await Promise.all([updater.checkNow(), updater.checkNow()])
    // Half of the one second that the download takes.
    await vi.advanceTimersByTimeAsync(500)
    expect([updater.isDownloading.value, updater.downloaded.value]).toEqual([true, false])
    await updater.checkNow()
    // Passes the end of the download and also the scheduled check at five seconds, which finds the
    // same version waiting and must not fetch it again. That check is why the result reads
    // `available`.
    await vi.advanceTimersByTimeAsync(6_000)
    expect([updater.downloaded.value, updater.lastResult.value]).toEqual([true, 'available'])
    expect(phone.calls).toEqual([`download ${Object.values(OFFER).join(' ')}`])

    // The second start gets the stored state back, including the id that was handed over, and
    // switches at launch.
    await start(JSON.parse(localStorage.getItem('qw_poe_ota_v1') ?? ''))
    expect(phone.calls.slice(1)).toEqual(['next id-1', 'reload'])
  })

  it.each([
    ['lacks a session key', { ...OFFER, sessionKey: undefined }],
    ['runs already', { ...OFFER, version: '1.0.40' }],
  ])('is not fetched when it %s', async (_reason, offer) => {
    phone.running = '1.0.40'
    phone.latest = async () => offer
    await start()
    // Long enough for the first check at five seconds and for a download to follow it.
    await vi.advanceTimersByTimeAsync(10_000)
    expect(phone.calls).toEqual([])
  })

  it('never runs when its signature is wrong, though an iPhone keeps it', async () => {
    phone.latest = async () => OFFER
    phone.download = offer => download(offer, false)
    const updater = await start()
    // The second try deletes the refused copy of the first before it downloads, so one bundle is
    // left and not two.
    for (const _try of [1, 2]) {
      await updater.checkNow()
      await vi.advanceTimersByTimeAsync(1_000)
      expect([updater.downloaded.value, updater.lastResult.value]).toEqual([false, 'failed'])
      expect(phone.bundles).toHaveLength(1)
    }
    expect(await updater.applyDownloadedNow()).toEqual({ ok: false, reason: 'nothing_to_apply' })
    // Even a stored flag that says a bundle waits must not bring the refused one to life.
    await start({ isDownloaded: true })
    expect(phone.calls.filter(call => !call.startsWith('download'))).toEqual([])
  })
})

describe('the bundle to switch to', () => {
  // Each row holds the versions on the phone, the offered one and the expected choice, while
  // 1.0.41 runs. With 1.0.42 offered, the newer 1.0.43 is passed over; with 1.0.41 offered, the
  // newest one above it wins.
  it.each([
    ['is a newer one', ['1.0.40', '1.0.42', '1.0.43'], '1.0.41', '1.0.43'],
    ['is the one that the service offers', ['1.0.42', '1.0.43'], '1.0.42', '1.0.42'],
    ['is an earlier one only when it is offered again', ['1.0.40'], '1.0.40', '1.0.40'],
    ['is never just what ran before', ['1.0.40', '1.0.41', 'builtin'], '1.0.41', null],
  ])('%s', async (_rule, versions, offered, expected) => {
    phone.running = '1.0.41'
    const updater = await start({ latestKnown: { version: offered } })
    // Set after the start, so the attempt at launch finds nothing. The 1.0.50 has the highest
    // version but the status `error`, and must not be chosen in any row.
    phone.bundles = [...versions.map(version => bundle(version)), bundle('1.0.50', 'error')]
    const outcome = await updater.applyDownloadedNow()
    expect(outcome.ok).toBe(expected !== null)
    expect(phone.calls).toEqual(expected ? [`next id-${expected}`, 'reload'] : [])
  })
})

describe('a downloaded bundle is taken over by itself', () => {
  const SWITCHED = ['next id-1.0.40', 'reload']

  /** The bundle arrives while somebody works, who then puts the phone down. */
  async function receiveAtWork() {
    const updater = await start()
    // Put on the phone after the start, or the attempt at launch would take it at once.
    phone.bundles = [bundle('1.0.40')]
    tell('downloadComplete', { bundle: { version: '1.0.40' } })
    window.dispatchEvent(new Event('pointerdown'))
    return updater
  }

  it('at the start, but not twice within the hour', async () => {
    // The number is the total of logged calls, two for each switch. The repeated 1.0.40 adds none,
    // while another version may switch within the hour.
    for (const [version, calls] of [
      ['1.0.40', 2],
      ['1.0.40', 2],
      ['1.0.41', 4],
    ] as const) {
      phone.bundles = [bundle(version)]
      await start({ latestKnown: { version } })
      expect(phone.calls).toHaveLength(calls)
    }
    // Moves the clock without running timers, so the new start makes the switch and not an idle
    // round.
    vi.setSystemTime(Date.now() + 3_600_000)
    await start({ latestKnown: { version: '1.0.41' } })
    expect(phone.calls).toHaveLength(6)
  })

  it('two minutes after the last touch', async () => {
    await receiveAtWork()
    // Rounds come every 15 seconds. The one at 105 is too early, and the one at 120 meets the two
    // minutes exactly.
    await vi.advanceTimersByTimeAsync(119_000)
    expect(phone.calls).toEqual([])
    await vi.advanceTimersByTimeAsync(15_000)
    expect(phone.calls).toEqual(SWITCHED)
  })

  it('after the records that are on their way', async () => {
    await receiveAtWork()
    // Imported after the start, since the module reset would otherwise leave the test with another
    // instance than the updater's.
    const { engineState } = await import('@/records/sync/engineState')
    engineState.flushing = true
    await vi.advanceTimersByTimeAsync(300_000)
    expect(phone.calls).toEqual([])
    engineState.flushing = false
    await vi.advanceTimersByTimeAsync(15_000)
    expect(phone.calls).toEqual(SWITCHED)
  })

  // Returns a function, so the markup appears only when the test calls it.
  const show = (html: string) => () => {
    document.body.innerHTML = html
  }
  it.each<[string, () => void]>([
    ['a traveller is on the form', () => sessionStorage.setItem('ps.draft.v1', '{}')],
    ['a case is open', () => sessionStorage.setItem('ss_draft_full_7', '{}')],
    ['another screen is open', () => location.assign('#/alerts?open=1')],
    ['a sheet is open', show('<ion-action-sheet></ion-action-sheet>')],
    ['a dialog is open', show('<div aria-modal="true"></div>')],
    ['the menu is open', show('<ion-menu class="show-menu"></ion-menu>')],
    ['a screen asks for it', show('<div data-ota-hold></div>')],
    ['a page is printed', () => window.dispatchEvent(new Event('beforeprint'))],
    ['the camera runs', showCamera],
  ])('not while %s', async (_reason, occupy) => {
    await receiveAtWork()
    occupy()
    // The rounds from 120 to 300 seconds would all be late enough, so only the obstacle holds the
    // switch back.
    await vi.advanceTimersByTimeAsync(300_000)
    expect(phone.calls).toEqual([])
  })

  it('whatever lies hidden on the page', async () => {
    await receiveAtWork()
    // Each element resembles a blocker but does not count: a closed overlay, a hidden parent, a
    // parent without display, a video without a stream.
    show(`
      <ion-modal class="overlay-hidden"></ion-modal><div hidden><p aria-modal="true"></p></div>
      <div style="display: none"><p data-ota-hold></p></div><video></video>`)()
    await vi.advanceTimersByTimeAsync(150_000)
    expect(phone.calls).toEqual(SWITCHED)
  })
})

function showCamera() {
  const video = document.createElement('video')
  // A plain object will do, as `showsCamera` reads only the tracks and their `readyState`.
  const srcObject = { getVideoTracks: () => [{ readyState: 'live' }] }
  document.body.append(Object.assign(video, { srcObject }))
}

/*
 * Tests the manager together with its gates, attempts and stored states; only the installer and
 * the toasts are replaced. An install call stays open until a test ends it through `end`, and fake
 * timers let hours of retry delays pass at once. Each test begins with empty storage, Wi-Fi and
 * freshly loaded modules, and reads results through `listModels`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { InstallResult } from '@/capture/accelerators/moduleInstaller'
import { emitAppEvent, onAppEvent } from '@/records/appEvents'
import { CAPABILITY_KEYS, setEnabled } from '@/shell/capabilities'

/**
 * Can be started by `ensureModel`, and never asks about cellular data, being marked safe with a
 * size of 0.
 */
const ID = 'doc-scanner'
/**
 * Its 7 MB exceed the limit of 5 for cellular. It is not bundled, so tests start it with
 * `resumeDownload`, which does not check that.
 */
const LARGE = 'mrz-latin'
const MINUTE_MS = 60_000

/** The install calls so far, each by the function that ends it. */
const calls = vi.hoisted((): ((result: InstallResult) => void)[] => [])
/**
 * Made by `vi.hoisted` because `vi.mock` is moved above the imports, where an ordinary constant
 * would not exist yet.
 */
const toasts = vi.hoisted((): string[] => [])
vi.mock('@/capture/accelerators/moduleInstaller', () => ({
  installModule: () => new Promise(resolve => calls.push(resolve)),
}))
vi.mock('@/shell/widgets/toasts', () => ({ castrelInfo: (text: string) => toasts.push(text) }))

let manager: typeof import('./modelManager')
let questions: unknown[]

/**
 * Drops what the modules hold in memory but leaves `localStorage` alone, as a new start of the
 * application does.
 */
async function restart() {
  vi.resetModules()
  manager = await import('./modelManager')
}

const setConnection = (value: object) =>
  Object.defineProperty(navigator, 'connection', { value, configurable: true })

beforeEach(async () => {
  localStorage.clear()
  calls.length = toasts.length = 0
  questions = []
  setConnection({ type: 'wifi', effectiveType: '4g' })
  await restart()
  vi.useFakeTimers()
  const stop = onAppEvent('castrel-model-confirm-needed', detail => questions.push(detail))
  // Vitest runs the returned function after each test. `disposeAll` must come before the real
  // timers return, since pending retries belong to the fake clock.
  return () => {
    stop()
    manager.disposeAll()
    vi.useRealTimers()
  }
})

const model = (id = ID) => manager.listModels().find(entry => entry.id === id)
const state = (id = ID) => [model(id)?.status, model(id)?.lastError]
/**
 * Even with 0 ms this lets settled promises run their continuations, which `end` relies on.
 */
const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const answer = (detail: unknown) => emitAppEvent('castrel-model-confirm-response', detail)

async function end(result: InstallResult, call = calls.at(-1)) {
  call?.(result)
  await wait()
}

test('a ready model survives a restart; a download and a damaged entry do not', async () => {
  manager.ensureModel(ID)
  await end({ ok: true })
  manager.ensureModel('smart-reply')
  expect(manager.ensureModel('smart-reply')).toMatchObject({ reason: 'downloading' })
  await restart()
  expect([manager.ensureModel(ID), state('smart-reply')]).toEqual([{ ok: true }, ['missing', null]])

  localStorage.setItem('castrel.modelState.v1', `{"${ID}":{"status":"odd","retryCount":"x"}}`)
  await restart()
  expect(model()).toMatchObject({ status: 'missing', retryCount: 0 })
})

test('switches, the catalogue and the network keep a download from starting', async () => {
  expect(manager.ensureModel('nothing')).toMatchObject({ reason: 'unknown-model' })
  expect(manager.ensureModel(LARGE)).toMatchObject({ reason: 'module-not-bundled' })
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false)
  manager.ensureModel(ID)
  expect(state()).toEqual(['queued', 'offline'])
  setEnabled(CAPABILITY_KEYS.CASTREL_FROZEN, true)
  // `resumeDownload` reaches `runDownload`, which records the closed gate in the state;
  // `ensureModel` only returns the reason.
  await manager.resumeDownload(ID)
  expect(state()).toEqual(['missing', 'downloads-frozen'])
  setEnabled(CAPABILITY_KEYS.CASTREL_MASTER, false)
  expect(manager.ensureModel(ID)).toMatchObject({ reason: 'castrel-master-off' })
  expect(calls).toHaveLength(0)
})

test('six attempts are made, ever further apart; Retry begins a new run', async () => {
  const failure = { ok: false, reason: 'install-failed' } as const
  manager.ensureModel(ID)
  // Failure n is followed by delay n. The sixth failure raises the count to 6, the maximum, so no
  // further wait follows.
  for (const minutes of [0.5, 2, 10, 30, 120]) {
    await end(failure)
    await wait(minutes * MINUTE_MS - 1)
    expect(state()).toEqual(['error', 'install-failed'])
    await wait(1)
    expect(state()).toEqual(['downloading', null])
  }
  await end(failure)
  // This attempt does not reset the count: its failure makes 7, which gives up again without a
  // retry. Hence 7 calls in all.
  manager.ensureModel(ID)
  await end(failure)
  await wait(600 * MINUTE_MS)
  expect([state(), calls.length]).toEqual([['error', 'max-retries'], 7])
  void manager.retryModel(ID)
  await end(failure)
  expect(model()?.retryCount).toBe(1)
})

test('no retry follows a failure that cannot heal, or a success reached in another way', async () => {
  manager.ensureModel('smart-reply')
  await end({ ok: false, reason: 'unknown-downloader:x' })
  manager.ensureModel(ID)
  await end({ ok: false, reason: '' })
  expect(state()).toEqual(['error', 'unknown-error'])
  // Starting by hand clears the retry planned for half a minute after the last failure. Otherwise
  // a fourth call would follow.
  manager.ensureModel(ID)
  await end({ ok: true })
  await wait(600 * MINUTE_MS)
  expect([state(), calls.length]).toEqual([['ready', null], 3])
})

test.each([
  [['pauseDownload'], ['queued', 'paused']],
  [
    ['pauseDownload', 'resumeDownload'],
    ['ready', null],
  ],
  [
    ['pauseDownload', 'cancelDownload', 'resumeDownload'],
    ['missing', 'cancelled'],
  ],
  [['cancelDownload'], ['missing', 'cancelled']],
  [['disposeAll'], ['missing', 'cancelled']],
] as const)('after %s a successful install call ends in %s', async (actions, outcome) => {
  manager.ensureModel(ID)
  // The actions all run while the one install call is still open. `disposeAll` takes no argument
  // and ignores the id.
  for (const action of actions) void manager[action](ID)
  await end({ ok: true })
  expect([state(), calls.length]).toEqual([outcome, 1])
})

test('a forgotten attempt that ends late leaves the newer one alone', async () => {
  manager.ensureModel(ID)
  manager.disposeAll()
  void manager.retryModel(ID)
  await end({ ok: true })
  // The first call returns last. Its attempt is no longer the one on record, so its result is
  // dropped.
  await end({ ok: true }, calls[0])
  expect(state()).toEqual(['ready', null])
})

test('on cellular a large model asks once, and goes by its own answer only', async () => {
  setConnection({ effectiveType: '3g' })
  // The first model, at 4 MB, starts unasked. The third call finds the question for the same model
  // open and returns.
  for (const id of ['face-detection', LARGE, LARGE]) void manager.resumeDownload(id)
  answer({ id: 'another', response: 'cellular-ok' })
  answer({ id: LARGE, response: 'maybe' })
  await wait(30_000)
  expect(questions).toEqual([{ id: LARGE, sizeMb: 7 }])
  expect(state(LARGE)).toEqual(['queued', 'waiting-for-wifi'])
  expect(toasts).toEqual(['Passport MRZ (Latin script) queued — waiting for Wi-Fi'])

  void manager.resumeDownload(LARGE)
  answer('cellular-ok')
  await wait()
  expect([state(LARGE), calls.length]).toEqual([['downloading', null], 2])
})

test.each(['cancelDownload', 'deleteModel', 'disposeAll'] as const)(
  'consent that comes with or after %s starts nothing',
  async action => {
    setConnection({ type: 'cellular' })
    void manager.resumeDownload(LARGE)
    answer('cellular-ok')
    // Runs before the code awaiting the answer can continue, so the question is already aborted
    // when consent is looked at.
    manager[action](LARGE)
    await wait(30_000)
    expect([calls, toasts]).toEqual([[], []])
  },
)

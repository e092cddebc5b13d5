/*
 * Runs the pass camera against a stubbed browser camera and fake timers, so that minutes of
 * scanning pass at once. The shared scene stands for what is before the lens: its grey level, the
 * text in it and whether the lock is up. Tests change the scene, let time pass, and then look at
 * the scan state, the live tracks and the passes handed over for verification. The ladder is the
 * real one but for its decoding, so the advice and the torch follow its own thresholds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { passIsDone } from '../../heldPass'
import { ScanLadder } from '../../ladder/scanLadder'
import { referenceOf } from '../../passText'
import { newScanState } from '../scanState'
import { usePassCamera } from './usePassCamera'

/**
 * The mock factories below are moved above the imports, so what they read has to be hoisted as
 * well.
 */
const scene = vi.hoisted(() => ({ grey: 120, text: '', isLocked: false }))

vi.mock('./surface', () => ({
  createSurface: () => ({
    // A single pixel with all its channels at the scene's grey is enough for the brightness to be
    // worked out.
    pixelsOf: () => ({ data: new Uint8ClampedArray(4).fill(scene.grey), width: 1, height: 1 }),
  }),
}))
vi.mock('@/shell/lock/appLock', () => ({
  lockScreen: {
    // A getter, so that the loop sees a change of the scene at its next frame.
    get open() {
      return scene.isLocked
    },
  },
}))

const TOKEN = 'QVA.0123456789abcdef'
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const refusal = (name: string) => Promise.reject(Object.assign(new Error(name), { name }))

/** A phone that lists its front camera first. */
function setUp() {
  const tracks: { deviceId: string; readyState: string }[] = []
  const getUserMedia = vi.fn(async ({ video }: { video: { deviceId?: { exact: string } } }) => {
    // A request that names no device gets the rear camera, although it is second in the list.
    const deviceId = video.deviceId?.exact ?? 'rear'
    const track = {
      deviceId,
      readyState: 'live',
      // The camera counts as live by this state, so stopping has to change it here as in a
      // browser.
      stop: () => (track.readyState = 'ended'),
      getSettings: () => ({ deviceId }),
      getCapabilities: () => ({ torch: true }),
      applyConstraints: async () => {},
    }
    tracks.push(track)
    return { getTracks: () => [track], getVideoTracks: () => [track] }
  })
  const devices = ['front', 'rear'].map(deviceId => ({ deviceId, kind: 'videoinput' }))
  const mediaDevices = { getUserMedia, enumerateDevices: async () => devices }
  vi.stubGlobal('navigator', { mediaDevices, userAgent: '' })

  // Own properties hide the element's read-only ones. A ready state of 4 and a width above 0 let
  // frames through the loop's check.
  const video = Object.defineProperties(document.createElement('video'), {
    readyState: { value: 4 },
    videoWidth: { value: 1 },
    play: { value: async () => {} },
  })
  const decode = async () => (scene.text ? { text: scene.text, method: 'qr:raw' } : null)
  const loadLadder = vi.fn().mockResolvedValue({ ...ScanLadder.create(), decode })
  const state = newScanState()
  const verified: string[] = []
  const camera = usePassCamera(state, {
    video: shallowRef(video),
    ladder: { loadLadder, hasCode: () => true },
    isWatched: () => true,
    verifyPass(text) {
      verified.push(text)
      state.screen = 'verifying'
      // The loop stops with the first accepted pass, otherwise the same text would be read again
      // with the next frame.
      camera.stopFrameLoop()
    },
  })
  const live = () => tracks.filter(track => track.readyState === 'live').map(one => one.deviceId)
  return { state, camera, live, verified, getUserMedia, loadLadder }
}

beforeEach(() => {
  vi.useFakeTimers()
  Object.assign(scene, { grey: 120, text: '', isLocked: false })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('the rear camera rests, wakes as the rear one, and is switched on request', async () => {
  const { state, camera, live } = setUp()
  // The second call finds the first still starting and returns, so only one track is opened.
  await Promise.all([camera.ensureCamera(), camera.ensureCamera()])
  // 89 seconds stay below the idle time of 90, and the two seconds after them go beyond it.
  await pass(89_000)
  expect(live()).toEqual(['rear'])
  await pass(2000)
  expect([state.screen, live()]).toEqual(['resting', []])
  camera.noteActivity()
  await pass(0)
  expect([state.screen, live()]).toEqual(['scanning', ['rear']])
  // The rear camera stands at index 1 of two, so the next one is (1 + 1) % 2 = 0, the front one.
  camera.switchCamera()
  await pass(0)
  expect(live()).toEqual(['front'])
})

test('only a pass is accepted, once, and not under the lock', async () => {
  const { state, camera, verified } = setUp()
  await camera.ensureCamera()
  camera.resumeScanning()
  scene.text = 'https://menu.example'
  await pass(200)
  expect(state.coach).toBe('Not a health pass — keep the QR in frame')
  // The pass is in view for 500 ms, many frames long, but none is decoded under the lock.
  Object.assign(scene, { text: TOKEN, isLocked: true })
  await pass(500)
  expect(verified).toEqual([])
  scene.isLocked = false
  await pass(500)
  expect(verified).toEqual([TOKEN])
  // No timer left means that neither the frame loop nor the flash is still running.
  expect(vi.getTimerCount()).toBe(0)
})

test('a pass that is done has to leave the view for some seconds before it is taken again', async () => {
  const { state, camera, verified } = setUp()
  await camera.ensureCamera()
  passIsDone(referenceOf(TOKEN))
  await pass(60_000) // A card is read, with the camera's loop at rest.
  scene.text = TOKEN
  camera.resumeScanning()
  // Being seen for 20 seconds does not free the pass, and the 3 seconds out of view that follow
  // are too short as well.
  await pass(20_000)
  scene.text = ''
  await pass(3000)
  scene.text = TOKEN
  await pass(1000)
  expect([verified, state.coach]).toEqual([[], 'Already scanned — next traveller'])
  // A photo is chosen by the officer, so it passes by the check for a pass that is still held up.
  camera.acceptDecodedText(TOKEN, 'photo')
  expect(verified).toEqual([TOKEN])

  scene.text = ''
  camera.resumeScanning()
  // Five seconds out of view are enough, where three were not.
  await pass(5000)
  scene.text = TOKEN
  await pass(1000)
  expect(verified).toEqual([TOKEN, TOKEN])
})

test('a second of darkness switches the torch on', async () => {
  const { state, camera } = setUp()
  scene.grey = 20
  await camera.ensureCamera()
  await pass(900)
  // The darkness must last: 900 ms leave the torch off, 1400 ms have switched it on.
  expect(camera.torch.mode.value).toBe('off')
  await pass(500)
  expect([camera.torch.mode.value, state.coach]).toEqual(['auto', 'Torch on — dark scene'])
  camera.stopCamera()
  // Read without waiting, as the torch mode is reset in the same moment as the camera is cleared.
  expect(camera.torch.mode.value).toBe('off')
})

test.each([
  ['NotAllowedError', 'denied', ''],
  ['NotFoundError', 'nocam', ''],
  ['NotReadableError', 'error', 'The camera is in use by another app.'],
  ['AbortError', 'error', 'Could not start the camera.'],
])('a camera that fails with %s says so', async (name, screen, problemText) => {
  const { state, camera, getUserMedia } = setUp()
  getUserMedia.mockImplementation(() => refusal(name))
  // Not awaited, because timers within the start only fire when the next line moves the clock.
  void camera.ensureCamera()
  await pass(2400)
  expect(state).toMatchObject({ screen, problemText })
})

test('a decoder that could not be loaded is tried again', async () => {
  const { state, camera, loadLadder } = setUp()
  // Only the first call gives nothing; the next one gets the ladder from the set-up.
  loadLadder.mockResolvedValueOnce(null)
  await camera.ensureCamera()
  expect(state.problemText).toMatch(/^The QR decoder could not be loaded/)
  await camera.ensureCamera()
  expect(state.screen).toBe('scanning')
})

test.each(['succeeds', 'fails'])('a start that %s after a newer one changes nothing', async end => {
  const { state, camera, live, getUserMedia } = setUp()
  // The first request is answered after a second, when the second start already owns the camera.
  // In the case that succeeds it asks again and so opens a real track of its own.
  getUserMedia.mockImplementationOnce(async request => {
    await new Promise(answered => setTimeout(answered, 1000))
    return end === 'fails' ? refusal('NotAllowedError') : getUserMedia(request)
  })
  void camera.ensureCamera()
  await pass(100)
  camera.stopCamera()
  await camera.ensureCamera()
  await pass(1000)
  // One live track shows that the late one was closed, and the screen shows that a late refusal
  // was not put on it.
  expect([state.screen, live()]).toEqual(['scanning', ['rear']])
})

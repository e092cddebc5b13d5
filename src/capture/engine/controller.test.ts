import { beforeEach, describe, expect, it, vi } from 'vitest'
import { startManual } from '../passes/manualDrafts'
import { officerEdit } from '../passes/refreshDraft'
import { DocScanner } from '../scanner/docScanner'
import { saveCaptureSettings, storedProfile } from '../settings/captureSettings'
import { holdBack, pass, type StandInCamera, standInCamera, zone } from '../testing'
import { toggleTorch } from './camera'
import { startScanner, stopScanner } from './controller'
import { resumeScanning } from './resumeScanning'
import { cap } from './state'

let camera: StandInCamera
beforeEach(() => {
  camera = standInCamera()
})

const isPageLive = () => document.body.classList.contains('camera-live')

describe('starting and stopping', () => {
  it('starts once for two quick calls, in the mode of the later', async () => {
    // The second call raises startGeneration while the first is still at its first wait, so the
    // first gives up before it reaches DocScanner.start.
    await Promise.all([startScanner('auto'), startScanner('mrz')])
    expect(camera.start.mock.calls).toEqual([
      [{ mode: 'mrz', resolution: '1080p', edgeDetection: true }],
    ])
    // Twelve is the number of entries in listenToScanner; a listener added there changes this
    // figure here and in the cases below.
    expect([cap.running, isPageLive(), camera.events.listeners]).toEqual([true, true, 12])
  })

  it('only switches the mode while it runs', async () => {
    await startScanner()
    await camera.events.emit('mrz', zone())
    const { session, draft } = cap
    // A start on a running camera goes to setScanMode and skips beginScan, which would have
    // dropped the draft.
    await startScanner('barcode')
    expect(cap).toMatchObject({ session, draft, mode: 'barcode' })
  })

  it('is stopped by its owner or by nobody in particular', async () => {
    await startScanner('auto', 'A')
    // The camera belongs to A, so this call returns before it changes anything.
    await stopScanner('B')
    expect(cap.running).toBe(true)
    await stopScanner()
    expect([cap.running, isPageLive(), camera.events.listeners]).toEqual([false, false, 0])
  })

  it('waits for a stop in progress', async () => {
    await startScanner()
    // The stop stays unanswered until letStop is called.
    const letStop = holdBack(camera.stop)
    void stopScanner()
    void startScanner()
    await pass()
    // The new start is waiting for the old shutdown, which would otherwise close the camera and
    // listeners that it had just opened.
    expect(cap.running).toBe(false)
    await letStop()
    expect([cap.running, camera.events.listeners]).toEqual([true, 12])
  })

  // The counts let the stop fall at different waits inside startScanner. Which wait each one hits
  // may shift when that function changes, but the outcome must not.
  it.each([0, 1, 3, 6, 12, 20])(
    'leaves nothing on when stopped %i steps into a start',
    async steps => {
      void startScanner()
      for (let step = 0; step < steps; step++) await Promise.resolve()
      await stopScanner()
      // Gives the overtaken start time to run out, since it could still turn something on after
      // the stop.
      await pass()
      expect([cap.running, cap.session, isPageLive()]).toEqual([false, null, false])
      expect(camera.events.listeners).toBe(0)
    },
  )

  it.each([
    [
      'camera-in-use by another app',
      'camera-in-use',
      'Camera unavailable: camera-in-use by another app',
    ],
    [
      'no permission',
      'camera-permission-denied',
      'Camera permission denied — use Type details / No document',
    ],
    ['boom', 'camera-error', 'Camera unavailable: boom'],
  ])('tells of the failure "%s", also after a cancelled draft', async (message, code, text) => {
    camera.start.mockRejectedValue(new Error(message))
    await startScanner()
    startManual()
    // With no camera running this drops the draft and returns early, so the code and the hint of
    // the failure have to survive it.
    await resumeScanning()
    // Twice the 2500 ms after which a passing hint gives way to the guidance, so only a sticky one
    // is still there.
    await pass(5000)
    expect(cap).toMatchObject({ running: false, cameraError: code, hint: { text, kind: 'warn' } })
  })
})

describe('the next traveller', () => {
  it('has nothing of the last one when the camera fails', async () => {
    await startScanner()
    await camera.events.emit('mrz', zone())
    officerEdit('givenNames', 'GRACIE')
    await stopScanner()

    // The start fails only after beginScan has cleared the last traveller, so nothing old can mix
    // with what is typed next.
    camera.start.mockRejectedValue(new Error('camera-in-use'))
    await startScanner()
    startManual('other')
    officerEdit('surname', 'OKELLO')
    expect(cap.draft).toMatchObject({
      surname: 'OKELLO',
      givenNames: null,
      documentNumber: null,
      confidence: 'manual',
    })
    expect(camera.pictures.size).toBe(0)
  })

  it('keeps what was typed while the camera was starting', async () => {
    const letStart = holdBack(camera.start)
    void startScanner()
    await pass()
    startManual('other')
    officerEdit('surname', 'OKELLO')
    await letStart()
    officerEdit('givenNames', 'PAUL')
    expect(cap.draft).toMatchObject({ surname: 'OKELLO', givenNames: 'PAUL', category: 'other' })
    // Paused because startScanner finds a draft waiting once the camera is up, and does not let
    // the camera read over it.
    expect([cap.running, cap.paused]).toEqual([true, true])
  })

  it('does not get the readings of the last session', async () => {
    await startScanner()
    const { session } = cap
    const letOpen = holdBack(vi.mocked(DocScanner.startSession))
    void resumeScanning()
    // The scanner has not named the new session yet, but resumeScanning has already put a local id
    // into cap.session, so the old id no longer matches.
    await camera.events.emit('mrz', { ...zone(), session })
    await letOpen()
    await camera.events.emit('mrz', { ...zone(), session })
    expect(cap.draft).toBeNull()
  })
})

it('heeds the errors of the present camera only, also one that comes before its start', async () => {
  const letStart = holdBack(camera.start)
  void startScanner()
  await pass()
  // No run is followed yet, so this is only remembered; followCameraRun shows it when the start
  // answers with generation 7.
  await camera.events.emit('cameraError', { code: 'camera-lost', generation: 7 })
  await letStart()
  expect(cap.hint.text).toBe('Camera unavailable: camera-lost')

  await camera.events.emit('cameraRecovered', { generation: 7 })
  // Comes from another run than the one followed, so neither the code nor the hint may change.
  await camera.events.emit('cameraError', { code: 'camera-lost', generation: 6 })
  expect([cap.cameraError, cap.hint.text]).toEqual([null, 'Place the document in the frame'])
})

it('shows the torch as off when it fails, or the phone is hot', async () => {
  await startScanner()
  await toggleTorch()
  // Equal to HOT_FROM, the lowest status at which the torch is shown as off and the warning
  // appears.
  await camera.events.emit('thermal', { status: 3 })
  expect([cap.torch, cap.hint.kind]).toEqual([false, 'warn'])
  vi.spyOn(DocScanner, 'setTorch').mockRejectedValue(new Error('no torch'))
  await toggleTorch()
  expect(cap.torch).toBe(false)
})

describe('the device profile', () => {
  const facts = { ms: 5000, fps: 4.2, totalMemMb: 3600, lowRam: false }

  // An fps of null marks the phones that are settled by memory alone, without a measured rate.
  // Their rate of 4.2 is the one that gives the first phone a full profile.
  it.each([
    [{}, { name: 'full', resolution: '1080p', burst: 3, fps: 4.2 }],
    [{ fps: 2.5 }, { name: 'lean', resolution: '720p', burst: 2, fps: 2.5 }],
    [{ totalMemMb: 2800 }, { name: 'lean', fps: null }],
    [
      { totalMemMb: 6000, lowRam: true },
      { name: 'lean', fps: null },
    ],
  ])('of a phone with %o is %o', async (own, profile) => {
    camera.rate.mockResolvedValue({ ...facts, ...own })
    await startScanner()
    // A window of 5000 ms and the margin of 250, when the first check is due.
    await pass(5250)
    expect(storedProfile()).toMatchObject(profile)
    const switches = camera.setMode.mock.calls.map(([{ resolution }]) => resolution)
    // A lean phone is switched down once, after its profile is stored. A full one already runs at
    // 1080p, so no call is made.
    expect(switches).toEqual(profile.name === 'lean' ? ['720p'] : [])
  })

  it('waits for a whole window, but not past its deadline', async () => {
    camera.rate.mockResolvedValue({ ...facts, ms: 3000 })
    await startScanner()
    // Each check finds only 3000 ms and sets another, until the next one would fall past the
    // deadline. The full window offered afterwards is therefore never looked at.
    await pass(15_000)
    camera.rate.mockResolvedValue(facts)
    await pass(15_000)
    expect(storedProfile()).toBeNull()

    await stopScanner()
    camera.rate.mockResolvedValue({ ...facts, ms: 3000 })
    await startScanner()
    await pass(5250)
    camera.rate.mockResolvedValue(facts)
    // The first check found 3000 of 5000 ms, so the second comes after the missing 2000 and the
    // margin of 250.
    await pass(2250)
    expect(storedProfile()?.name).toBe('full')
  })

  it('is not decided by a short scan, nor at a fixed resolution', async () => {
    camera.rate.mockResolvedValue(facts)
    await startScanner()
    await pass(4000)
    // Stopping at 4000 ms cancels the timer before its first check at 5250.
    await stopScanner()
    // With a resolution other than auto, measureDeviceProfile returns at once, however long the
    // scan lasts.
    await saveCaptureSettings({ resolution: '720p' })
    await startScanner()
    await pass(20_000)
    expect(storedProfile()).toBeNull()
  })
})

import { beforeEach, describe, expect, it } from 'vitest'
import { startScanner } from '../engine/controller'
import { cap } from '../engine/state'
import { saveCaptureSettings } from '../settings/captureSettings'
import { pass, type StandInCamera, standInCamera } from '../testing'
import { type GuidanceInputs, guideCapture } from './guideCapture'
import { isConvex, quadArea } from './quadGeometry'
import { QuadTracker } from './quadTracker'

/**
 * PAGE covers 0.8 × 0.4 = 0.32 of the frame and LARGE 0.64. Being twice the size makes LARGE an
 * outlier to a tracker that follows PAGE.
 */
const PAGE = [0.1, 0.3, 0.9, 0.3, 0.9, 0.7, 0.1, 0.7]
const LARGE = [0.1, 0.1, 0.9, 0.1, 0.9, 0.9, 0.1, 0.9]
const GOOD_LIGHT = { luma: 128, clipped: 0, sharpness: 10, width: 1080, height: 1920 }

const outline = (p: number[], stableMs = 500) => ({ quad: { p, area: quadArea(p), stableMs } })
const steadyPrint = { textLines: 4, textSteadyMs: 1200 }

// Each row changes only what it names in a well-lit frame whose PAGE has been steady for 500 ms.
// Several values lie just past a limit: 0.4 × 0.25 = 0.10 is under the smallest area of 0.12, and
// 449 ms is one short of the hold. One corner at 0.005 is tolerated, two are a cut edge.
it.each<[string, Partial<GuidanceInputs>]>([
  ['ready', {}],
  ['findDocument', { quad: null }],
  ['moveCloser', outline([0.3, 0.3, 0.7, 0.3, 0.7, 0.55, 0.3, 0.55])],
  ['moveBack', outline([0, 0, 1, 0, 1, 1, 0, 1])],
  ['ready', outline([0.005, 0.3, 0.9, 0.3, 0.9, 0.7, 0.1, 0.7])],
  ['fitInFrame', outline([0.005, 0.3, 0.9, 0.3, 0.9, 0.7, 0.005, 0.7])],
  ['tooDark', { luma: 49 }],
  ['glare', { clipped: 0.09 }],
  ['reduceTilt', outline([0.3, 0.3, 0.7, 0.3, 0.9, 0.7, 0.1, 0.7])],
  ['holdStill', { sharpness: 2, ...outline(PAGE, 100) }],
  ['blurry', { sharpness: 2, ...outline(PAGE, 300) }],
  ['holdStill', outline(PAGE, 449)],
  ['holdStill', { luma: 10, isReadingZone: true }],
  ['ready', { quad: null, ...steadyPrint }],
  ['findDocument', { quad: null, ...steadyPrint, clipped: 0.5 }],
])('advises %s for %j', (instruction, given) => {
  const calm = { ...GOOD_LIGHT, isReadingZone: false, textLines: 0, textSteadyMs: 0 }
  expect(guideCapture({ ...calm, ...outline(PAGE), ...given }).instruction).toBe(instruction)
})

// Frames are 100 ms apart. LARGE is ignored at 100 and 200 ms and starts a new track at 300, so
// the steady time falls back to 0. The gaps from 400 to 700 ms keep that track and its clock
// running; the fifth, at 800, drops it.
it('follows a jump of the outline only at its third frame, and bridges four frames without', () => {
  const tracker = new QuadTracker()
  const frames = [PAGE, LARGE, LARGE, LARGE, null, null, null, null, null]
  const tracked = frames.map((quad, frame) => tracker.update(quad, frame * 100))
  expect(tracked.map(quad => quad?.p[1])).toEqual([
    0.3,
    0.3,
    0.3,
    0.1,
    0.1,
    0.1,
    0.1,
    0.1,
    undefined,
  ])
  expect(tracked.map(quad => quad?.stableMs)).toEqual([
    0,
    100,
    200,
    0,
    100,
    200,
    300,
    400,
    undefined,
  ])
})

it('takes neither crossed corners nor three in a line for a document', () => {
  const quads = [PAGE, [0, 0, 1, 1, 1, 0, 0, 1], [0, 0, 0.5, 0, 1, 0, 0, 1]]
  expect(quads.map(isConvex)).toEqual([true, false, false])
})

describe('before the live camera', () => {
  let camera: StandInCamera
  beforeEach(async () => {
    camera = standInCamera()
    await startScanner()
  })

  // Sends a frame at both ends of the span: 400 gives five frames, 0 gives one. The clock ends 100
  // ms after the last frame, so calls in a row continue the same rhythm.
  async function holdPage(ms: number) {
    for (let time = 0; time <= ms; time += 100) {
      await camera.events.emit('docQuad', { found: true, p: PAGE })
      await pass(100)
    }
  }

  it('a steady page is captured by itself', async () => {
    await holdPage(400)
    expect([cap.hint.text, cap.draft]).toEqual(['Hold still…', null])
    // This frame comes at 500 ms, the first one past the 450 ms hold; the one before it stood at
    // 400.
    await holdPage(0)
    expect([cap.draft?.docLabel, cap.paused]).toEqual([
      'Document photographed — details typed',
      true,
    ])
  })

  it('an instruction stays long enough to be read', async () => {
    await saveCaptureSettings({ autoCapture: false })
    await camera.events.emit('quality', { ...GOOD_LIGHT, clipped: 0.2 })
    await pass(600)
    await holdPage(200)
    // Glare has been shown for only 300 ms here, so the advice to hold still has to wait. Later
    // `ready` replaces glare after 500 ms, because it need not wait out the 600.
    await camera.events.emit('quality', GOOD_LIGHT)
    expect(cap.guidance.instruction).toBe('glare')
    await holdPage(300)
    expect([cap.hint, cap.draft]).toEqual([{ text: 'Capturing', kind: 'ok' }, null])
  })

  it('a failed still is told of for its full time, and not tried again at once', async () => {
    camera.capture.mockRejectedValue(new Error('no memory'))
    await holdPage(2800)
    expect(cap.hint).toEqual({ text: 'Capture failed: no memory', kind: 'warn' })
    expect([camera.capture.mock.calls.length, cap.paused]).toEqual([1, false])
    // The first still was tried in the frame at 500 ms. More than 2500 ms must pass, so the frame
    // at 3000 is still too early and 3100 is the first that may try again.
    await holdPage(300)
    expect(camera.capture).toHaveBeenCalledTimes(2)
  })

  it('a zone that stays half read is photographed', async () => {
    const partial = { layout: 'TD3', issuingState: 'KEN', documentNumber: 'A', checks: {} } as const
    // Partial readings one second apart count as one run. At 3000 ms the run is not yet longer
    // than the stall limit, so the still comes in the last round, at 4000.
    for (let second = 0; second < 5; second++) {
      expect(cap.draft).toBeNull()
      await camera.events.emit('mrzPartial', partial)
      await camera.events.emit('quality', GOOD_LIGHT)
      await pass(1000)
    }
    expect(cap.draft).not.toBeNull()
  })

  it('barcode mode ignores the outline, but not print that reads twice as one document', async () => {
    await startScanner('barcode')
    await holdPage(1000)
    const lines = [
      'INTERNATIONAL CERTIFICATE OF VACCINATION OR PROPHYLAXIS',
      'This is to certify that GRACE WANJIRU',
      'YELLOW FEVER 12 MAR 2019 STAMARIL',
    ].map(text => ({ text }))
    // The first reading only starts the streak; the second one completes it.
    await camera.events.emit('ocrText', { lines })
    expect(cap.draft).toBeNull()
    await camera.events.emit('ocrText', { lines })
    expect(cap.draft?.category).toBe('health_certificate')
  })
})

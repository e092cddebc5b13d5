/*
 * Tests the ladder from a frame to its result, with the code reader and `decodeQr` mocked, so that
 * each test decides what is read from which pixels. Unless a test stubs a detector or a worker,
 * frames are read on the main thread. The image passes, the measures and the advice are not
 * mocked, and their expected numbers follow from the real thresholds.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { loadCodeReader, type Pixels } from '@/shell/plugins/codeReader'
import { advise, GENERIC_COACH, overflowFrom, stats } from './advice'
import { decodeQr } from './decoded'
import { adaptiveThreshold, equalise } from './imagePasses'
import { ScanLadder } from './scanLadder'

// The bare mock returns undefined, which `Promise.allSettled` counts as fulfilled: the main-thread
// decoder is then taken as loaded.
vi.mock('@/shell/plugins/codeReader', () => ({ loadCodeReader: vi.fn() }))
// The mock replaces the whole module, so the constant must be given again; the worker test below
// sends the same word.
vi.mock('./decoded', () => ({ decodeQr: vi.fn(), NO_DECODER: 'nodecoder' }))

const source = document.createElement('canvas')
const loc = { topLeft: { x: 16, y: 16 }, bottomRight: { x: 700, y: 700 } }

function frameOf(...greys: number[]): Pixels {
  const data = Uint8ClampedArray.from(greys.flatMap(grey => [grey, grey, grey, 255]))
  return { data, width: greys.length, height: 1 }
}
const greysOf = ({ data }: Pixels) => [...data].filter((_, at) => at % 4 === 0)
const frame = frameOf(10, 200)
const reads = (text: string | null) =>
  vi.mocked(decodeQr).mockResolvedValue(text ? { text, loc } : null)

async function readyLadder() {
  const ladder = ScanLadder.create({ isSelfValidating: text => text === 'pass' })
  await ladder.ready()
  return ladder
}

// Takes back the answers that a test has set. Until `reads` sets a new one, `decodeQr` gives
// undefined, which counts as no code.
beforeEach(() => void vi.resetAllMocks())
afterEach(() => void vi.unstubAllGlobals())

// Up to 2000 ms the frame stays raw. After that the time is divided by 350: 2050 gives slot 5, and
// 5 % 3 picks the third mode, while 2100 gives slot 6 and so raw again.
test.each([
  [2000, 'raw'],
  [2050, 'equalise'],
  [2100, 'raw'],
  [2450, 'threshold'],
  [2800, 'equalise'],
])('after %i ms a frame is read %s', async (failMs, mode) => {
  reads('pass')
  const result = await (await readyLadder()).decode(source, frame, failMs)
  expect(result).toMatchObject({ text: 'pass', method: `qr:${mode}` })
})

test('a text that does not prove itself counts at its second read, which forgets the others', async () => {
  const ladder = await readyLadder()
  const results = []
  for (const text of ['A', 'B', 'A', 'B']) {
    reads(text)
    results.push(await ladder.decode(source, frame))
  }
  const seen = { text: null, detected: true }
  // The last B is its second read, yet it is only seen: accepting A had cleared all votes.
  expect(results).toMatchObject([seen, seen, { text: 'A', method: 'qr:raw:voted' }, seen])
})

test('the last three frames of one size are averaged, and a smeared code is read as it is', async () => {
  const ladder = await readyLadder()
  const tried: number[][] = []
  vi.mocked(decodeQr).mockImplementation(async pass => {
    tried.push(greysOf(pass))
    return greysOf(pass).join() === '7,7' ? { text: 'pass', loc } : null
  })
  // 4200 ms is slot 12, whose mode is raw, so that averaging alone changes the greys.
  for (const grey of [10, 15, 50, 100]) await ladder.decode(source, frameOf(grey), 4200)
  await ladder.decode(source, frameOf(1, 1), 4200)
  expect(await ladder.decode(source, frameOf(7, 7), 4200)).toMatchObject({ text: 'pass' })
  // The mean is tried first, then the frame itself: 10 and 15 give 12.5, stored as 12, and then
  // 15. The fourth frame pushes out the first, so 15, 50 and 100 give 55. A frame of another size
  // starts afresh, which is why 1,1 is tried only once.
  expect(tried.join(' ')).toBe('10 12 15 25 50 55 100 1,1 4,4 7,7')
})

describe('the built-in detector', () => {
  // 92% of 768 is 706.56, so the width alone makes this code too large for the frame.
  const box = { width: 715, height: 10 }
  function offerDetector(detect: () => Promise<unknown>, formats = ['qr_code']) {
    const detector = class {
      static getSupportedFormats = async () => formats
      detect = detect
    }
    vi.stubGlobal('BarcodeDetector', detector)
  }

  test('is believed at once, and tells of a code that it cannot read', async () => {
    const rawValues = ['anything', '']
    offerDetector(async () => [{ rawValue: rawValues.shift(), boundingBox: box }])
    const ladder = await readyLadder()
    // This text does not prove itself, but what the detector reads needs no second vote.
    expect(await ladder.decode(source, frame)).toEqual({ text: 'anything', method: 'native', box })
    const seen = await ladder.decode(source, frame)
    expect(seen).toEqual({ text: null, method: 'native', detected: true, box })
    expect(overflowFrom(seen, 768, 768)).toBe(true)
  })

  test('is dropped when it fails or knows no QR, and the frame is still read', async () => {
    offerDetector(() => Promise.reject(new Error('No service')))
    reads('pass')
    const ladder = await readyLadder()
    expect(await ladder.decode(source, frame)).toMatchObject({ text: 'pass' })
    // The detector was dropped during the decode, after its first rejection, and the same frame
    // went on to the fallback.
    expect(ladder.decoderName()).toBe('qr-main')
    offerDetector(async () => [], ['aztec'])
    expect((await readyLadder()).decoderName()).toBe('qr-main')
  })
})

describe('the worker', () => {
  class SilentWorker {
    static last: SilentWorker
    /**
     * The ladder puts its own handlers over these two, and the cases call them to play the
     * worker's part.
     */
    onmessage = (_event: { data: object }) => {}
    onerror = () => {}
    postMessage = vi.fn()
    terminate = vi.fn()
    constructor() {
      SilentWorker.last = this
    }
  }

  // The last column is the text that comes out. A worker without a decoder, or one that crashes,
  // has its frame read again on the main thread; after a single error or an end from outside, null
  // stands.
  test.each<[string, (worker: SilentWorker, destroy: () => void) => void, string | undefined]>([
    ['reads', ({ onmessage }) => onmessage({ data: { id: 1, text: 'pass', loc } }), 'pass'],
    ['fails once', ({ onmessage }) => onmessage({ data: { id: 1, error: 'Oops' } }), undefined],
    [
      'has no decoder',
      ({ onmessage }) => onmessage({ data: { id: 1, error: 'nodecoder' } }),
      'pass',
    ],
    ['crashes', ({ onerror }) => onerror(), 'pass'],
    ['is ended', (_, destroy) => destroy(), undefined],
  ])('that %s leaves no frame unanswered', async (_, happen, text) => {
    vi.stubGlobal('Worker', SilentWorker)
    reads('pass')
    const ladder = await readyLadder()
    const decoding = ladder.decode(source, frame)
    // The detector is awaited before the worker is asked, so an event sent at once would find no
    // question waiting.
    await vi.waitFor(() => expect(SilentWorker.last.postMessage).toHaveBeenCalled())
    happen(SilentWorker.last, ladder.destroy)
    expect((await decoding)?.text).toBe(text)
  })
})

test('without any decoder the ladder is not ready', async () => {
  // No detector, no worker and no reader here: the name is then "none", which makes the ladder not
  // ready.
  vi.mocked(loadCodeReader).mockRejectedValue(new Error('Not kept'))
  expect(await ScanLadder.create().ready()).toBe(false)
})

test('the image passes and the measures of a frame', () => {
  const shaded = frameOf(...Array(8).fill([20, 40]).flat(), 200, 208)
  // The tiles are 16 wide. The first has a mean of 30 and a threshold of 26; the last two pixels
  // form their own tile with a threshold of 200, which 200 itself does not exceed.
  expect(greysOf(adaptiveThreshold(shaded)).slice(14)).toEqual([0, 255, 0, 255])
  // The middle shade lands on 127.5, which is rounded up to 128.
  expect(greysOf(equalise(frameOf(100, 101, 102)))).toEqual([0, 128, 255])
  // With a single shade the range would be 0; it is held at 1, and the picture turns black instead
  // of dividing by zero.
  expect(greysOf(equalise(frameOf(90, 90)))).toEqual([0, 0])
  expect(stats(frameOf(50, 250))).toEqual({ luma: 150, contrast: 100, glare: 0.5, darkFrac: 0.5 })
  expect(stats(frameOf())).toEqual({ luma: 0, contrast: 0, glare: 0, darkFrac: 0 })
  const at = (x: number) => ({ text: null, method: '', loc: { ...loc, topLeft: { x, y: 16 } } })
  // The margin is 2% of 768, rounded down to 15, and a corner exactly on it still counts as too
  // large.
  expect([15, 16].map(x => overflowFrom(at(x), 768, 768))).toEqual([true, false])
})

test.each([
  [
    { luma: 57, darkMs: 1000, failMs: 2999 },
    { torch: true, coach: null },
  ],
  [
    { luma: 57, torchSupported: false },
    { torch: false, coach: 'Too dark — move to light' },
  ],
  [{ luma: 57, torchOn: true }, { coach: expect.stringMatching(/^Still dark/) }],
  [{ glare: 0.08, overflow: true }, { coach: expect.stringMatching(/^Glare/) }],
  [{ overflow: true, contrast: 15 }, { coach: 'Hold further back' }],
  [{ contrast: 15 }, { coach: 'Clean the lens' }],
  [{ detected: true }, { coach: 'Hold still' }],
  [{ detected: true, failMs: 4000 }, { coach: GENERIC_COACH }],
])('the advice on %j', (unusual, advice) => {
  // 3500 ms lies after the start of coaching and before the generic line, so each row shows the
  // effect of what it changes.
  const usual = { luma: 100, contrast: 20, glare: 0, darkFrac: 0, darkMs: 0, failMs: 3500 }
  const scene = { ...usual, torchSupported: true, torchOn: false, ...unusual }
  expect(advise(scene, scene)).toMatchObject(advice)
})

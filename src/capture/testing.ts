/*
 * Gives capture tests a phone without hardware: plugin methods are spied on, events are sent by
 * hand and time stands still until pass moves it. A test calls standInCamera first, then drives
 * the scanner through the returned spies and events. Importing this module also registers the
 * clean-up that runs after each test.
 */
import { afterEach, vi } from 'vitest'
import { readMrz } from '@/recognition/mrz/readMrz'
import { passportLines } from '@/recognition/mrz/testDocuments'
import { embedCapture } from './embedding'
import { stopScanner } from './engine/controller'
import { beginScan } from './engine/documentScan'
import { DocScanner } from './scanner/docScanner'
import { EPassport, type EPassportEvents } from './scanner/ePassport'
import type { DocScannerEvents, Listenable, OcrAnswer } from './scanner/scannerTypes'
import { capApp, capEmbedding } from './settings/captureApp'

const HOUR_MS = 3_600_000
/**
 * Moves each new fake clock one hour further than the last: the first camera starts 0 hours ahead,
 * the second 1, the third 2.
 */
let testsBegun = 0

// Real timers come back last, so that stopping the scanner still runs on the fake clock.
afterEach(async () => {
  await stopScanner()
  beginScan()
  vi.useRealTimers()
})

/** Lets promises settle, and so much time pass. */
export const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/** The reading of an invented passport. */
export function zone(holder: Parameters<typeof passportLines>[0] = {}) {
  // Throws instead of returning null, so that tests can use the reading without a check.
  const reading = readMrz(passportLines(holder).join('\n'))
  if (!reading) throw new Error('No zone')
  return reading
}

export function found(texts: string[] = [], more: Partial<OcrAnswer> = {}): OcrAnswer {
  const lines = texts.map((text, row) => ({ text, x: 10, y: 40 * row, w: 400, h: 24 }))
  return { text: '', lines, mrz: null, barcodes: [], extendedPending: false, ...more }
}

/** Holds back the next call of a stand-in, until the result is called. */
export function holdBack<Args extends unknown[], Answer>(call: {
  getMockImplementation(): ((...args: Args) => Promise<Answer>) | undefined
  mockImplementationOnce(once: (...args: Args) => Promise<Answer>): unknown
}) {
  // Read before the override is set, so the held call still gives its usual answer. Without an
  // implementation nothing is held back.
  const answer = call.getMockImplementation()
  let open = () => {}
  // The executor runs at once, so open is already the real resolver when the function below is
  // returned.
  const gate = new Promise<void>(resolve => (open = resolve))
  if (answer) call.mockImplementationOnce((...args) => gate.then(() => answer(...args)))
  return () => {
    open()
    return pass()
  }
}

function standInEvents<Events>(plugin: Listenable<Events>) {
  const target = new EventTarget()
  const events = {
    listeners: 0,
    // Handlers run during the dispatch; awaiting the result also lets the promises they started
    // settle.
    emit<Name extends keyof Events>(name: Name, detail: Events[Name]) {
      target.dispatchEvent(new CustomEvent(String(name), { detail }))
      return pass()
    },
  }
  vi.spyOn(plugin, 'addListener').mockImplementation(async (name, handler) => {
    // Kept in a constant because removeEventListener needs the very same function.
    const listener = (event: Event) => event instanceof CustomEvent && handler(event.detail)
    target.addEventListener(String(name), listener)
    events.listeners += 1
    return {
      async remove() {
        target.removeEventListener(String(name), listener)
        events.listeners -= 1
      },
    }
  })
  return events
}

/** A phone whose camera a test drives by hand, on a fake clock. `pictures` are those not yet deleted. */
export function standInCamera({ embedded = true } = {}) {
  // Only these are faked; intervals and other timers stay real and are not moved by pass.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
  // The gap between automatic captures outlasts a test.
  vi.advanceTimersByTime(HOUR_MS * testsBegun++)
  localStorage.removeItem('qv_folioscan_scan_v1')
  embedCapture()
  // Set after embedCapture so that the option has the last word.
  capEmbedding.embedded = embedded
  Object.assign(capApp, { mode: 'single', nfc: { supported: false, enabled: false } })

  // A ledger of paths: captures and processing add to it, and discarding removes from it. What is
  // left at the end of a test was never deleted.
  const pictures = new Set<string>()
  let serial = 0
  function picture(kind: string) {
    const path = `blob:${kind}-${++serial}`
    pictures.add(path)
    return path
  }
  vi.spyOn(DocScanner, 'startSession').mockImplementation(async () => ({ session: `s${++serial}` }))
  // Counts only paths that were still there, so discarding one twice reports it once.
  vi.spyOn(DocScanner, 'discard').mockImplementation(async ({ paths }) => ({
    deleted: paths.filter(path => pictures.delete(path)).length,
  }))

  // setMode and getAnalysisRate are only watched and still run their own code; the other spies
  // answer by themselves. A burst of 3 yields four pictures: main, raw and two frames.
  return {
    pictures,
    events: standInEvents<DocScannerEvents>(DocScanner),
    start: vi.spyOn(DocScanner, 'start').mockResolvedValue({ torch: true, generation: 7 }),
    stop: vi.spyOn(DocScanner, 'stop').mockResolvedValue(),
    setMode: vi.spyOn(DocScanner, 'setMode'),
    rate: vi.spyOn(DocScanner, 'getAnalysisRate'),
    ocr: vi.spyOn(DocScanner, 'ocrImage').mockResolvedValue(found()),
    capture: vi.spyOn(DocScanner, 'capture').mockImplementation(async ({ burst }) => ({
      id: `shot-${++serial}`,
      path: picture('main'),
      rawPath: picture('raw'),
      quad: [0.1, 0.2, 0.9, 0.2, 0.9, 0.7, 0.1, 0.7],
      quadSource: 'detected',
      passes: Array.from({ length: burst - 1 }, () => ({ path: picture('frame') })),
    })),
    process: vi.spyOn(DocScanner, 'processDocument').mockImplementation(async ({ quad }) => {
      // Processing replaces the main picture with a new one, while raw and frame pictures stay
      // until discarded. Deleting from a Set during its own loop is allowed.
      for (const path of pictures) if (path.includes('main')) pictures.delete(path)
      return { path: picture('main'), quad }
    }),
  }
}

export type StandInCamera = ReturnType<typeof standInCamera>

/** A phone that can read chips. */
export function standInChipReader() {
  // Call this after standInCamera, which sets nfc back to unsupported.
  capApp.nfc = { supported: true, enabled: true }
  const status = { supported: true, enabled: true, reading: false }
  return {
    events: standInEvents<EPassportEvents>(EPassport),
    status: vi.spyOn(EPassport, 'getStatus').mockResolvedValue(status),
    startRead: vi.spyOn(EPassport, 'startRead').mockResolvedValue(),
  }
}

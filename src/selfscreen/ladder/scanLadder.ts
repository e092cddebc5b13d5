import type { Pixels } from '@/shell/plugins/codeReader'
import { advise, GENERIC_COACH, overflowFrom, stats, THRESHOLDS } from './advice'
import { createBuiltInDetector } from './builtInDetector'
import type { Decoded, LadderResult } from './decoded'
import { createFallbackDecoder } from './fallbackDecoder'
import { adaptiveThreshold, createPasses, equalise } from './imagePasses'

const READS_TO_ACCEPT = 2

export interface LadderOptions {
  preferNative?: boolean
  useWorker?: boolean
  /** True for a text that proves itself, and so needs no second read. */
  isSelfValidating?: (text: string) => boolean
}

export type LadderDecoder = ReturnType<typeof create>

function create({ preferNative = true, useWorker = true, isSelfValidating }: LadderOptions = {}) {
  const detector = createBuiltInDetector(preferNative)
  const fallback = createFallbackDecoder(useWorker)
  const passes = createPasses()
  const votes = new Map<string, number>()
  let readiness: Promise<boolean> | undefined

  const decoderName = () => (detector.isInUse() ? 'native' : fallback.name())

  async function prepare() {
    await detector.dropUnlessForQr()
    await fallback.load()
    return decoderName() !== 'none'
  }

  function accept(result: LadderResult) {
    votes.clear()
    passes.forget()
    return result
  }

  function judge({ text, loc }: Decoded, mode: string): LadderResult {
    const method = `qr:${mode}`
    if (isSelfValidating?.(text)) return accept({ text, method, loc })
    const reads = (votes.get(text) ?? 0) + 1
    if (reads >= READS_TO_ACCEPT) return accept({ text, method: `${method}:voted`, loc })
    votes.set(text, reads)
    return { text: null, method, detected: true, loc }
  }

  /** `source` shows the same picture as `frame`; `failMs` is how long nothing has been read. */
  async function decode(source: CanvasImageSource, frame: Pixels, failMs = 0) {
    const seen = await detector.detect(source)
    const native = seen && { method: 'native', box: seen.boundingBox }
    if (native && seen.rawValue) return accept({ ...native, text: seen.rawValue })

    const { pass, mode, isAveraged } = passes.passOf(frame, failMs)
    const decoded = await fallback.fallbackDecode(pass)
    if (decoded) return judge(decoded, mode)
    // Averaging takes noise away from a code that lies still, but smears one that is held in a hand.
    const plain = isAveraged && (await fallback.fallbackDecode(frame))
    if (plain) return judge(plain, 'raw')
    return native && { ...native, text: null, detected: true }
  }

  return {
    ready: () => (readiness ??= prepare()),
    decode,
    stats,
    advise,
    overflowFrom,
    decoderName,
    adaptiveThreshold,
    equalise,
    destroy: fallback.destroy,
    thresholds: THRESHOLDS,
    genericCoach: GENERIC_COACH,
  }
}

/** Reads QR codes from camera frames, and tries harder the longer it fails. */
export const ScanLadder = { create, version: '2026.08.28' }

/*
 * Turns the greys of a camera frame into a torch decision and at most one line of coaching.
 * `stats` samples a frame, and `advise` weighs its figures together with the times and torch state
 * that the caller keeps; nothing is remembered here between calls. Whether a code is too large is
 * worked out separately from a decoder's result, and reaches the advice as `overflow`.
 */
import type { Pixels } from '@/shell/plugins/codeReader'
import type { LadderResult } from './decoded'
import { greyAt } from './imagePasses'

export const THRESHOLDS = {
  LUMA_DARK: 58,
  CONTRAST_LOW: 16,
  GLARE_FRAC: 0.08,
  TORCH_AFTER_MS: 1000,
  GENERIC_AFTER_MS: 4000,
}
/**
 * Lies below GENERIC_AFTER_MS: for the second between them only a specific cause or "Hold still"
 * can show. From then on the generic line hides "Hold still", which stands after it in the table.
 */
const COACH_AFTER_MS = 3000
const SAMPLES = 4096

export const GENERIC_COACH = 'Centre the pass in the frame — or use an exit below'

export interface FrameStats {
  /** The mean grey, 0 to 255. */
  luma: number
  /**
   * The standard deviation of the grey: 100 when half the samples are 50 and half 250.
   */
  contrast: number
  /** The shares of samples that are blinding, and that are dark. */
  glare: number
  darkFrac: number
}

export interface AdviseContext {
  darkMs: number
  /** How long nothing has been read. */
  failMs: number
  torchSupported: boolean
  torchOn: boolean
  overflow?: boolean
  detected?: boolean
}

export interface Advice {
  torch: boolean
  /** In English. */
  coach: string | null
}

type Scene = FrameStats & AdviseContext & { dark: boolean }

/** The first line that holds is shown. */
const COACHING: [line: string, holds: (scene: Scene) => boolean | undefined][] = [
  ['Too dark — move to light', scene => scene.dark && !scene.torchSupported],
  ['Still dark — bring the pass closer to the light', scene => scene.dark && scene.torchOn],
  ['Glare on the pass — tilt it away from the light', s => s.glare >= THRESHOLDS.GLARE_FRAC],
  ['Hold further back', scene => scene.overflow],
  ['Clean the lens', scene => scene.contrast < THRESHOLDS.CONTRAST_LOW],
  [GENERIC_COACH, scene => scene.failMs >= THRESHOLDS.GENERIC_AFTER_MS],
  ['Hold still', scene => scene.detected],
]

export function stats({ data, width, height }: Pixels): FrameStats {
  const pixels = width * height
  // A frame of 640 by 480 gives a step of 75, and so 4096 samples; a small one is read pixel by
  // pixel.
  const step = Math.max(1, Math.floor(pixels / SAMPLES))
  const sums = { grey: 0, squares: 0, bright: 0, dark: 0 }
  for (let pixel = 0; pixel < pixels; pixel += step) {
    const grey = greyAt(data, pixel)
    sums.grey += grey
    sums.squares += grey ** 2
    if (grey >= 250) sums.bright += 1
    if (grey < 70) sums.dark += 1
  }
  // As often as the loop ran, but at least 1, so that an empty frame gives zeros and not NaN.
  const samples = Math.max(1, Math.ceil(pixels / step))
  const luma = sums.grey / samples
  return {
    luma,
    contrast: Math.sqrt(Math.max(0, sums.squares / samples - luma ** 2)),
    glare: sums.bright / samples,
    darkFrac: sums.dark / samples,
  }
}

export function advise(frame: FrameStats, context: AdviseContext): Advice {
  const { darkMs, failMs, torchSupported, torchOn } = context
  const dark = frame.luma < THRESHOLDS.LUMA_DARK
  // Asks only for switching on: it is false as well while the torch is already lit.
  const torch = dark && darkMs >= THRESHOLDS.TORCH_AFTER_MS && torchSupported && !torchOn
  if (failMs < COACH_AFTER_MS) return { torch, coach: null }
  const [coach = null] = COACHING.find(([, holds]) => holds({ ...frame, ...context, dark })) ?? []
  return { torch, coach }
}

/** Whether the code that was seen is too large for the frame. */
export function overflowFrom(result: LadderResult | null, width: number, height: number) {
  if (result?.box) return result.box.width > 0.92 * width || result.box.height > 0.92 * height
  if (!result?.loc) return false
  const { topLeft, bottomRight } = result.loc
  const margin = Math.max(2, Math.floor(Math.min(width, height) * 0.02))
  return Math.min(topLeft.x, topLeft.y, width - bottomRight.x, height - bottomRight.y) <= margin
}

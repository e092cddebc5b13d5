/*
 * Boils the measurements of a frame down to one instruction. `guideByOutline` tries the faults in
 * a fixed order and the first one found wins. `guideCapture` then lets a code zone that is being
 * read override any fault, and steady print make up for faults of the outline. `InstructionDwell`
 * comes last and holds back changes that follow too quickly; it remembers what is shown, so one
 * instance has to see the frames in order.
 */
import { quadEdgeCut, quadTilt } from './quadGeometry'
import type { TrackedQuad } from './quadTracker'

/**
 * `guideCapture` gives all of these but `capturing`, which `captureDecision` sets itself while a
 * still is taken.
 */
export type Instruction =
  | 'findDocument'
  | 'moveCloser'
  | 'moveBack'
  | 'fitInFrame'
  | 'tooDark'
  | 'glare'
  | 'reduceTilt'
  | 'holdStill'
  | 'blurry'
  | 'ready'
  | 'capturing'

export interface Guidance {
  instruction: Instruction
  ready: boolean
  /** From 0 to 1. */
  progress: number
  /** For whoever debugs it; no screen shows it. */
  reason: string
}

/**
 * `clipped` is a share from 0 to 1, and times are in milliseconds. `textLines` and `textSteadyMs`
 * matter only when the outline is at fault.
 */
export interface GuidanceInputs {
  quad: TrackedQuad | null
  luma: number
  clipped: number
  sharpness: number
  isReadingZone: boolean
  textLines: number
  textSteadyMs: number
}

const GUIDANCE_THRESHOLDS = {
  holdMs: 450,
  minArea: 0.12,
  maxArea: 0.95,
  minLuma: 50,
  maxClipped: 0.08,
  minSharpness: 3.5,
  maxTilt: 0.35,
  edgeMargin: 0.012,
  textHoldMs: 1200,
  minTextLines: 4,
}
type Thresholds = typeof GUIDANCE_THRESHOLDS

/** Until then a blurred picture is put down to the movement. */
const SETTLE_MS = 250
/**
 * Counts from the last change of the instruction, not from the last frame.
 */
const DWELL_MS = 600

/** Faults of the outline alone, which steady print makes up for. */
const OUTLINE_FAULTS: readonly Instruction[] = [
  'findDocument',
  'fitInFrame',
  'reduceTilt',
  'holdStill',
  'moveBack',
]

function advise(instruction: Instruction, reason: string, progress = 0): Guidance {
  const ready = instruction === 'ready'
  return { instruction, ready, progress: ready ? 1 : progress, reason }
}

const percent = (share: number, decimals = 0) => `${(share * 100).toFixed(decimals)}%`

/**
 * Order decides which of several faults is told: a document that fills 0.10 of the frame at luma
 * 49 gives `moveCloser`, and `tooDark` only once it is near enough. Steadiness comes last, so
 * progress starts to grow only when nothing else is wrong.
 */
function guideByOutline({ quad, luma, clipped, sharpness }: GuidanceInputs, limits: Thresholds) {
  if (!quad) return advise('findDocument', 'no outline detected')
  const { p, area, stableMs } = quad
  if (area < limits.minArea) {
    return advise('moveCloser', `document fills ${percent(area)} of the frame`)
  }
  if (area > limits.maxArea) return advise('moveBack', 'document overflows the frame')
  if (quadEdgeCut(p, limits.edgeMargin)) return advise('fitInFrame', 'an edge is cut off')
  if (luma < limits.minLuma) return advise('tooDark', `luma ${luma}`)
  if (clipped > limits.maxClipped) {
    return advise('glare', `${percent(clipped, 1)} clipped highlights`)
  }
  const tilt = quadTilt(p)
  if (tilt > limits.maxTilt) return advise('reduceTilt', `tilt ${percent(tilt)}`)
  if (sharpness < limits.minSharpness) {
    const instruction = stableMs < SETTLE_MS ? 'holdStill' : 'blurry'
    return advise(instruction, `sharpness ${sharpness.toFixed(1)}`)
  }
  if (stableMs < limits.holdMs) {
    // 225 ms of the 450 give a progress of 0.5.
    return advise('holdStill', `steady for ${stableMs} ms`, stableMs / limits.holdMs)
  }
  return advise('ready', 'steady, sharp, well lit')
}

/**
 * Checks light and sharpness again, because an outline fault such as `findDocument` returns before
 * `guideByOutline` has looked at them.
 */
function isPrintSteady(inputs: GuidanceInputs, limits: Thresholds) {
  return (
    inputs.textLines >= limits.minTextLines &&
    inputs.textSteadyMs >= limits.textHoldMs &&
    inputs.sharpness >= limits.minSharpness &&
    inputs.luma >= limits.minLuma &&
    inputs.clipped <= limits.maxClipped
  )
}

/** The one thing that the officer should do next. */
export function guideCapture(inputs: GuidanceInputs, own: Partial<Thresholds> = {}): Guidance {
  const limits = { ...GUIDANCE_THRESHOLDS, ...own }
  const byOutline = guideByOutline(inputs, limits)
  if (byOutline.ready) return byOutline
  // Never ready, so a zone that is being read live is not cut short by this advice; the live
  // guidance decides when it has taken too long.
  if (inputs.isReadingZone) return advise('holdStill', 'reading the code lines', 0.5)
  const isEnough = OUTLINE_FAULTS.includes(byOutline.instruction) && isPrintSteady(inputs, limits)
  return isEnough ? advise('ready', 'printed text steady') : byOutline
}

/** Keeps an instruction on the screen for long enough to be read. */
export class InstructionDwell {
  private shown: Instruction | null = null
  private since = 0

  next(guidance: Guidance, now: number): Guidance {
    const { instruction } = guidance
    if (instruction === this.shown) return guidance
    const mayWait = instruction !== 'ready' && instruction !== 'findDocument'
    if (this.shown && mayWait && now - this.since < DWELL_MS) {
      // Only the instruction is held; `ready` and `progress` are those of the new guidance. A held
      // `ready` can therefore come with `ready: false`, so captures must go by the flag.
      return { ...guidance, instruction: this.shown }
    }
    this.shown = instruction
    this.since = now
    return guidance
  }
}

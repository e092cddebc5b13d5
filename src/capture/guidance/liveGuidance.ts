/*
 * Turns the scanner's events into advice on the screen and into automatic stills. Handlers store
 * what they measured in `cap` and `tracking`; those for quality, outline and text then have
 * `evaluateGuidance` weigh everything known so far. A still is started either there, for a ready
 * picture or a stalled zone, or in `onText`, when print reads as the same document in successive
 * frames. Both ways must pass `mayAutoCapture`.
 */
import { detectDocumentFamily } from '@/recognition/families/detectDocumentFamily'
import { readPrintedIdentity } from '@/recognition/printed/identity/readPrintedIdentity'
import { captureText } from '../captureText'
import { currentScan } from '../engine/documentScan'
import { isWarningShown, showHint } from '../engine/hints'
import { type CaptureHint, cap } from '../engine/state'
import { markTiming } from '../engine/timing'
import { captureDecision } from '../passes/captureDecision'
import { forgetLiveTexts, rememberLiveText } from '../passes/photoPasses'
import type { DocScannerEvents } from '../scanner/scannerTypes'
import { capApp } from '../settings/captureApp'
import { type Guidance, guideCapture } from './guideCapture'
import { NEVER, tracking } from './tracking'

/**
 * A partial reading counts as a zone being read for this long. The longer gap below decides
 * whether the next one continues the same run.
 */
const PARTIAL_WINDOW_MS = 1200
const PARTIAL_RUN_GAP_MS = 1500
/** A zone that has been half read for so long will not be read live: a still has better chances. */
const MRZ_STALL_MS = 3000
const AUTO_CAPTURE_GAP_MS = 2500
/** Not every frame of a pass that is held up can be read. */
const DONE_PASS_GAP_MS = 1000
const FAMILY_STREAK = 2
/**
 * Within every limit, so that before the first quality event the outline alone decides.
 */
const UNTIL_MEASURED = { luma: 128, clipped: 0, sharpness: 10 }

/** Outlasts a resume, so that a capture that keeps failing does not spin. */
let lastAutoCaptureAt = NEVER

/**
 * Times that start at NEVER give an infinite difference, which lets the first capture through and
 * does not count as a recent pass.
 */
function mayAutoCapture(now: number) {
  const isOn = capApp.settings.autoCapture && capApp.mode !== 'burst'
  if (now - tracking.donePassAt < DONE_PASS_GAP_MS) return false
  return isOn && tracking.armed && now - lastAutoCaptureAt > AUTO_CAPTURE_GAP_MS
}

/**
 * Disarms and notes the time before the still is taken, so a failed one also counts towards the
 * gap. `true` marks the capture as automatic, which skips the review of the crop.
 */
function autoCapture(now: number) {
  tracking.armed = false
  lastAutoCaptureAt = now
  void captureDecision(true)
}

function hintOf({ instruction, ready }: Guidance): CaptureHint {
  const isFault = instruction !== 'findDocument' && instruction !== 'holdStill'
  const kind = isFault ? 'warn' : 'info'
  return { text: captureText(`g_${instruction}`), kind: ready ? 'ok' : kind }
}

function evaluateGuidance() {
  // Leaves the hint and guidance of a running capture or a shown draft alone.
  if (cap.draft || cap.busy || cap.editor || cap.paused || !cap.running || cap.cameraError) return
  const now = performance.now()
  const { luma, clipped, sharpness } = cap.quality ?? UNTIL_MEASURED
  const isReadingZone = now - tracking.lastPartialAt < PARTIAL_WINDOW_MS
  const text = { textLines: tracking.text.lines, textSteadyMs: tracking.text.steadyMs(now) }
  const advice = guideCapture({ quad: cap.quad, luma, clipped, sharpness, isReadingZone, ...text })
  const guidance = tracking.dwell.next(advice, now)

  cap.guidance = guidance
  cap.autoProgress = guidance.ready || guidance.instruction === 'holdStill' ? guidance.progress : 0
  // A warning keeps its place, while guidance and automatic capture go on beneath it.
  if (!isWarningShown()) cap.hint = hintOf(guidance)

  // Needs a recent partial reading as well as an old run: a zone that has left the view does not
  // trigger a still.
  const isStalled = isReadingZone && now - tracking.partialRunAt > MRZ_STALL_MS
  const isDue = (guidance.ready || isStalled) && cap.mode !== 'barcode'
  if (isDue && mayAutoCapture(now)) autoCapture(now)
}

export function onQuality(quality: DocScannerEvents['quality']) {
  markTiming('preview')
  cap.quality = quality
  evaluateGuidance()
}

export function onOutline({ found, p }: DocScannerEvents['docQuad']) {
  const wasInView = cap.quad !== null
  // The tracker bridges short gaps, so this becomes null only once the outline is really given up,
  // not at the first frame without one.
  cap.quad = tracking.outline.update(found ? p : null, performance.now())
  // Print may be read for long without any outline being found.
  if (wasInView && !cap.quad) forgetLiveTexts()
  if (cap.quad) markTiming('localized')
  else tracking.armed = true
  evaluateGuidance()
}

export function onPartialMrz(partial: DocScannerEvents['mrzPartial']) {
  const now = performance.now()
  // Must come before the next line, which overwrites the time that the gap is measured from.
  if (now - tracking.lastPartialAt > PARTIAL_RUN_GAP_MS) tracking.partialRunAt = now
  tracking.lastPartialAt = now
  markTiming('mrzPartial')
  cap.partial = partial
  if (!cap.draft && !cap.busy && !isWarningShown()) showHint(captureText('holdSteady'))
}

/** Names the printed document that the lines surely are; empty when they are not sure. */
export function liveFamilyKey(lines: string[]): string {
  // A family found with a score under 5 gives an empty key at once; the printed identity is tried
  // only when no family was found.
  if (lines.length < 3) return ''
  const found = detectDocumentFamily(lines)
  if (found) return found.score >= 5 ? found.family : ''
  const reading = readPrintedIdentity(lines)
  const number = reading && reading.score >= 6 && reading.draft.documentNumber
  return number ? `viz:${number}` : ''
}

/** Whether frames in a row have read as the same document, with no zone to wait for. */
function extendStreak(lines: string[], now: number): boolean {
  // While a zone was seen lately or has been accepted, frames neither extend nor reset the streak.
  const isAfterZone =
    currentScan().mrzAccepted || now - tracking.lastPartialAt <= PARTIAL_RUN_GAP_MS
  if (cap.draft || cap.busy || isAfterZone) return false
  const key = liveFamilyKey(lines)
  const before = key === tracking.streak.key ? tracking.streak.count : 0
  // An unsure frame breaks the row: keys A, A count 1, 2 and trigger, but A, empty, A count 1, 0,
  // 1.
  tracking.streak = { key, count: key ? before + 1 : 0 }
  return tracking.streak.count >= FAMILY_STREAK
}

export function onText({ lines }: DocScannerEvents['ocrText']) {
  const now = performance.now()
  const texts = lines.map(({ text }) => text)
  rememberLiveText(texts)
  // Updated before the guidance is evaluated, so that the steady time already takes in this frame.
  tracking.text.update(texts, now)
  if (extendStreak(texts, now) && mayAutoCapture(now)) {
    markTiming('familyLive')
    autoCapture(now)
  } else {
    evaluateGuidance()
  }
}

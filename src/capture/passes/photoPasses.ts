import type { CaptureSession } from '@/recognition/fusion/capturePass'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import { ingestLiveText } from '@/recognition/ingest/familyPass'
import { ingestFrame } from '@/recognition/ingest/ingestFrame'
import { errorText } from '@/records/logger/errorText'
import { captureText } from '../captureText'
import { currentScan, type DocumentScan } from '../engine/documentScan'
import { showHint } from '../engine/hints'
import { cap } from '../engine/state'
import { markTiming } from '../engine/timing'
import { DocScanner } from '../scanner/docScanner'
import type { CaptureShot, OcrRequest } from '../scanner/scannerTypes'
import { findHealthPass, type HealthPass } from './healthPass'
import { textsOfPhotographed } from './liveHolder'

const RECENT_TEXTS = 8
const RECENT_MS = 6000
const LIVE_TEXTS_FED = 2
const BURST_FRAME_WEIGHT = 0.8
const UNCROPPED_WEIGHT = 0.9
const FEW_LINES = 4

interface PhotoPass {
  path: string
  label: string
  weight: number
}

/** Where a photo's readings go: the capture session is fixed, since the scan may swap its own. */
export interface PhotoTarget {
  scan: DocumentScan
  session: CaptureSession
}

/** For when the document leaves the view: the next one may be somebody else's. */
export function forgetLiveTexts() {
  // While its photo is being taken and read, the document may go.
  if (!cap.busy && !cap.draft) currentScan().recentTexts = []
}

/** Keeps the lines of a live frame, to be read together with the next photo. */
export function rememberLiveText(lines: string[]) {
  if (lines.length === 0) return forgetLiveTexts()
  markTiming('text')
  const scan = currentScan()
  scan.recentTexts = [...scan.recentTexts, { at: performance.now(), lines }].slice(-RECENT_TEXTS)
}

function recentLiveTexts({ recentTexts }: DocumentScan): string[][] {
  return recentTexts
    .filter(({ at }) => performance.now() - at < RECENT_MS)
    .map(({ lines }) => lines)
}

function passesOf({ path, passes = [] }: CaptureShot): PhotoPass[] {
  const further = passes.map((frame, index) => ({
    path: frame.path,
    label: `pass${index + 1}`,
    weight: BURST_FRAME_WEIGHT,
  }))
  return [{ path, label: 'main', weight: 1 }, ...further]
}

/**
 * Reads every frame of a shot into the session; `early` runs as soon as the first is in. A
 * self-screening pass on the photo ends the reading, and is the result.
 */
export async function runPhotoPasses(
  shot: CaptureShot,
  { scan, session }: PhotoTarget,
  early?: () => void,
): Promise<HealthPass | null> {
  const passes = passesOf(shot)
  const issuer = session.base?.issuingState ?? null
  const liveTexts = recentLiveTexts(scan)
  let healthPass: HealthPass | null = null
  const isOver = () => scan.ended || healthPass !== null

  /** Null when there is no reason to read on. */
  async function read(pass: PhotoPass, request: Omit<OcrRequest, 'path' | 'issuer'>) {
    const answer = await DocScanner.ocrImage({ path: pass.path, issuer, ...request })
    if (scan.ended) return null
    if (answer.extendedPending) {
      cap.extendedPending = true
      showHint(captureText('g_otherScripts'))
    }
    healthPass = findHealthPass(answer.barcodes)
    if (healthPass) return null
    ingestFrame(session, answer, pass.label, pass.weight)
    return answer
  }

  async function readPass(pass: PhotoPass) {
    const isMain = pass.label === 'main'
    const requestId = `${cap.session ?? 'nosess'}-${pass.label}`
    const answer = await read(pass, { extended: isMain, requestId })
    if (!answer || !isMain || !shot.rawPath || !shot.quad) return

    // A wrong outline may have cut off text or a code.
    const isThin =
      answer.lines.length < Math.max(FEW_LINES, ...liveTexts.map(lines => lines.length / 2))
    if (!isThin && answer.barcodes.length > 0) return
    const uncropped = { path: shot.rawPath, label: 'raw', weight: UNCROPPED_WEIGHT }
    const request = { extended: false, barcodeOnly: !isThin, requestId: `${requestId}-raw` }
    if (await read(uncropped, request)) markTiming('rawFallback')
  }

  function feedLiveTexts() {
    const texts = textsOfPhotographed(liveTexts, fuseSession(session))
    const fullest = texts.sort((a, b) => b.length - a.length).slice(0, LIVE_TEXTS_FED)
    for (const [index, lines] of fullest.entries()) {
      ingestLiveText(session, lines, String(index))
    }
  }

  cap.reading = passes.length
  showHint(captureText('g_reading', { n: passes.length }), 'ok')
  for (const [index, pass] of passes.entries()) {
    await readPass(pass).catch(error => {
      console.warn('[capture] ocrImage failed', pass.label, errorText(error))
    })
    if (isOver()) return healthPass
    cap.reading = passes.length - index - 1
    if (early && index === 0) {
      feedLiveTexts()
      early()
    }
  }
  if (!early) feedLiveTexts()
  return null
}

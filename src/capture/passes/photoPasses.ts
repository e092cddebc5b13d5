import type { CaptureSession } from '@/recognition/fusion/capturePass'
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

/** Keeps the lines of a live frame, to be read together with the next photo. */
export function rememberLiveText(lines: string[]) {
  if (lines.length === 0) return
  markTiming('text')
  const scan = currentScan()
  scan.recentTexts = [...scan.recentTexts, { at: performance.now(), lines }].slice(-RECENT_TEXTS)
}

/** The fullest first. */
function recentLiveTexts({ recentTexts }: DocumentScan): string[][] {
  return recentTexts
    .filter(({ at }) => performance.now() - at < RECENT_MS)
    .map(({ lines }) => lines)
    .sort((a, b) => b.length - a.length)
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
    const isThin = answer.lines.length < Math.max(FEW_LINES, (liveTexts[0]?.length ?? 0) / 2)
    if (!isThin && answer.barcodes.length > 0) return
    const uncropped = { path: shot.rawPath, label: 'raw', weight: UNCROPPED_WEIGHT }
    const request = { extended: false, barcodeOnly: !isThin, requestId: `${requestId}-raw` }
    if (await read(uncropped, request)) markTiming('rawFallback')
  }

  function feedLiveTexts() {
    for (const [index, lines] of liveTexts.slice(0, LIVE_TEXTS_FED).entries()) {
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

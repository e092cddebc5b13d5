import type { ScannedBarcode } from '@/recognition/barcodes/scannedBarcode'
import { passTokenFromText } from '@/recognition/passToken'
import { emitAppEvent } from '@/records/appEvents'
import { captureText } from '../captureText'
import { dropHeldPrimary } from '../engine/documentScan'
import { HEALTH_PASS_EVENT } from '../engine/events'
import { okFeedback } from '../engine/feedback'
import { showHint } from '../engine/hints'
import { markTiming } from '../engine/timing'
import { tracking } from '../guidance/tracking'
import { showOwnDraft } from './manualDrafts'

export interface HealthPass {
  token: string
  raw: string
  format: string | null
}

/** The first self-screening pass among the codes. */
export function findHealthPass(barcodes: readonly ScannedBarcode[]): HealthPass | null {
  for (const { rawValue, format } of barcodes) {
    const token = passTokenFromText(rawValue)
    if (token && rawValue) return { token, raw: rawValue.trim(), format: format || null }
  }
  return null
}

/** Leaves a pass alone that is recorded already; a document that takes its place is captured. */
export function passOver() {
  tracking.donePassAt = performance.now()
  showHint(captureText('passDone'), 'warn')
}

/** Only the server can judge a pass: it goes to whoever listens, else on through the review. */
export function divertHealthPass({ token, raw, format }: HealthPass) {
  markTiming('healthPass')
  const isTaken = !emitAppEvent(HEALTH_PASS_EVENT, { token }, { cancelable: true })
  if (!isTaken) {
    dropHeldPrimary()
    showOwnDraft({
      source: 'barcode',
      category: 'other',
      docLabel: 'Health pass',
      confidence: 'unverified',
      rawFormat: format,
      rawPayload: raw,
      notes: ['Health pass QR. The pass screen checks it with the server.'],
    })
  }
  okFeedback()
}

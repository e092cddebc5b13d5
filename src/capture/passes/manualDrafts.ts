import { asTyped, ingestLiveMrz } from '@/recognition/fusion/captureSession'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import {
  type DocumentCategory,
  emptyIdentityDraft,
  type IdentityDraft,
} from '@/recognition/identityDraft'
import { readMrz } from '@/recognition/mrz/readMrz'
import { captureText } from '../captureText'
import { pauseCamera } from '../engine/camera'
import { beginDocument, currentScan, offerAsBase } from '../engine/documentScan'
import { cap } from '../engine/state'

/** A draft that no reader made. As the base it keeps its kind when the officer's edits are fused. */
export function ownDraft(given: Partial<IdentityDraft>): IdentityDraft {
  const draft = { ...emptyIdentityDraft(), fields: {}, session: cap.session, ...given }
  offerAsBase(draft)
  return draft
}

export function showOwnDraft(given: Partial<IdentityDraft>) {
  cap.draft = ownDraft(given)
  void pauseCamera()
}

/** An empty draft for the officer to fill: of a traveller without a document, or with any other. */
export function startManual(category: DocumentCategory = 'none') {
  const origin = category === 'none' ? 'none' : 'manual'
  beginDocument()
  showOwnDraft({
    category,
    source: origin,
    confidence: origin,
    docLabel: category === 'none' ? captureText('noDocument') : 'Typed by officer',
  })
}

/** False when the text holds no machine-readable zone. Its check digits count as if it were scanned. */
export function applyPastedMrz(text: string): boolean {
  const reading = readMrz(text)
  if (!reading) return false
  beginDocument()
  const { session } = currentScan()
  ingestLiveMrz(session, asTyped(reading))
  const fused = fuseSession(session)
  cap.draft = {
    ...fused,
    source: 'manual',
    notes: [...fused.notes, 'MRZ typed/pasted by officer.'],
  }
  void pauseCamera()
  return true
}

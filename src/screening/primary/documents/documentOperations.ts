import { passTokenFromText } from '@/recognition/passToken'
import { hapticSuccess } from '@/shell/plugins/haptics'
import type { CaptureState } from '../captureState'
import type { Steps } from '../form/stepOperations'
import type { Navigation } from '../navigation'
import { putDocumentOnForm } from './documentOnForm'
import { parsePastedDocument } from './pasted/pastedDocument'

export type Documents = ReturnType<typeof documentOperations>

export function documentOperations(
  state: CaptureState,
  { markStarted, clearFieldError, openStepWithGaps }: Steps,
  { openPassScanner }: Navigation,
  lookupReturningTraveller: () => Promise<void>,
) {
  function closePasteBox() {
    state.pasteOpen = false
    state.pasteText = ''
  }

  function readPastedText() {
    state.pasteError = ''
    const text = state.pasteText.trim()
    if (!text) {
      state.pasteError = 'Paste an MRZ line, QR payload, or a full name first.'
      return
    }
    const token = passTokenFromText(text)
    if (token) {
      closePasteBox()
      openPassScanner(token)
      return
    }
    const document = parsePastedDocument(text)
    if (document?.name) state.pendingDocument = document
    else {
      state.pasteError =
        'Could not find a name in that text. Paste either the two MRZ lines from a passport, ' +
        'a QR payload, or just the traveller name.'
    }
  }

  function applyScannedDocument(mode: 'SCAN' | 'PASTE' = 'PASTE') {
    const document = state.pendingDocument
    if (!document) return
    putDocumentOnForm(state.form, document, mode)
    state.scannedDocument = document
    state.pendingDocument = null
    closePasteBox()
    clearFieldError('name')
    hapticSuccess()
    markStarted()
    void openStepWithGaps()
    void lookupReturningTraveller()
  }

  return { readPastedText, applyScannedDocument }
}

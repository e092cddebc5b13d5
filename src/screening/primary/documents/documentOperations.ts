import { passTokenFromText } from '@/recognition/passToken'
import { truncateField } from '@/records/fieldLimits'
import { hapticSuccess } from '@/shell/plugins/haptics'
import type { CaptureState } from '../captureState'
import type { Steps } from '../form/stepOperations'
import { dropKnownContact } from '../knownTravellers/dropKnownContact'
import { nameKey } from '../knownTravellers/identityValues'
import type { Navigation } from '../navigation'
import { putDocumentOnForm, takeDocumentOffForm } from './documentOnForm'
import { parsePastedDocument } from './pasted/pastedDocument'
import type { ScannedDocument } from './scannedDocument'

export type Documents = ReturnType<typeof documentOperations>

/** A pasted name corrects the one on the form, and is no document of its own. */
const isNameAlone = ({ source, field_status }: ScannedDocument) =>
  source === 'TYPED' &&
  Object.entries(field_status).every(([field, status]) => field === 'name' || status === 'missing')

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
      void openPassScanner(token)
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

  /**
   * Whether a document is of another traveller than the last one, or than the typed name. Without a
   * name it may be the back of the last.
   */
  function isOfOther({ name }: ScannedDocument): boolean {
    const lastName = state.scannedDocument?.name || state.form.name
    return Boolean(name && lastName) && nameKey(name) !== nameKey(lastName)
  }

  /** Drops what the last documents told, and what earlier visits of their holder filled in. */
  function dropLastHolder() {
    takeDocumentOffForm(state.form, state.scannedDocument)
    dropKnownContact(state)
    state.returningTraveller = null
    state.scannedDocument = null
  }

  function takeOver(document: ScannedDocument, mode: 'SCAN' | 'PASTE') {
    const { form } = state
    const renames = isNameAlone(document)
    if (state.scannedDocument && renames) {
      form.name = truncateField(document.name, 'traveler_full_name') ?? form.name
      return
    }
    if (!renames && isOfOther(document)) dropLastHolder()
    putDocumentOnForm(form, document, mode)
    // The form took the sex of the first document that told one.
    state.scannedDocument = { ...document, sex: state.scannedDocument?.sex || document.sex }
  }

  function applyScannedDocument(mode: 'SCAN' | 'PASTE' = 'PASTE') {
    const document = state.pendingDocument
    if (!document) return
    takeOver(document, mode)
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

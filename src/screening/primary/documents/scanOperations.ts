import { watch } from 'vue'
import { readSession } from '@/records/access/session'
import { truncateField } from '@/records/fieldLimits'
import { logger } from '@/records/logger/logger'
import { oneDecimal } from '@/records/temperature'
import { t } from '@/shell/language/translate'
import { hapticSuccess } from '@/shell/plugins/haptics'
import { isOnline } from '@/shell/screen/isOnline'
import { dismissTour } from '@/shell/tours/tour'
import { castrelToast } from '@/shell/widgets/toasts'
import type { CaptureState } from '../captureState'
import { askWhoIsOnForm } from '../form/askWhoIsOnForm'
import { fillJourney } from '../form/carriedJourney'
import type { Steps } from '../form/stepOperations'
import { isJourneyOfPass } from '../journey/journeyAutofill'
import { nameKey } from '../knownTravellers/identityValues'
import type { Navigation } from '../navigation'
import { matchSelfScreening, passMatchPayload } from '../selfScreening/passMatch'
import { isDocScannerAvailable } from './docScanner'
import type { BoardingPassCapture, DocumentCaptureResult, IdentityCapture } from './documentCapture'
import type { Documents } from './documentOperations'
import { tellNothingTakenOver } from './nothingTakenOver'
import type { ScannedDocument } from './scannedDocument'

const TOAST_MS = 6000

/** The reference of the one self-screening pass made with a passport; empty without exactly one. */
async function tryPassMatch({ doc, mrz }: IdentityCapture): Promise<string> {
  const found = await matchSelfScreening(passMatchPayload(doc, mrz), readSession()?.id)
  return found?.match === 'one' ? found.public_ref : ''
}

export function scanOperations(
  state: CaptureState,
  { markStarted, typeInstead, openStepWithGaps }: Steps,
  { openPassScanner, openKnownPass }: Navigation,
  { applyScannedDocument }: Documents,
  lookupReturningTraveller: () => Promise<void>,
) {
  /** Passports that led to a pass, by its reference: it may turn out to be of no use. */
  const passports = new Map<string, ScannedDocument>()

  /** What the officer has found of the traveller on the form, a pass would not know. */
  const isExamined = () => state.form.temp !== '' || state.form.symptoms !== null

  /** Passes are made for the way in, so who leaves or passes through is screened by hand. */
  const mayHavePass = () =>
    isOnline.value && (state.form.direction ?? 'ENTRY') === 'ENTRY' && !isExamined()

  /** False where documents cannot be scanned. */
  async function showScanner(): Promise<boolean> {
    if (!(await isDocScannerAvailable())) return false
    dismissTour()
    state.scannerLoaded = true
    state.scannerOpen = true
    return true
  }

  async function openDocumentScanner() {
    if (state.scannerStarting) return
    state.scannerStarting = true
    try {
      if (!(await showScanner())) offerTyping()
    } finally {
      state.scannerStarting = false
    }
  }

  function offerTyping() {
    logger.warn('document scanner unavailable', {
      taxonomy: 'SCAN',
      source: 'scan:unavailable',
      extra: {
        screen: 'primary',
        native_version: null,
        native_build: null,
        ...logger.nativeInfo(),
      },
    })
    const advice =
      'Document scanning needs the latest app. Type the details for now, or install the latest ' +
      'app from the download page.'
    state.pasteOpen = true
    typeInstead()
    // It leaves the name field free, and goes once the officer follows it.
    const followed = new AbortController()
    const progress = () => [state.form.name, state.pasteText, state.activeStep]
    watch(progress, () => followed.abort(), { once: true })
    const { signal } = followed
    void castrelToast(t(advice), 'primary', { duration: TOAST_MS, position: 'bottom', signal })
  }

  async function onScanResult(result: DocumentCaptureResult | null) {
    if (!result) return
    state.scanSequence += 1
    const scan = state.scanSequence
    if (result.kind === 'health_pass') {
      await openPassScanner(result.token)
    } else if (result.kind === 'bcbp') {
      applyBoardingPass(result)
    } else {
      const reference = mayHavePass() ? await tryPassMatch(result) : ''
      // By now the officer may have another traveller, or be elsewhere.
      if (scan !== state.scanSequence) return
      if (reference && reference !== state.passGivenUp && mayHavePass()) {
        passports.set(reference, result.doc)
        return openKnownPass({ ref: reference })
      }
      takeOverScanned(result.doc)
    }
  }

  function takeOverScanned(doc: ScannedDocument) {
    state.pendingDocument = doc
    applyScannedDocument('SCAN')
  }

  /** Whether the form is begun, and not surely for the holder of the passport. */
  function mayBeOfOther(passport?: ScannedDocument) {
    const { name, temp, symptoms, _passport_doc_number: number } = state.form
    const holder = nameKey(name)
    if (holder && holder === nameKey(passport?.name)) return false
    return Boolean(name || number || temp) || symptoms !== null
  }

  /**
   * Goes on with the traveller of a pass that is not used, from the passport that led to it and the
   * temperature that was taken at the pass.
   */
  async function recordByHand(reference: string, celsius: string) {
    const passport = passports.get(reference)
    const bringsSomething = Boolean(celsius || passport)
    if (bringsSomething && mayBeOfOther(passport) && !(await askWhoIsOnForm(state))) return
    state.passGivenUp = reference
    if (celsius) {
      state.form.temp = oneDecimal(Number(celsius))
      markStarted()
    }
    if (passport) takeOverScanned(passport)
  }

  function applyBoardingPass(pass: BoardingPassCapture) {
    const { journey, form, passFilled: before } = state
    state.started = true
    void openStepWithGaps()
    state.boardingPasses.push(pass)
    fillJourney(state)
    const { origin, conveyanceId } = state.passFilled
    const isTold = origin !== before.origin || conveyanceId !== before.conveyanceId
    const name = form.name ? null : truncateField(pass.name, 'traveler_full_name')
    if (name) form.name = name
    if (name || isTold) {
      hapticSuccess()
      markStarted()
    } else if (!isJourneyOfPass(journey, pass, form.direction)) {
      tellNothingTakenOver()
    }
    void lookupReturningTraveller()
  }

  return { showScanner, openDocumentScanner, onScanResult, recordByHand, passports }
}

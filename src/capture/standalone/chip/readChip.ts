/*
 * Runs one chip read at a time: it checks that NFC and the key allow it, stops the camera, opens
 * the listeners and starts the reader, which then reports through events. Those events update the
 * chip state, and a result or late extras also update the draft. A refused key leads to the next
 * look-alike number, a lost or slow chip to waiting again, and other errors, save a failed face,
 * to giving up. The shared chipRun holds the current key, the variants left and the timers.
 */
import { ingestChip } from '@/recognition/fusion/captureSession'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { errorText } from '@/records/logger/errorText'
import { captureText } from '../../captureText'
import { idleChip } from '../../engine/chipProgress'
import { cancelChipTimers, chipListeners, chipRun, setChip } from '../../engine/chipRun'
import { currentScan } from '../../engine/documentScan'
import { warnFeedback } from '../../engine/feedback'
import { quietly } from '../../engine/quietly'
import { cap } from '../../engine/state'
import { awaitEnrichment } from '../../passes/liveZone'
import { refreshDraft } from '../../passes/refreshDraft'
import { DocScanner } from '../../scanner/docScanner'
import { EPassport, type EPassportEvents } from '../../scanner/ePassport'
import { capApp } from '../../settings/captureApp'
import { chipKeyOf, chipKeyProven, keyVariants } from './chipKey'
import { onChipResult } from './chipResult'
import { quirksFor } from './quirks'

type ChipError = EPassportEvents['nfcError']

const FIRST_ADVICE_MS = 8000
const SECOND_ADVICE_MS = 20_000

export const chipHintText = () => captureText('chipHoldCover')

/** Waits for the officer to hold the phone against the document. The draft stands, whatever fails. */
export async function readChip(draft: IdentityDraft) {
  if (!capApp.nfc.supported) {
    return setChip({ state: 'unsupported', message: captureText('chipNoNfc') })
  }
  const scan = currentScan()
  const status = await quietly(EPassport.getStatus())
  // The scan may end while the status is awaited, and a late answer must not be written over the
  // state of the next one.
  if (scan.ended) return
  if (!status?.enabled) return setChip({ state: 'disabled', message: captureText('chipNfcOff') })
  if (!chipKeyProven(draft)) return fail('key-unproven', captureText('chipNeedsMrz'))

  const quirks = quirksFor(status.manufacturer, status.model)
  // This new object also serves as the token of the read. The steps below compare it by identity,
  // so a read that was replaced goes no further, even if the new key holds equal values.
  const key = { ...chipKeyOf(draft), ...(quirks && { quirks }) }
  chipRun.key = key
  chipRun.variants = keyVariants(draft)
  const message = chipHintText()
  cap.nfc = { ...idleChip(), state: 'arming', stage: 'arming', message, diag: null, tagSeen: false }

  await awaitEnrichment()
  // The key is compared again before each step because every await gives another read the chance
  // to take over. Listeners open before the reader starts so that no early event is missed.
  if (chipRun.key === key) await stopCamera()
  if (chipRun.key === key) await chipListeners.open(listenToChip)
  if (chipRun.key === key) await startRead(key.documentNumber)
  if (chipRun.key === key) armAdvice()
}

function fail(code: string, message: string) {
  setChip({ state: 'error', message, error: { code, message } })
}

/** Many phones cannot read a chip while their camera runs. */
async function stopCamera() {
  if (!cap.running || chipRun.cameraStopped) return
  // Set only when the stop succeeded. A failure is swallowed, and the read goes on with the camera
  // as it is.
  chipRun.cameraStopped = (await quietly(DocScanner.stop().then(() => true))) ?? false
}

async function startRead(documentNumber: string) {
  const { key } = chipRun
  if (!key) return
  const readFace = capApp.settings.readChipFace
  try {
    // The number given here overrides the one in the key, so a look-alike is tried with the same
    // dates and quirks while the token stays the same.
    await EPassport.startRead({ ...key, documentNumber, readFace, readExtras: true })
    if (chipRun.key === key) setChip({ state: 'armed' })
  } catch (error) {
    if (chipRun.key === key) fail('read-failed', errorText(error))
  }
}

/**
 * Earlier timers are cancelled so that the count starts anew: after a chip lost at 10 seconds,
 * advice comes at 18 and 30.
 */
function armAdvice() {
  cancelChipTimers()
  setChip({ armedAt: Date.now() })
  // State and text are evaluated when the timer fires. A read that failed or found a chip
  // meanwhile stays undisturbed, and the second advice can use the latest diagnosis.
  const advise = (advice: () => string) => {
    if (cap.nfc.state === 'armed' && !cap.nfc.tagSeen) setChip({ message: advice() })
  }
  chipRun.timers = [
    setTimeout(advise, FIRST_ADVICE_MS, () => captureText('chipNoTag8')),
    setTimeout(advise, SECOND_ADVICE_MS, whyNoChip),
  ]
}

function whyNoChip() {
  const { diag } = cap.nfc
  // Compared with false on purpose: a missing diagnosis does not mean that NFC is off.
  if (diag?.enabled === false) return captureText('chipNfcOff')
  return captureText(diag?.readerOptionEnabled === false ? 'chipReaderOff' : 'chipNoTag20')
}

const listenToChip = () => [
  EPassport.addListener('nfcProgress', onProgress),
  EPassport.addListener('nfcDiag', diag => setChip({ diag: { ...diag } })),
  EPassport.addListener('nfcResult', onChipResult),
  EPassport.addListener('nfcFace', onFace),
  EPassport.addListener('nfcExtras', onExtras),
  EPassport.addListener('nfcDone', () => setChip({ state: 'done', percent: 100 })),
  EPassport.addListener('nfcError', onError),
]

function onProgress({ percent, message, stage }: EPassportEvents['nfcProgress']) {
  // Any stage but 'armed' moves the state to 'reading', which also silences the advice.
  setChip({ percent, message, stage, ...(stage !== 'armed' && { state: 'reading' }) })
  if (stage !== 'tag') return
  setChip({ tagSeen: true })
  warnFeedback() // The cue to hold still.
}

function onFace(face: EPassportEvents['nfcFace']) {
  setChip({ face })
  // The whole face event stays in the chip state too, because its MIME type is needed to show the
  // picture.
  if (cap.draft && face.base64) cap.draft = { ...cap.draft, faceBase64: face.base64 }
}

function onExtras(extras: EPassportEvents['nfcExtras']) {
  setChip({ extras })
  // Before the result there is nothing to combine extras with; they wait in the chip state, where
  // the result handler picks them up.
  if (!cap.nfc.result) return
  ingestChip(currentScan().session, cap.nfc.result, extras)
  refreshDraft()
}

function chipErrorText({ code, message = '', resumeAt = 0 }: ChipError): string {
  if (code === 'chip-slow') return captureText('chipSlow')
  if (code === 'tag-lost') return captureText('chipTagLost')
  return code === 'dg2-failed' && resumeAt > 0 ? captureText('chipFaceResume') : message
}

async function onError(error: ChipError) {
  const { code } = error
  // Every error counts as an attempt, not only a refused key. The message is set first because
  // giving up below reuses it.
  setChip({ error, attempts: cap.nfc.attempts + 1, message: chipErrorText(error) })
  if (code === 'access-denied') return tryNextKey()
  if (code === 'tag-lost' || code === 'chip-slow') {
    // Clearing tagSeen is needed for the advice to show again.
    setChip({ state: 'armed', tagSeen: false })
    armAdvice()
  } else if (code !== 'dg2-failed') {
    // Without the face, what has been read still stands.
    giveUp(cap.nfc.message)
  }
}

async function tryNextKey() {
  // Taking the variant off the list keeps it from being tried twice and bounds the retries. With
  // three variants, the first retry reports 2 left.
  const variant = chipRun.variants.shift()
  if (!variant) {
    return giveUp(
      'Chip rejected every key variant — edit document no. / DOB / expiry below and retry, or continue with the OCR read.',
    )
  }
  setChip({ message: `Key rejected — retrying with ${variant} (${chipRun.variants.length} left)` })
  // A failed stop is ignored, and the next number is tried anyway.
  await quietly(EPassport.stopRead())
  await startRead(variant)
}

function giveUp(message: string) {
  setChip({ state: 'error', message })
  warnFeedback()
}

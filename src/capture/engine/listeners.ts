/*
 * Connects the scanner's events to their handlers. Readings and live guidance pass through
 * inSession, which drops them unless the camera runs, the current scan is open and the session
 * fits. startScanner opens these listeners before it starts the camera, and the shutdown closes
 * them after the camera has stopped.
 */
import { emitAppEvent } from '@/records/appEvents'
import { captureText } from '../captureText'
import { onOutline, onPartialMrz, onQuality, onText } from '../guidance/liveGuidance'
import { onBarcode, onExtendedText } from '../passes/liveReadings'
import { onLiveMrz } from '../passes/liveZone'
import { DocScanner } from '../scanner/docScanner'
import type { DocScannerEvents } from '../scanner/scannerTypes'
import { onCameraError, onCameraRecovered } from './camera'
import { currentScan } from './documentScan'
import { SHUTTER_EVENT } from './events'
import { showHint } from './hints'
import { cap } from './state'

export const HOT_FROM = 3

/** Drops what the camera saw of an earlier traveller. */
function inSession<Event extends { session?: string | null }>(handle: (event: Event) => void) {
  return (event: Event) => {
    // Only two known ids that differ count as another session; an event without an id is let
    // through.
    const isOfAnother = event.session && cap.session && event.session !== cap.session
    if (cap.running && !currentScan().ended && !isOfAnother) handle(event)
  }
}

function onProgress({ stable, needed }: DocScannerEvents['mrzProgress']) {
  cap.progress = { stable, needed }
}

function onThermal({ status }: DocScannerEvents['thermal']) {
  cap.thermal = status
  // Milder heat is only recorded in cap.thermal.
  if (status < HOT_FROM) return
  cap.torch = false
  showHint(captureText('thermalWarning'), 'warn')
}

/**
 * Each call registers a new set and returns the registrations for the subscription to close. The
 * last four are not wrapped in inSession, as they concern the device and not a traveller; a camera
 * error may also come before cap.running is set.
 */
export const listenToScanner = () => [
  DocScanner.addListener('mrz', inSession(onLiveMrz)),
  DocScanner.addListener('mrzPartial', inSession(onPartialMrz)),
  DocScanner.addListener('mrzProgress', inSession(onProgress)),
  DocScanner.addListener('ocrText', inSession(onText)),
  DocScanner.addListener('ocrExtended', inSession(onExtendedText)),
  DocScanner.addListener('barcode', inSession(onBarcode)),
  DocScanner.addListener('quality', inSession(onQuality)),
  DocScanner.addListener('docQuad', inSession(onOutline)),
  DocScanner.addListener('thermal', onThermal),
  DocScanner.addListener('volumeKey', () => emitAppEvent(SHUTTER_EVENT)),
  DocScanner.addListener('cameraError', onCameraError),
  DocScanner.addListener('cameraRecovered', onCameraRecovered),
]

import { Capacitor } from '@capacitor/core'
import { shallowRef } from 'vue'
import { canOpenCamera } from '@/shell/plugins/cameraStream'
import { createCameraScanner } from './camera/cameraScanner'
import { cameralessScanner } from './fallbacks'
import { nativePlugin } from './nativePlugin'
import type { DocScannerPlugin } from './scannerTypes'

const native = nativePlugin<DocScannerPlugin>('DocScanner')

/** A native scanner draws its preview under the page, which must then be see-through. */
export const isPreviewUnderPage = native !== null

/** What the scan screen shows in a video element while our own scanner has the camera. */
export const previewStream = shallowRef<MediaStream | null>(null)

function ownScanner() {
  const canRead = canOpenCamera() && typeof OffscreenCanvas === 'function'
  return canRead ? createCameraScanner(stream => (previewStream.value = stream)) : cameralessScanner
}

export const DocScanner: DocScannerPlugin = native ?? ownScanner()

/** The address under which the page can show a picture of the scanner. */
export function pictureAddress(path: string, version?: number): string {
  // Each of our own pictures has an address of its own, which a query would break.
  if (/^(blob|data):/.test(path)) return path
  const address = Capacitor.convertFileSrc(path.startsWith('file://') ? path : `file://${path}`)
  return version === undefined ? address : `${address}?v=${version}`
}

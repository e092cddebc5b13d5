import { Capacitor } from '@capacitor/core'
import { canOpenCamera } from '@/shell/plugins/cameraStream'

// The form asks these at its start, so nothing of the scanner may be imported here for good.

/** Whether there is a native document scanner, or a camera for our own. */
export async function isDocScannerAvailable(): Promise<boolean> {
  if (canOpenCamera()) return true
  try {
    return Capacitor.isNativePlatform() && Capacitor.isPluginAvailable('DocScanner')
  } catch {
    return false // A runtime that cannot even tell has no scanner to offer.
  }
}

/** Ends the camera session, whoever began it. */
export async function stopScanner() {
  const engine = await import('@/capture/engine/controller')
  await engine.stopScanner()
}

import { Capacitor } from '@capacitor/core'

/** Whether this phone's build has the native document scanner. */
export async function isDocScannerAvailable(): Promise<boolean> {
  try {
    return Capacitor.isNativePlatform() && Capacitor.isPluginAvailable('DocScanner')
  } catch {
    return false // A runtime that cannot even tell has no scanner to offer.
  }
}

/** Ends the camera session. The scanner itself is not part of the application yet. */
export async function stopScanner() {}

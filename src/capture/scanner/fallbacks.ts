import type { DocScannerPlugin, ListenerHandle } from './scannerTypes'

export async function doNothing() {}

/** For a stand-in that never has anything to tell. */
export async function addSilentListener(): Promise<ListenerHandle> {
  return { remove: doNothing }
}

export const failWith = (message: string) => () => Promise.reject(new Error(message))

const noCamera = failWith('camera-unavailable-on-web')

/** Where there is no camera: the scan screen opens without a picture, for typing and pasting. */
export const cameralessScanner: DocScannerPlugin = {
  start: async () => ({ torch: false }),
  stop: doNothing,
  pause: doNothing,
  resume: doNothing,
  setMode: doNothing,
  setTorch: doNothing,
  focusAt: doNothing,
  startSession: async () => ({ session: `web-${Date.now()}` }),
  endSession: doNothing,
  capture: noCamera,
  ocrImage: async () => ({ text: '', lines: [], mrz: null, barcodes: [], extendedPending: false }),
  processDocument: noCamera,
  discard: async () => ({ deleted: 0 }),
  getAnalysisRate: noCamera,
  addListener: addSilentListener,
}

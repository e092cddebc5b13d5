interface DetectedCode {
  rawValue: string
  boundingBox: DOMRectReadOnly
}

interface Detector {
  detect(source: CanvasImageSource): Promise<DetectedCode[]>
}

declare global {
  var BarcodeDetector:
    | { new (options: { formats: string[] }): Detector; getSupportedFormats(): Promise<string[]> }
    | undefined
}

const QR = 'qr_code'

function newDetector() {
  try {
    return globalThis.BarcodeDetector ? new globalThis.BarcodeDetector({ formats: [QR] }) : null
  } catch {
    return null
  }
}

/** The web view's own detector, where it has one. One that fails is never asked again. */
export function createBuiltInDetector(isWanted: boolean) {
  let detector = isWanted ? newDetector() : null

  async function dropUnlessForQr() {
    try {
      const formats = await globalThis.BarcodeDetector?.getSupportedFormats()
      if (!formats?.includes(QR)) detector = null
    } catch {
      // One that will not tell may work all the same.
    }
  }

  async function detect(source: CanvasImageSource) {
    try {
      return (await detector?.detect(source))?.[0] ?? null
    } catch {
      detector = null
      return null
    }
  }

  return { dropUnlessForQr, detect, isInUse: () => detector !== null }
}

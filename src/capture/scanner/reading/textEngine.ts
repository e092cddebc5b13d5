import modelUrl from '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz?url'
import { gunzipSync } from 'fflate'
import { createOCREngine, type OCREngine } from 'tesseract-wasm'
import wasmUrl from 'tesseract-wasm/dist/tesseract-core.wasm?url'
import type { OcrBox } from '@/recognition/ocrLine'

const GZIP_MARK = 0x1f
/** Text anywhere on the page, in no order: a document has fields, not paragraphs. */
const SPARSE_TEXT = '11'

async function fetchBytes(url: string) {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`No file at ${url}`)
  return new Uint8Array(await response.arrayBuffer())
}

async function createEngine() {
  const [wasmBinary, model] = await Promise.all([fetchBytes(wasmUrl), fetchBytes(modelUrl)])
  const created = await createOCREngine({ wasmBinary })
  // Some servers unpack the file on its way.
  created.loadModel(model[0] === GZIP_MARK ? gunzipSync(model) : model)
  created.setVariable('tessedit_pageseg_mode', SPARSE_TEXT)
  created.setVariable('tessedit_do_invert', '0')
  created.setVariable('user_defined_dpi', '250')
  return created
}

let engine: OCREngine | undefined

export async function loadTextEngine() {
  engine ??= await createEngine()
  return engine
}

/** The lines of Latin print on an upright page, as the engine sees them. */
export async function recogniseLines(page: ImageData): Promise<OcrBox[]> {
  const engine = await loadTextEngine()
  try {
    engine.loadImage(page)
    return engine.getTextBoxes('line').map(({ text, confidence, rect }) => ({
      text: text.trim(),
      x: rect.left,
      y: rect.top,
      w: rect.right - rect.left,
      h: rect.bottom - rect.top,
      confidence,
      script: 'Latin',
      engine: 'tesseract',
    }))
  } finally {
    engine.clearImage()
  }
}

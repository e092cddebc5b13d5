import modelUrl from '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz?url'
import { gunzipSync } from 'fflate'
import { createOCREngine, type OCREngine, type TextItem } from 'tesseract-wasm'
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

/** Words of one column stand closer than this many heights of their line. */
const COLUMN_GAP = 1.5

/** The engine takes what stands in two columns for one line. */
function columnsOf({ rect }: TextItem, words: TextItem[]): TextItem[][] {
  const widest = COLUMN_GAP * (rect.bottom - rect.top)
  const columns: TextItem[][] = []
  for (const word of words) {
    const column = columns.at(-1)
    const before = column?.at(-1)
    if (column && before && word.rect.left - before.rect.right < widest) column.push(word)
    else columns.push([word])
  }
  return columns
}

function boxOf(words: TextItem[], { rect }: TextItem): OcrBox {
  const x = Math.min(...words.map(word => word.rect.left))
  return {
    text: words.map(({ text }) => text.trim()).join(' '),
    x,
    y: rect.top,
    w: Math.max(...words.map(word => word.rect.right)) - x,
    h: rect.bottom - rect.top,
    confidence: words.reduce((sum, { confidence }) => sum + confidence, 0) / words.length,
    script: 'Latin',
    engine: 'tesseract',
  }
}

/** The lines of Latin print on an upright page, each column by itself. */
export async function recogniseLines(page: ImageData): Promise<OcrBox[]> {
  const engine = await loadTextEngine()
  try {
    engine.loadImage(page)
    const lines = engine.getTextBoxes('line')
    const words = engine.getTextBoxes('word').filter(({ text }) => text.trim())
    return lines.flatMap(line => {
      const wordCount = line.text.match(/\S+/g)?.length ?? 0
      return columnsOf(line, words.splice(0, wordCount)).map(column => boxOf(column, line))
    })
  } finally {
    engine.clearImage()
  }
}

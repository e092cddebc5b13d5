import {
  prepareZXingModule,
  purgeZXingModule,
  type ReadResult,
  readBarcodes,
} from 'zxing-wasm/reader'
import wasmUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'

/** Our names of the kinds of code that travel documents carry, and the decoder's. @english */
const SYMBOLOGIES = [
  ['QR_CODE', 'QRCode'],
  ['PDF417', 'PDF417'],
  ['AZTEC', 'Aztec'],
  ['DATA_MATRIX', 'DataMatrix'],
  ['CODE_128', 'Code128'],
  ['CODE_39', 'Code39'],
  ['ITF', 'ITF'],
] as const

export type CodeFormat = (typeof SYMBOLOGIES)[number][0]

type Point = { x: number; y: number }

export interface ReadCode {
  format: CodeFormat
  text: string
  bytes: Uint8Array
  /** In pixels of the picture. */
  position: { topLeft: Point; topRight: Point; bottomRight: Point; bottomLeft: Point }
}

/** RGBA, row by row. */
export type Pixels = Pick<ImageData, 'data' | 'width' | 'height'>

let loading: Promise<unknown> | undefined

/**
 * Loads the decoder from our own build, in a page or in a worker; left to itself it would ask a
 * foreign server. After a failure the next call tries again.
 */
export async function loadCodeReader(): Promise<void> {
  loading ??= prepareZXingModule({
    overrides: { locateFile: () => wasmUrl },
    fireImmediately: true,
  })
  try {
    await loading
  } catch (error) {
    loading = undefined
    purgeZXingModule()
    throw error
  }
}

/** A PDF417 whose repair used up its error correction has nothing left to show a wrong repair. */
function isChecked({ symbology, extra }: ReadResult) {
  return symbology !== 'PDF417' || !/"UEC":0(\.0+)?[,}]/.test(extra)
}

/** The codes in a picture, any way up, dark on light or light on dark. */
export async function readCodes(pixels: Pixels, only?: CodeFormat): Promise<ReadCode[]> {
  await loadCodeReader()
  const wanted = SYMBOLOGIES.filter(([format]) => !only || format === only)
  const { data, width, height } = pixels
  const results = await readBarcodes(
    { data, width, height, colorSpace: 'srgb' },
    {
      formats: wanted.map(([, symbology]) => symbology),
      // The default spells control characters out, and licences part their fields with those.
      textMode: 'Plain',
      // Stripes without a check digit are found in any pattern, but hardly on many lines alike.
      minLineCount: 4,
      maxNumberOfSymbols: only ? 1 : 4,
    },
  )
  return results.filter(isChecked).flatMap(({ symbology, text, bytes, position }) => {
    const [format] = wanted.find(([, name]) => name === symbology) ?? []
    return format ? [{ format, text, bytes, position }] : []
  })
}

/*
 * Builds pictures of documents as SVG text: small functions return fragments of markup, and
 * `sheet` joins them into one complete picture, where later fragments cover earlier ones. The zone
 * font and the barcode writer's WebAssembly are read from disk, and the font travels inside the
 * picture. Drawing a code is the one asynchronous step, so a caller awaits it while it lists its
 * fragments.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, type WriterOptions, writeBarcode } from 'zxing-wasm/writer'

const ZONE_FONT = new URL('../../src/capture/scanner/zone/OCRB.otf', import.meta.url)
const WRITER = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')

/** A picture that stands on its own. Its measures are tenths of a millimetre. */
export function sheet(width: number, height: number, paper: string, content: string[]) {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"
    viewBox="0 0 ${width} ${height}" font-family="Arial, Helvetica, sans-serif" fill="#16181d">
    <rect width="${width}" height="${height}" rx="26" fill="${paper}"/>${content.join('')}</svg>`
}

export function text(x: number, y: number, size: number, words: string, attributes = '') {
  // The ampersand goes first: done second, it would turn the `&lt;` made from a zone's `<` into
  // `&amp;lt;`. `attributes` is markup already and goes in as it is.
  const escaped = words.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
  return `<text x="${x}" y="${y}" font-size="${size}" ${attributes}>${escaped}</text>`
}

export const heading = (x: number, y: number, words: string, colour: string) =>
  text(x, y, 36, words, `font-weight="bold" fill="${colour}"`)

/** A value under its label. */
export function field(x: number, y: number, label: string, value: string) {
  return text(x, y, 21, label, 'fill="#3d4a5c"') + text(x, y + 37, 31, value, 'font-weight="bold"')
}

/** The fine waves that documents have behind their print. */
export function waves(width: number, height: number, colour: string) {
  // The first arc spans 60 and each `t` mirrors it for another 60: a width of 1250 gives 19 arcs,
  // from x 30 to 1170. Below a width of 120 the repeat count is negative, which throws.
  const wave = `q 30 -26 60 0${' t 60 0'.repeat(Math.floor(width / 60) - 2)}`
  const rows = Array.from({ length: height / 14 - 3 }, (_, row) => `M 30 ${35 + row * 14} ${wave}`)
  return `<path d="${rows.join(' ')}" fill="none" stroke="${colour}" stroke-width="1.2"/>`
}

export function portrait(x: number, y: number, width: number) {
  return `<g transform="translate(${x} ${y}) scale(${width / 100})" fill="#8e9bab">
    <rect width="100" height="128" rx="4" fill="#d7dde5"/><circle cx="50" cy="50" r="24"/>
    <path d="M 8 128 a 42 46 0 0 1 84 0 z"/></g>`
}

/** Machine-readable lines, ten characters to the inch, the first standing on `y`. */
export function zone(x: number, y: number, lineHeight: number, lines: string[]) {
  const font = readFileSync(ZONE_FONT).toString('base64')
  // `textLength` holds the pitch whatever the font's own advance is: 44 characters are set 44 ×
  // 25.4 = 1117.6 wide.
  const rows = lines.map((line, row) =>
    text(
      x,
      y + row * lineHeight,
      35,
      line,
      `font-family="Zone" textLength="${line.length * 25.4}"`,
    ),
  )
  return `<style>@font-face { font-family: Zone; src: url(data:font/otf;base64,${font}) }</style>
    ${rows.join('')}`
}

type Box = [x: number, y: number, width: number, height: number]

let isWriterPrepared = false

/** A code that fills the box; the paper around it is its quiet zone. */
export async function code(format: WriterOptions['format'], payload: string, box: Box) {
  if (!isWriterPrepared) {
    // `Uint8Array.from` copies the bytes, so `.buffer` holds the file and nothing else; a Node
    // Buffer may be a view into a larger one. This must come before the first `writeBarcode`, and
    // the flag is set before any await, so codes drawn at the same time prepare the module once.
    prepareZXingModule({ overrides: { wasmBinary: Uint8Array.from(readFileSync(WRITER)).buffer } })
    isWriterPrepared = true
  }
  const { symbol, error } = await writeBarcode(payload, { format })
  if (error) throw new Error(error)
  // A zero is a dark module and becomes a unit square; in a symbol 21 wide, index 23 lands in
  // column 2 of row 1. The two scales below then stretch the symbol to the box, each direction by
  // itself.
  const modules = Array.from(symbol.data, (shade, at) =>
    shade ? '' : `M${at % symbol.width} ${Math.floor(at / symbol.width)}h1v1h-1z`,
  )
  const [x, y, width, height] = box
  const scale = `${width / symbol.width} ${height / symbol.height}`
  return `<path transform="translate(${x} ${y}) scale(${scale})" d="${modules.join('')}"/>`
}

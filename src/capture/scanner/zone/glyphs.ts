/// <reference lib="webworker" />
import { newSurface } from '../reading/surface'
import fontUrl from './OCRB.otf?url'

declare const self: DedicatedWorkerGlobalScope

/** A patch is the picture of one character's place; its width is the pitch of the line. */
export const PATCH_WIDTH = 14
export const PATCH_HEIGHT = 22
export const PATCH_SIZE = PATCH_WIDTH * PATCH_HEIGHT

export const CHARACTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789<'

/** The patch of each character, at one degree of blur. */
export type Typeface = ReadonlyMap<string, Float32Array>

export interface Typefaces {
  /** The one to search with. */
  plain: Typeface
  all: Typeface[]
}

const BLURS = [0.6, 1, 1.5, 2]
const PLAIN_BLUR = 1
const OVERSAMPLING = 4

/** Gives a patch the mean 0 and the length 1, so that light and contrast no longer matter. */
export function normalise(patch: Float32Array): Float32Array {
  let sum = 0
  let squares = 0
  for (let at = 0; at < PATCH_SIZE; at += 1) {
    const value = patch[at] ?? 0
    sum += value
    squares += value * value
  }
  const mean = sum / PATCH_SIZE
  const scale = 1 / Math.sqrt(Math.max(1e-3, squares - sum * mean))
  for (let at = 0; at < PATCH_SIZE; at += 1) patch[at] = ((patch[at] ?? 0) - mean) * scale
  return patch
}

/** Of two normalised patches: 1 when they are alike. */
export function correlation(a: Float32Array, b: Float32Array | undefined): number {
  if (!b) return 0
  let sum = 0
  for (let at = 0; at < PATCH_SIZE; at += 1) sum += (a[at] ?? 0) * (b[at] ?? 0)
  return sum
}

function drawGlyph(character: string): Float32Array {
  const [width, height] = [PATCH_WIDTH * OVERSAMPLING, PATCH_HEIGHT * OVERSAMPLING]
  const large = newSurface(width, height)
  large.font = '100px Zone'
  large.font = `${(100 * width) / large.measureText('<').width}px Zone`
  large.textAlign = 'center'
  const baseline = (height + large.measureText('H').actualBoundingBoxAscent) / 2
  large.fillText(character, width / 2, baseline)

  const { data } = large.getImageData(0, 0, width, height)
  const glyph = new Float32Array(PATCH_SIZE)
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    const row = Math.floor(pixel / width / OVERSAMPLING)
    const at = row * PATCH_WIDTH + Math.floor((pixel % width) / OVERSAMPLING)
    glyph[at] = (glyph[at] ?? 0) + (data[pixel * 4 + 3] ?? 0)
  }
  return glyph
}

function blurred(glyph: Float32Array, sigma: number): Float32Array {
  const weights = Array.from({ length: 7 }, (_, far) => Math.exp(-(far ** 2) / (2 * sigma ** 2)))
  const along = (from: Float32Array, stride: number, length: number) =>
    from.map((_, at) => {
      const position = Math.floor(at / stride) % length
      let sum = 0
      for (let step = Math.max(-6, -position); step <= 6 && position + step < length; step += 1)
        sum += (from[at + step * stride] ?? 0) * (weights[Math.abs(step)] ?? 0)
      return sum
    })
  return along(along(glyph, 1, PATCH_WIDTH), PATCH_WIDTH, PATCH_HEIGHT)
}

/** Draws the characters of machine-readable zones from their font, sharp to blurred. */
export async function drawTypefaces(): Promise<Typefaces> {
  self.fonts.add(await new FontFace('Zone', `url(${fontUrl})`).load())
  const glyphs = Array.from(CHARACTERS, name => ({ name, glyph: drawGlyph(name) }))
  const typefaceAt = (blur: number): Typeface =>
    new Map(glyphs.map(({ name, glyph }) => [name, normalise(blurred(glyph, blur))]))
  return { plain: typefaceAt(PLAIN_BLUR), all: BLURS.map(typefaceAt) }
}

import type { Pixels } from '@/shell/plugins/codeReader'

const PREPROCESS_AFTER_MS = 2000
const ACCUMULATE_AFTER_MS = 4000
const SLOT_MS = 350
const AVERAGED_FRAMES = 3
/** How far below the mean of its tile a pixel may lie and still be paper. */
const THRESHOLD_MARGIN = 4

/** One byte a pixel. Writing to it rounds halves to even. */
type Grey = Uint8ClampedArray
type Size = Pick<Pixels, 'width' | 'height'>
/** Changes the grey image that it is given. */
type GreyPass = (grey: Grey, size: Size) => void

export function greyAt(data: Pixels['data'], pixel: number) {
  const at = pixel * 4
  return (299 * (data[at] ?? 0) + 587 * (data[at + 1] ?? 0) + 114 * (data[at + 2] ?? 0)) / 1000
}

function toGrey(
  { data, width, height }: Pixels,
  grey: Grey = new Uint8ClampedArray(width * height),
) {
  for (let pixel = 0; pixel < grey.length; pixel += 1) grey[pixel] = greyAt(data, pixel)
  return grey
}

function blankFrame({ width, height }: Size): Pixels {
  return { data: new Uint8ClampedArray(width * height * 4), width, height }
}

/** Paints the mean of up to three grey images into a frame. */
function fromGrey(greys: Grey[], frame: Pixels) {
  // Whole pixels, by the sum of their greys: one write each, and no division.
  const shades = new Uint8ClampedArray(4 * 256 * greys.length).map((_, at) =>
    at % 4 === 3 ? 255 : Math.floor(at / 4) / greys.length,
  )
  const palette = new Int32Array(shades.buffer)
  const pixels = new Int32Array(frame.data.buffer)
  const [first, second, third] = greys
  for (let at = 0; at < pixels.length; at += 1) {
    pixels[at] = palette[(first?.[at] ?? 0) + (second?.[at] ?? 0) + (third?.[at] ?? 0)] ?? 0
  }
  return frame
}

const thresholdGrey: GreyPass = (grey, { width, height }) => {
  const block = Math.max(16, Math.floor(Math.min(width, height) / 12))

  function thresholdTile(left: number, right: number, top: number, bottom: number) {
    let sum = 0
    for (let row = top * width; row < bottom * width; row += width) {
      for (let at = row + left; at < row + right; at += 1) sum += grey[at] ?? 0
    }
    const threshold = sum / ((right - left) * (bottom - top)) - THRESHOLD_MARGIN
    for (let row = top * width; row < bottom * width; row += width) {
      for (let at = row + left; at < row + right; at += 1) {
        grey[at] = (grey[at] ?? 0) > threshold ? 255 : 0
      }
    }
  }

  for (let top = 0; top < height; top += block) {
    for (let left = 0; left < width; left += block) {
      thresholdTile(left, Math.min(left + block, width), top, Math.min(top + block, height))
    }
  }
}

const equaliseGrey: GreyPass = grey => {
  const cdf = new Uint32Array(256)
  for (let at = 0; at < grey.length; at += 1) {
    const level = grey[at] ?? 0
    cdf[level] = (cdf[level] ?? 0) + 1
  }
  for (let level = 1; level < 256; level += 1) {
    cdf[level] = (cdf[level] ?? 0) + (cdf[level - 1] ?? 0)
  }
  const cdfMin = cdf.find(count => count > 0) ?? 0
  const range = Math.max(1, grey.length - cdfMin)
  const levels = Uint8ClampedArray.from(cdf, count => Math.round(((count - cdfMin) * 255) / range))
  for (let at = 0; at < grey.length; at += 1) grey[at] = levels[grey[at] ?? 0] ?? 0
}

const asNewFrame = (change: GreyPass) => (frame: Pixels) => {
  const grey = toGrey(frame)
  change(grey, frame)
  return fromGrey([grey], blankFrame(frame))
}

/** Black and white by the brightness of each tile, which takes shadows away. */
export const adaptiveThreshold = asNewFrame(thresholdGrey)

/** Spreads the shades of a flat picture over the whole range. */
export const equalise = asNewFrame(equaliseGrey)

const RAW = { mode: 'raw', change: null }
const ROTATION = [
  RAW,
  { mode: 'threshold', change: thresholdGrey },
  { mode: 'equalise', change: equaliseGrey },
]

/** Prepares frames ever harder the longer nothing is read. Each pass overwrites the one before. */
export function createPasses() {
  let accum: Grey[] = []
  let output = blankFrame({ width: 0, height: 0 })
  let spare: Grey | undefined

  function passOf(frame: Pixels, failMs: number) {
    const slot = failMs > PREPROCESS_AFTER_MS ? Math.floor(failMs / SLOT_MS) : 0
    const { mode, change } = ROTATION[slot % ROTATION.length] ?? RAW
    const isAccumulating = failMs > ACCUMULATE_AFTER_MS
    if (!change && !isAccumulating) return { pass: frame, mode, isAveraged: false }

    if (frame.width !== output.width || frame.height !== output.height) {
      output = blankFrame(frame)
      accum = []
      spare = undefined
    }
    const grey = toGrey(frame, spare)
    change?.(grey, frame)
    spare = grey
    if (isAccumulating) spare = accum.push(grey) > AVERAGED_FRAMES ? accum.shift() : undefined
    const isAveraged = isAccumulating && accum.length > 1
    return {
      pass: fromGrey(isAveraged ? accum : [grey], output),
      mode: isAveraged ? `${mode}+accum` : mode,
      isAveraged,
    }
  }

  return { passOf, forget: () => (accum = []) }
}

import type { EnhanceMode } from '../scannerTypes'
import { inkOf, localMaximum } from './ink'
import { greenOf } from './surface'

/** They reach over the strokes of a heading on a straightened page. */
const PAGE_STRIDES = [1, 3, 7]
const BLACK_INK = 60
/** Anything fainter is the grain of the paper. */
const FAINTEST_PRINT = 70
/** The share of pixels at either end that stretching may turn fully black or white. */
const OUTLIERS = 0.005
/** A narrower range of shades is an empty page, whose noise must not be stretched. */
const NARROWEST_RANGE = 96

function paintGrey(page: ImageData, shadeAt: (pixel: number) => number) {
  const { data } = page
  for (let at = 0; at < data.length; at += 4) {
    const shade = shadeAt(at / 4)
    data[at] = shade
    data[at + 1] = shade
    data[at + 2] = shade
  }
  return page
}

/** The darkest and the lightest shade of a colour channel, but for outliers. */
function rangeOf({ data }: ImageData, channel: number) {
  const counts = new Uint32Array(256)
  for (let at = channel; at < data.length; at += 4) {
    const shade = data[at] ?? 0
    counts[shade] = (counts[shade] ?? 0) + 1
  }
  const shadeAbove = (share: number) => {
    let left = (share * data.length) / 4
    return counts.findIndex(count => {
      left -= count
      return left <= 0
    })
  }
  const high = Math.max(NARROWEST_RANGE, shadeAbove(1 - OUTLIERS))
  return { low: Math.min(shadeAbove(OUTLIERS), high - NARROWEST_RANGE), high }
}

/** Spreads each colour channel over all shades, by the range of the channel named for it. */
function stretch(page: ImageData, rangeChannels: number[]) {
  const ranges = rangeChannels.map(channel => rangeOf(page, channel))
  const { data } = page
  for (const [channel, { low, high }] of ranges.entries()) {
    for (let at = channel; at < data.length; at += 4)
      data[at] = (255 * ((data[at] ?? 0) - low)) / (high - low)
  }
  return page
}

/** Print on evenly white paper, without shadows and tints. It changes the page that it is given. */
export function evenPaper(page: ImageData): ImageData {
  const { values } = inkOf(greenOf(page), PAGE_STRIDES)
  return paintGrey(page, pixel => 255 - (values[pixel] ?? 0))
}

/**
 * A copy with every word as dark as the darkest. Blur leaves small print fainter than a heading,
 * and the text engine parts ink from paper at one shade for the whole page.
 */
export function evenInk(page: ImageData): ImageData {
  const { values, width } = inkOf(greenOf(page), PAGE_STRIDES)
  const darkest = localMaximum(values, width, PAGE_STRIDES)
  return paintGrey(new ImageData(page.data.slice(), page.width), pixel => {
    const share = (values[pixel] ?? 0) / Math.max(FAINTEST_PRINT, darkest[pixel] ?? 0)
    // Squared, the halo that blur lays around a stroke turns to paper.
    return 255 * (1 - share * share)
  })
}

/** Each changes the page that it is given. */
export const ENHANCEMENTS: Record<EnhanceMode, (page: ImageData) => ImageData> = {
  original: page => page,
  // Each channel by its own range, which also takes the lamp's tint away.
  auto: page => stretch(page, [0, 1, 2]),
  color: page => stretch(page, [1, 1, 1]),
  gray(page) {
    const { data } = stretch(page, [1, 1, 1])
    return paintGrey(page, pixel => data[4 * pixel + 1] ?? 0)
  },
  bw(page) {
    const { values } = inkOf(greenOf(page), PAGE_STRIDES)
    return paintGrey(page, pixel => ((values[pixel] ?? 0) > BLACK_INK ? 0 : 255))
  },
}

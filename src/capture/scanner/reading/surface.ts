export type Picture = ImageBitmap | OffscreenCanvas

export function newSurface(width: number, height: number) {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('camera-out-of-memory')
  context.imageSmoothingQuality = 'high'
  return context
}

export const longSideOf = ({ width, height }: { width: number; height: number }) =>
  Math.max(width, height)

/** A picture's pixels, enlarged or reduced to that long side. */
export function pixelsOf(picture: Picture, longSide = longSideOf(picture)): ImageData {
  const scale = longSide / longSideOf(picture)
  const width = Math.max(1, Math.round(picture.width * scale))
  const height = Math.max(1, Math.round(picture.height * scale))
  const surface = newSurface(width, height)
  surface.drawImage(picture, 0, 0, width, height)
  return surface.getImageData(0, 0, width, height)
}

export function pictureOf(pixels: ImageData): OffscreenCanvas {
  const surface = newSurface(pixels.width, pixels.height)
  surface.putImageData(pixels, 0, 0)
  return surface.canvas
}

/** One byte a pixel, row by row. */
export interface Plane {
  values: Uint8Array
  width: number
  height: number
}

/** Green stands for brightness: a camera has most cells for it. */
export function greenOf({ data, width, height }: ImageData): Plane {
  const values = new Uint8Array(width * height)
  for (let at = 0; at < values.length; at += 1) values[at] = data[at * 4 + 1] ?? 0
  return { values, width, height }
}

// Makes camera frames of a document; it runs in the browser.
import { quadOf } from '@/capture/scanner/reading/quads'
import { straighten } from '@/capture/scanner/reading/straighten'
import { newSurface, pictureOf } from '@/capture/scanner/reading/surface'

const FRAME = { width: 1080, height: 1920 }
const DESKS = ['#5a5148', '#2b2f36', '#a88b64', '#b9bcc0']

export async function loadSvg(svg: string) {
  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`
  await image.decode()
  return image
}

/**
 * A document on a desk, any way up. With `damage` from 0 to 1 it grows small, askew, blurred and
 * dim, and gets a shadow, a reflection, noise and the blocks of a poor JPEG.
 */
export async function photograph(
  paper: HTMLImageElement | ImageBitmap,
  damage: number,
  random: () => number,
): Promise<Blob> {
  const either = (most: number) => (2 * random() - 1) * most * damage
  const upTo = (most: number) => (0.5 + random() / 2) * most * damage
  const { width, height } = FRAME

  const desk = newSurface(width, height)
  desk.fillStyle = DESKS[Math.floor(random() * DESKS.length)] ?? ''
  desk.fillRect(0, 0, width, height)
  desk.translate(width / 2, height / 2 + either(200))
  desk.rotate((Math.floor(random() * 4) * Math.PI) / 2 + either(0.35))
  const scale = (900 - upTo(280)) / Math.max(paper.width, paper.height)
  desk.scale(scale, scale)
  desk.drawImage(paper, -paper.width / 2, -paper.height / 2)

  const corner = (x: number, y: number) => ({ x: x + either(0.09), y: y + either(0.05) })
  const view = quadOf([corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)])
  const frame = newSurface(width, height)
  frame.filter = `blur(${0.4 + upTo(1.3)}px) brightness(${1 - upTo(0.45)})`
  // Beyond the frame, since the blur fades a picture's rim.
  frame.drawImage(
    pictureOf(straighten(desk.canvas, view, height)),
    -9,
    -16,
    width + 18,
    height + 32,
  )
  frame.filter = 'none'

  for (const [colour, radius] of [
    ['0 0 0', 700],
    ['255 255 255', 220],
  ] as const) {
    const [x, y] = [random() * width, (0.3 + 0.4 * random()) * height]
    const spot = frame.createRadialGradient(x, y, 0, x, y, radius)
    spot.addColorStop(0, `rgb(${colour} / ${upTo(0.6)})`)
    spot.addColorStop(1, `rgb(${colour} / 0)`)
    frame.fillStyle = spot
    frame.fillRect(0, 0, width, height)
  }

  const pixels = frame.getImageData(0, 0, width, height)
  const noise = 2 + upTo(12)
  for (let at = 0; at < pixels.data.length; at += 4) {
    const grain = (random() + random() - 1) * noise
    for (let channel = at; channel < at + 3; channel += 1)
      pixels.data[channel] = (pixels.data[channel] ?? 0) + grain
  }
  return pictureOf(pixels).convertToBlob({ type: 'image/jpeg', quality: 0.92 - upTo(0.45) })
}

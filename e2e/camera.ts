import type { Page } from 'playwright-core'
import { PRACTICE_DOCUMENTS } from '../app-server/documents/practiceDocuments'

type DocumentName = keyof typeof PRACTICE_DOCUMENTS

interface StandInCamera {
  picture: HTMLImageElement | null
  /** How far the picture sways, in pixels. */
  sway: number
  /** The name of the error that a request for the camera fails with. */
  refusal: string | null
  tracks: MediaStreamTrack[]
}

declare global {
  interface Window {
    standInCamera: StandInCamera
  }
}

/** Runs in the page: an upright phone's camera, which looks down on a desk. */
function installCamera() {
  if (window.standInCamera) return
  const camera: StandInCamera = { picture: null, sway: 0, refusal: null, tracks: [] }
  window.standInCamera = camera

  navigator.mediaDevices.getUserMedia = async () => {
    if (camera.refusal) throw new DOMException('The camera is refused', camera.refusal)
    const canvas = Object.assign(document.createElement('canvas'), { width: 1080, height: 1920 })
    const context = canvas.getContext('2d')
    const stream = canvas.captureStream()
    camera.tracks.push(...stream.getTracks())

    function draw() {
      if (!context || !stream.active) return
      context.fillStyle = '#5a5148'
      context.fillRect(0, 0, 1080, 1920)
      if (camera.picture) {
        const height = (860 * camera.picture.height) / camera.picture.width
        const shift = camera.sway * Math.sin(performance.now() / 200)
        context.drawImage(camera.picture, 110 + shift, (1920 - height) / 2 - shift, 860, height)
      }
      setTimeout(draw, 100)
    }
    draw()
    return stream
  }
}

/**
 * Holds a practice document, any SVG picture (see `codePicture`) or nothing before the camera.
 * Call it before the camera starts and again to change the picture; a reload takes the camera away.
 */
export async function showToCamera(
  page: Page,
  shown: DocumentName | { svg: string } | null,
  { sway = 0 } = {},
) {
  const svg = typeof shown === 'string' ? await PRACTICE_DOCUMENTS[shown].draw() : shown?.svg
  await page.evaluate(installCamera)
  await page.evaluate(
    async ({ svg, sway }) => {
      const picture = svg ? new Image() : null
      if (picture) picture.src = `data:image/svg+xml,${encodeURIComponent(svg ?? '')}`
      await picture?.decode()
      Object.assign(window.standInCamera, { picture, sway, refusal: null })
    },
    { svg, sway },
  )
}

/** Lets every request for the camera fail, until something is shown to it again. */
export async function refuseCamera(page: Page, errorName = 'NotAllowedError') {
  await page.evaluate(installCamera)
  await page.evaluate(
    refusal => Object.assign(window.standInCamera, { refusal }).refusal,
    errorName,
  )
}

/** How many cameras the page has left on. */
export function liveCameras(page: Page) {
  return page.evaluate(
    () => window.standInCamera.tracks.filter(({ readyState }) => readyState === 'live').length,
  )
}

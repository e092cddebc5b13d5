/*
 * Reads a pass from a picture that the officer takes or chooses, and hands its text to the same
 * kind of callback as the camera. The picture comes from the photo plugin, or from the browser's
 * file chooser where the plugin has a problem. Both ways meet in one decoding step, which loads
 * the shared decoder when needed and tells the officer by a toast when nothing was found.
 */
import { useFileDialog } from '@vueuse/core'
import { t } from '@/shell/language/translate'
import { pickPhoto } from '@/shell/plugins/takePhoto'
import { castrelToast } from '@/shell/widgets/toasts'
import type { LadderDecoder } from '../../ladder/scanLadder'
import { extractPassToken } from '../../passText'
import { createSurface } from './surface'
import type { Ladder } from './useLadder'

const PHOTO_MAX_SIDE = 1600

/** The text of the pass in a picture, which is read as it is, then thresholded, then equalised. */
async function findPass(address: string, ladder: LadderDecoder) {
  const photo = Object.assign(new Image(), { src: address })
  await photo.decode()
  // A photo of 4000 × 3000 gets the scale 0.4 and becomes 1600 × 1200. The 1 keeps a small photo
  // at its size.
  const scale = Math.min(1, PHOTO_MAX_SIDE / Math.max(photo.width, photo.height))
  const [width, height] = [Math.ceil(photo.width * scale), Math.ceil(photo.height * scale)]
  const surface = createSurface()
  const raw = surface.pixelsOf(width, height, context => {
    // What is transparent would count as black.
    context.fillStyle = 'white'
    context.fillRect(0, 0, width, height)
    context.drawImage(photo, 0, 0, width, height)
  })
  // `null` stands for the picture as it is. The treated versions are worked out only when the ones
  // before them gave no pass, and each starts from the raw pixels.
  for (const pass of [null, ladder.adaptiveThreshold, ladder.equalise]) {
    const result = await ladder.decode(surface.canvas, pass?.(raw) ?? raw)
    // A code that is no pass does not end the search.
    if (result?.text && extractPassToken(result.text)) return result.text
  }
  return null
}

/** Reads a pass from a photo, also on a device without a camera. Gives `scanFromPhoto`. */
export function usePassPhoto(ladder: Ladder, accept: (text: string, method: string) => void) {
  const chooser = useFileDialog({
    accept: 'image/*',
    capture: 'environment',
    multiple: false,
    reset: true,
  })

  async function photoDecode(address: string) {
    try {
      const decoder = await ladder.loadLadder()
      const text = decoder && (await findPass(address, decoder))
      if (text) accept(text, 'photo')
      else await castrelToast(t('No pass found in that photo — use Enter code.'))
    } catch {
      await castrelToast(t('Could not read that photo.'))
    }
  }

  chooser.onChange(async files => {
    if (!files?.[0]) return
    const address = URL.createObjectURL(files[0])
    await photoDecode(address)
    // The image is loaded from this address, so it is released only after the decoding has ended.
    URL.revokeObjectURL(address)
  })

  return async function scanFromPhoto() {
    const picked = await pickPhoto()
    if ('address' in picked) return picked.address && photoDecode(picked.address)
    // Who cancels wants no second chooser; any other problem leads to the one of the browser.
    if (/cancel/i.test(picked.problem)) return
    try {
      chooser.open()
    } catch {
      await castrelToast(t('Photo picker unavailable — use Enter code.'))
    }
  }
}

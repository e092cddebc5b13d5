/*
 * Keeps the state of a crop screen: the corners being dragged, the enhancement, the turn and the
 * picture last made from them. Whatever needs a new picture goes through `process`, which starts
 * again from the raw photo, so crops and turns do not pile up. A failure ends in `error` and
 * leaves the last result standing, which is how `apply` knows whether to close the adjusting view.
 * Dragging a corner changes only `corners` until a picture is asked for.
 */
import { computed, ref, shallowRef } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { captureText } from '../../captureText'
import { isConvex, type Point } from '../../guidance/quadGeometry'
import { DocScanner, pictureAddress } from '../../scanner/docScanner'
import type { CaptureShot, EnhanceMode, Quad, Rotation } from '../../scanner/scannerTypes'
import { capApp } from '../../settings/captureApp'
import { withinPicture } from '../scan/framePoint'

const WHOLE_PICTURE: Quad = [0, 0, 1, 0, 1, 1, 0, 1]
const NEXT_ROTATION: Record<Rotation, Rotation> = { 0: 90, 90: 180, 180: 270, 270: 0 }

/**
 * A corner at 0.9995 still counts as lying on the edge, one at 0.998 does not.
 */
const isWholePicture = (quad: Quad) =>
  WHOLE_PICTURE.every((value, index) => Math.abs(value - (quad[index] ?? 0)) <= 0.001)

/** `onProcessed` hears of each new picture, which takes the place of the shot's. */
export function useCropEditor(shot: CaptureShot, onProcessed: (result: CaptureShot) => void) {
  const { id, rawPath, rawWidth, rawHeight } = shot
  // Eight numbers make four corners as x, y pairs; a quad of any other length is passed over.
  const detected = shot.quad?.length === 8 ? shot.quad : WHOLE_PICTURE

  const result = shallowRef(shot)
  const corners = shallowRef(detected)
  const enhance = ref(shot.enhance ?? capApp.settings.enhanceMode)
  // Without a raw photo there is nothing to crop again, so adjusting does not open by itself.
  const isAdjusting = ref(shot.quadSource === 'none' && Boolean(rawPath))
  const isBusy = ref(false)
  const error = ref('')
  const isPictureBroken = ref(false)
  const version = ref(Date.now())
  let rotation: Rotation = 0

  const picture = computed(() =>
    pictureAddress((isAdjusting.value && rawPath) || result.value.path, version.value),
  )

  async function process(quad: Quad | null) {
    if (!rawPath) {
      error.value = 'Original image not kept — retake to change the crop.'
      return
    }
    isBusy.value = true
    error.value = ''
    const isWhole = quad !== null && isWholePicture(quad)
    try {
      const processed = await DocScanner.processDocument({
        id,
        rawPath,
        quad: isWhole ? null : quad,
        enhance: enhance.value,
        rotate: rotation,
      })
      const quadSource = isWhole ? 'none' : (processed.quadSource ?? 'manual')
      // The raw fields stand after `processed`, so each later run starts from the same photo.
      result.value = { ...result.value, ...processed, rawPath, rawWidth, rawHeight, quadSource }
      version.value = Date.now()
      isPictureBroken.value = false
      onProcessed(result.value)
    } catch (failure) {
      error.value = errorText(failure)
    } finally {
      isBusy.value = false
    }
  }

  function reprocess() {
    // A picture that is already cropped keeps its own quad, even if corners have been dragged
    // since without being applied.
    const { quad, quadSource } = result.value
    if (quad && quadSource !== 'none') return process(quad)
    return process(isConvex(corners.value) ? corners.value : null)
  }

  async function apply() {
    if (isConvex(corners.value)) await process(corners.value)
    else error.value = captureText('cropHelp')
    if (!error.value) isAdjusting.value = false
  }

  async function chooseEnhancement(mode: EnhanceMode) {
    if (mode === enhance.value) return
    enhance.value = mode
    await reprocess()
  }

  async function rotate() {
    // The turn counts from the raw photo: a second tap asks for 180, not for another 90.
    rotation = NEXT_ROTATION[rotation]
    await reprocess()
  }

  function moveCorner(index: number, { x, y }: Point) {
    // A shallow ref notices only a new array, and the old one may be `detected` or
    // `WHOLE_PICTURE`, which the resets need unchanged. Corner 2 fills entries 4 and 5.
    const moved = [...corners.value]
    moved.splice(index * 2, 2, withinPicture(x), withinPicture(y))
    corners.value = moved
  }

  return {
    result,
    picture,
    corners,
    enhance,
    isAdjusting,
    isBusy,
    error,
    isPictureBroken,
    apply,
    chooseEnhancement,
    rotate,
    moveCorner,
    resetCorners: () => (corners.value = detected),
    takeWholePicture: () => (corners.value = WHOLE_PICTURE),
  }
}

import { type Ref, watch } from 'vue'
import type { CaptureStep } from '../../steps'
import { returnToStepRow } from '../card/cardFocus'

/** As long as the styles let things settle. */
const SETTLE_MS = 300

type ElementRef = Readonly<Ref<HTMLElement | null>>

/** The focus follows the open step, and goes back to the card when the sheet closes. */
export function followSteps(step: Ref<CaptureStep | null>, title: ElementRef, body: ElementRef) {
  watch(
    step,
    (opened, before) => {
      if (body.value) body.value.scrollTop = 0
      if (opened) title.value?.focus({ preventScroll: true })
      else if (before) returnToStepRow(before)
    },
    { flush: 'post' },
  )
}

/** A finger that presses twice must not work what the next step has brought under it. */
export function settleSteps(step: Ref<CaptureStep | null>, layer: ElementRef) {
  watch(
    step,
    () => {
      for (const part of layer.value?.children ?? []) {
        part.animate?.({ pointerEvents: ['none', 'none'] }, SETTLE_MS)
      }
    },
    { flush: 'post' },
  )
}

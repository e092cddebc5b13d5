import { onBeforeUnmount, onMounted, type Ref, watch } from 'vue'
import type { CaptureStep } from '../../steps'
import { returnToStepRow } from '../card/cardFocus'

/** What a phone has left beside its soft keyboard is no higher; the styles count with the same. */
const SHORT_SCREEN_PX = 460

const FIELD_GAP_PX = 8

const TYPED_INPUTS = 'textarea, input:not([type=radio], [role=combobox])'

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

/** Beside the soft keyboard a field stands at the top, so that the next one shows below it. */
export function keepFieldInSight(body: ElementRef) {
  function showField() {
    const { activeElement: input } = document
    const field = input?.matches(TYPED_INPUTS) && input.closest('.field, section')
    if (window.innerHeight > SHORT_SCREEN_PX || !field || !body.value?.contains(field)) return
    const distance = field.getBoundingClientRect().top - body.value.getBoundingClientRect().top
    body.value.scrollTop += distance - FIELD_GAP_PX
  }

  onMounted(() => {
    body.value?.addEventListener('focusin', showField)
    window.addEventListener('resize', showField)
  })
  onBeforeUnmount(() => window.removeEventListener('resize', showField))
}

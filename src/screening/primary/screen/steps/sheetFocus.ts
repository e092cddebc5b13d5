import { onBeforeUnmount, onMounted, type Ref, watch } from 'vue'
import type { CaptureStep } from '../../steps'
import { focusStepRow } from '../card/stepRows'

/** What a phone has left beside its soft keyboard is no higher; the styles count with the same. */
const SHORT_SCREEN_PX = 460

const TYPED_INPUTS = 'textarea, input:not([type=radio], [role=combobox])'

interface SheetElements {
  sheet: Readonly<Ref<HTMLElement | null>>
  title: Readonly<Ref<HTMLElement | null>>
  body: Readonly<Ref<HTMLElement | null>>
}

/** The focus follows the open step, and goes back to the card unless it is elsewhere already. */
export function followSteps(step: Ref<CaptureStep | null>, { sheet, title, body }: SheetElements) {
  function isLeftBehind() {
    const { activeElement } = document
    return activeElement === document.body || sheet.value?.contains(activeElement)
  }

  watch(
    step,
    (opened, before) => {
      body.value?.scrollTo(0, 0)
      if (opened) title.value?.focus({ preventScroll: true })
      else if (before && isLeftBehind()) focusStepRow(before)
    },
    { flush: 'post' },
  )
}

/** Beside the soft keyboard a field stands at the top, so that the next one shows below it. */
export function keepFieldInSight({ body }: SheetElements) {
  function showField() {
    const { activeElement: input } = document
    const field = input?.matches(TYPED_INPUTS) && input.closest('.field, section')
    if (window.innerHeight > SHORT_SCREEN_PX || !field || !body.value?.contains(field)) return
    const distance = field.getBoundingClientRect().top - body.value.getBoundingClientRect().top
    body.value.scrollBy(0, distance)
  }

  onMounted(() => {
    body.value?.addEventListener('focusin', showField)
    window.addEventListener('resize', showField)
  })
  onBeforeUnmount(() => window.removeEventListener('resize', showField))
}

import { type Ref, watch } from 'vue'

/** What a phone has left beside its soft keyboard is no higher; the styles count with the same. */
const SHORT_SCREEN_PX = 460
const FIELD_GAP_PX = 8
/** @english */
const TYPED_INPUTS = 'textarea, input:not([type=radio], [role=combobox])'

/**
 * Beside the soft keyboard the field with the focus stands at the top of what scrolls, so that the
 * next one shows below it.
 */
export function keepFieldInSight(scroller: Readonly<Ref<HTMLElement | null>>) {
  watch(scroller, (element, _, onCleanup) => {
    if (!element) return
    const listening = new AbortController()
    const { signal } = listening
    const show = () => showField(element)
    element.addEventListener('focusin', show, { signal })
    window.addEventListener('resize', show, { signal })
    onCleanup(() => listening.abort())
  })
}

function showField(scroller: HTMLElement) {
  const { activeElement: input } = document
  const field = input?.matches(TYPED_INPUTS) && input.closest('.field, section')
  if (window.innerHeight > SHORT_SCREEN_PX || !field || !scroller.contains(field)) return
  const distance = field.getBoundingClientRect().top - scroller.getBoundingClientRect().top
  // The kit's content scrolls inside its shadow.
  const scrolling = scroller.shadowRoot?.querySelector('[part~=scroll]') ?? scroller
  scrolling.scrollTop += distance - FIELD_GAP_PX
}

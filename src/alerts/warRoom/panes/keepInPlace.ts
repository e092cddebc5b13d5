import { nextTick, type Ref, type WatchSource, watch } from 'vue'

/** Holds an element where the user sees it, whatever a change of the source adds above it. */
export function keepInPlace(held: Readonly<Ref<HTMLElement | null>>, source: WatchSource) {
  watch(source, () => void hold(held.value), { flush: 'sync' })
}

async function hold(element: HTMLElement | null) {
  // The kit's content scrolls inside its shadow.
  const scroller = element?.closest('ion-content')?.shadowRoot?.querySelector('[part~=scroll]')
  if (!element || !scroller) return
  const before = element.getBoundingClientRect().top
  const { top, bottom } = scroller.getBoundingClientRect()
  if (before < top || before > bottom) return
  await nextTick()
  const moved = element.getBoundingClientRect().top - before
  const room = scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop
  if (moved > room) {
    const margin = Number.parseFloat(getComputedStyle(element).marginBlockEnd)
    element.style.marginBlockEnd = `${margin + moved - room}px`
  }
  scroller.scrollTop += moved
}

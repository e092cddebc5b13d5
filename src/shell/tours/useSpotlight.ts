import { useBackButton } from '@ionic/vue'
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { computed, onScopeDispose, type Ref, ref, shallowRef, watch } from 'vue'
import { lockScreen } from '@/shell/lock/appLock'
import { hapticLight } from '@/shell/plugins/haptics'
import { type Box, placeCard } from './placeCard'
import { onTourEvent, type TourStep } from './tour'

/** A target nearer to the upper or lower edge than this is scrolled to the middle. */
const EDGE_PX = 48
const FOLLOW_MS = 260
/** Before everything of the control kit, which lies under a tour. */
const BACK_BUTTON_PRIORITY = 200

const running = ref(false)

/** A tour that starts under the lock screen waits until that has opened. */
export const isTourShown = computed(() => running.value && !lockScreen.open)

interface SpotlightElements {
  dialog: Readonly<Ref<HTMLDialogElement | null>>
  card: Readonly<Ref<HTMLElement | null>>
}

/** The running tour: its step, the element that it points at and the place of its card. */
export function useSpotlight({ dialog, card }: SpotlightElements) {
  const steps = shallowRef<TourStep[]>([])
  const index = ref(0)
  /** Null when there is nothing to point at. */
  const target = shallowRef<Box | null>(null)
  const place = shallowRef({ left: 0, top: 0 })

  const step = computed(() => steps.value[index.value])

  /** Points at the step's element, and tells which it is and where. */
  function point() {
    following.stop()
    if (!isTourShown.value || !step.value || !card.value) return null
    const element = findTarget(step.value)
    const box = element?.getBoundingClientRect()
    // An element that is not drawn, in a closed menu for example, has no size.
    target.value = box?.width ? box : null
    place.value = placeCard(
      target.value,
      { width: card.value.offsetWidth, height: card.value.offsetHeight },
      { width: innerWidth, height: innerHeight },
    )
    return element && box?.width ? { element, box } : null
  }

  function placeStep() {
    const found = point()
    if (!found) return
    const { element, box } = found
    if (box.top >= EDGE_PX && box.bottom <= innerHeight - EDGE_PX) return
    element.scrollIntoView({ behavior: 'smooth', block: 'center' })
    following.start(box.top)
  }

  /** Stays with the element until the page has scrolled to its place. */
  const following = useTimeoutFn(
    (lastTop: number): void => {
      const top = point()?.box.top
      if (top !== undefined && top !== lastTop) following.start(top)
    },
    FOLLOW_MS,
    { immediate: false },
  )

  watch(
    [isTourShown, step],
    () => {
      if (!isTourShown.value) return dialog.value?.close()
      dialog.value?.showModal()
      placeStep()
    },
    { flush: 'post' },
  )

  watch(isTourShown, (_isShown, _wasShown, onCleanup) => {
    if (isTourShown.value) onCleanup(useBackButton(BACK_BUTTON_PRIORITY, close).unregister)
  })

  /** The last card keeps its words: they fade with it. */
  function close() {
    running.value = false
    following.stop()
  }

  function next() {
    hapticLight()
    if (index.value + 1 < steps.value.length) index.value += 1
    else close()
  }

  const stopListening = onTourEvent(event => {
    if (event.type === 'dismiss') return close()
    if (!event.steps.length) return
    steps.value = event.steps
    index.value = 0
    running.value = true
  })

  useEventListener(['resize', 'orientationchange'], placeStep)
  onScopeDispose(() => {
    stopListening()
    close()
  })

  return { steps, index, step, target, place, next, close }
}

function findTarget({ elementId, selector }: TourStep): Element | null {
  const named = elementId ? document.getElementById(elementId) : null
  if (named || !selector) return named
  try {
    return document.querySelector(selector)
  } catch {
    return null // Nobody can read the selector.
  }
}

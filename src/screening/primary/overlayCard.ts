import { useEventListener, useIntervalFn, useTimeoutFn } from '@vueuse/core'
import type { CaptureOverlayCard, CaptureState } from './captureState'

/** How long a card without actions stays. */
export const OVERLAY_MS = 1800
/** The layer that shows the card and takes the presses meant for it. */
export const OVERLAY_ID = 'ps-overlay'

const CHECK_MS = 250
/** A press becomes a click well within this time. */
const CLICK_MS = 700

export type Overlay = ReturnType<typeof overlayOperations>

export function overlayOperations(state: CaptureState) {
  let shown = new AbortController()
  let shownAt = 0
  const timer = useTimeoutFn(closeOverlay, OVERLAY_MS, { immediate: false })
  // Phones hold back the timers of an application in the background.
  const check = useIntervalFn(closeWhenDue, CHECK_MS, { immediate: false })
  const dropNextClick = clickDropper()

  function closeOverlay() {
    shown.abort()
    timer.stop()
    check.pause()
    state.overlay = null
  }

  function closeWhenDue() {
    if (performance.now() - shownAt >= OVERLAY_MS) closeOverlay()
  }

  /** The signal tells when the card has gone. */
  function showOverlay(card: CaptureOverlayCard): AbortSignal {
    closeOverlay()
    shown = new AbortController()
    state.overlay = card
    if (!card.actions) {
      shownAt = performance.now()
      timer.start()
      check.resume()
    }
    return shown.signal
  }

  /** A card that goes by itself goes at once when the officer goes on or puts the phone away. */
  function closeEarly({ type, target }: Event) {
    if (!timer.isPending.value) return
    closeOverlay()
    const isOnLayer = target instanceof Element && target.closest(`#${OVERLAY_ID}`)
    if (type === 'pointerdown' && isOnLayer) dropNextClick()
  }
  useEventListener(document, ['visibilitychange', 'keydown', 'pointerdown'], closeEarly, true)

  return { showOverlay, closeOverlay }
}

/** The press that closes the card must not also work the control that was under it. */
function clickDropper() {
  const { isPending, start, stop } = useTimeoutFn(() => {}, CLICK_MS, { immediate: false })
  function drop(event: MouseEvent) {
    if (!isPending.value) return
    event.stopPropagation()
    event.preventDefault()
    stop()
  }
  useEventListener(document, 'click', drop, true)
  return start
}

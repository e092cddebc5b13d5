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

  function closeOverlay() {
    shown.abort()
    state.overlay = null
  }

  function showOverlay(card: CaptureOverlayCard) {
    closeOverlay()
    state.overlay = card
    if (!card.actions) closeBySelf()
  }

  /** The card goes after its time, or at once when the officer goes on or puts the phone away. */
  function closeBySelf() {
    shown = new AbortController()
    const { signal } = shown
    const shownAt = performance.now()
    const timer = setTimeout(closeOverlay, OVERLAY_MS)
    // Phones hold back the timers of an application in the background.
    const check = setInterval(() => {
      if (performance.now() - shownAt >= OVERLAY_MS) closeOverlay()
    }, CHECK_MS)
    signal.addEventListener('abort', () => {
      clearTimeout(timer)
      clearInterval(check)
    })
    document.addEventListener('visibilitychange', closeOverlay, { signal })
    document.addEventListener('keydown', closeOverlay, { signal, capture: true })
    document.addEventListener('pointerdown', closeByPress, { signal, capture: true })
  }

  function closeByPress({ target }: PointerEvent) {
    closeOverlay()
    if (target instanceof Element && target.closest(`#${OVERLAY_ID}`)) dropNextClick()
  }

  return { showOverlay, closeOverlay }
}

/** The press that closes the card must not also work the control that was under it. */
function dropNextClick() {
  const waiting = new AbortController()
  const drop = (event: MouseEvent) => {
    event.stopPropagation()
    event.preventDefault()
    waiting.abort()
  }
  document.addEventListener('click', drop, { signal: waiting.signal, capture: true })
  setTimeout(() => waiting.abort(), CLICK_MS)
}

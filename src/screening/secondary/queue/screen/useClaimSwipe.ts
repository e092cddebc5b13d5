import { ref } from 'vue'

const SWIPE_CLAIM_PX = 64
const FURTHEST_PX = 96
/** A finger wobbles this much in a tap. */
const SLACK_PX = 10
const SUPPRESS_TAP_MS = 300

/** A card that is dragged to the right far enough runs `claim`; one that is only tapped, `tap`. */
export function useClaimSwipe(claim: () => unknown, tap: () => unknown) {
  const offset = ref(0)
  let start: { x: number; y: number } | null = null
  let isActive = false
  let suppressTapUntil = 0

  function reset() {
    start = null
    isActive = false
    offset.value = 0
  }

  function down({ pointerType, button, clientX, clientY }: PointerEvent) {
    if (pointerType === 'mouse' && button !== 0) return
    reset()
    start = { x: clientX, y: clientY }
  }

  function move(event: PointerEvent) {
    if (!start) return
    // A mouse that was let go outside the card comes back without a button.
    if (event.pointerType === 'mouse' && event.buttons === 0) return reset()
    const dx = event.clientX - start.x
    if (!isActive) {
      isActive = Math.abs(dx) > SLACK_PX && Math.abs(dx) > Math.abs(event.clientY - start.y)
      if (!isActive) return
      capture(event)
    }
    offset.value = Math.min(Math.max(dx, 0), FURTHEST_PX)
  }

  function up() {
    if (isActive) suppressTapUntil = Date.now() + SUPPRESS_TAP_MS
    if (offset.value >= SWIPE_CLAIM_PX) claim()
    reset()
  }

  function click() {
    if (Date.now() >= suppressTapUntil) tap()
    suppressTapUntil = 0
  }

  return { offset, down, move, up, reset, click }
}

function capture({ currentTarget, pointerId }: PointerEvent) {
  try {
    if (currentTarget instanceof Element) currentTarget.setPointerCapture(pointerId)
  } catch {
    // The pointer is gone already; the swipe then ends at the card's edge.
  }
}

import { computed, ref } from 'vue'

const ARMED_PX = 64
const FURTHEST_PX = 96
/** A finger wobbles this much in a tap. */
const SLACK_PX = 10
const SUPPRESS_TAP_MS = 300
/** A drag that begins this near the edge of the screen pulls out the side menu. */
const MENU_EDGE_PX = 50

/** A card that is dragged to the right far enough runs `swiped`; one that is only tapped, `tap`. */
export function useCardSwipe(swiped: () => unknown, tap: () => unknown, canSwipe = () => true) {
  const offset = ref(0)
  /** Letting go now counts as a swipe. */
  const isArmed = computed(() => offset.value >= ARMED_PX)
  let start: { x: number; y: number } | null = null
  let isActive = false
  let suppressTapUntil = 0

  function reset() {
    start = null
    isActive = false
    offset.value = 0
  }

  function down({ pointerType, button, clientX, clientY }: PointerEvent) {
    if (!canSwipe() || (pointerType === 'mouse' && button !== 0)) return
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
    if (isArmed.value) swiped()
    reset()
  }

  function click() {
    if (Date.now() >= suppressTapUntil) tap()
    suppressTapUntil = 0
  }

  /** For the card's `v-bind`. */
  const card = computed(() => ({
    style: offset.value ? { translate: `${offset.value}px` } : undefined,
    onPointerdown: down,
    onTouchstartPassive: canSwipe() ? keepFromMenu : undefined,
    onPointermove: move,
    onPointerup: up,
    onPointercancel: reset,
    onClick: click,
  }))

  return { offset, isArmed, card }
}

/** A touch further in than the edge passes, so that the list can be pulled down by a card. */
function keepFromMenu(event: TouchEvent) {
  if ((event.touches[0]?.clientX ?? Infinity) <= MENU_EDGE_PX) event.stopPropagation()
}

function capture({ currentTarget, pointerId }: PointerEvent) {
  try {
    if (currentTarget instanceof Element) currentTarget.setPointerCapture(pointerId)
  } catch {
    // The pointer is gone already; the swipe then ends at the card's edge.
  }
}

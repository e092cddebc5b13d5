/** Between the card and the edges of the viewport. */
const MARGIN = 16
/** Between the card and the element that it points at. */
const DISTANCE = 18
/** What has to stay free beyond the card on its side of the element. */
const CLEARANCE = 24

interface Size {
  width: number
  height: number
}

/** An element's place in the viewport, in pixels. */
export type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

/** Where the card's top left corner goes: below its target, else above it, else in the middle. */
export function placeCard(target: Box | null, card: Size, viewport: Size) {
  const middle = {
    left: (viewport.width - card.width) / 2,
    top: Math.max(MARGIN, (viewport.height - card.height) / 2),
  }
  if (!target) return middle

  const farthestLeft = viewport.width - card.width - MARGIN
  const centred = target.left + (target.width - card.width) / 2
  const left = Math.max(MARGIN, Math.min(centred, farthestLeft))

  const bottom = target.top + target.height
  if (viewport.height - bottom - CLEARANCE >= card.height) return { left, top: bottom + DISTANCE }
  if (target.top - CLEARANCE >= card.height) {
    return { left, top: Math.max(MARGIN, target.top - card.height - DISTANCE) }
  }
  return middle
}

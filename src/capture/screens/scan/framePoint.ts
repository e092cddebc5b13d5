import type { Point } from '../../guidance/quadGeometry'

export interface Size {
  width: number
  height: number
}

/** A view any wider would cut into a document that lies in the middle of an upright frame. */
const WIDEST_FILLED_VIEW = 1.3

/** An upright phone's frame fills the view and loses its ends; any other is shown whole. */
export function fillsView(frame: Size | null, view: Size) {
  const isUpright = frame !== null && frame.height > frame.width
  return isUpright && view.width <= view.height * WIDEST_FILLED_VIEW
}

/** A point of the view as fractions of the frame. Without its size, the frame is the view. */
export function framePoint({ x, y }: Point, view: Size, frame: Size | null): Point {
  const { width, height } = frame ?? view
  const scales = [view.width / width, view.height / height]
  const scale = fillsView(frame, view) ? Math.max(...scales) : Math.min(...scales)
  return {
    x: withinPicture(0.5 + (x - view.width / 2) / (width * scale)),
    y: withinPicture(0.5 + (y - view.height / 2) / (height * scale)),
  }
}

export const withinPicture = (fraction: number) => Math.min(1, Math.max(0, fraction))

import { isBlank } from '@/records/lists'

/** A recorded figure, which may come as text; null when none was recorded. */
export function readFigure(value: unknown): number | null {
  if (typeof value !== 'number' && typeof value !== 'string') return null
  const figure = isBlank(value) ? Number.NaN : Number(value)
  return Number.isFinite(figure) ? figure : null
}

/** Figures worth noting: those below one limit, from one limit on, or above one. */
export interface Bounds {
  below?: number
  from?: number
  above?: number
}

/** Whether a figure was recorded and lies within the bounds. */
export function isWithin(bounds: Bounds, value: unknown): boolean {
  const figure = readFigure(value)
  if (figure === null) return false
  const { below = -Infinity, from = Infinity, above = Infinity } = bounds
  return figure < below || figure >= from || figure > above
}

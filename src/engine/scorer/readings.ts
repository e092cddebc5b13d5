import { isBlank } from '@/records/lists'

/** A recorded figure, which may come as text; null when there is none. */
export function readFigure(value: unknown): number | null {
  if (typeof value !== 'number' && typeof value !== 'string') return null
  const figure = isBlank(value) ? Number.NaN : Number(value)
  return Number.isFinite(figure) ? figure : null
}

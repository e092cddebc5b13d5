import type { ChartBox } from '@/shell/widgets/figures/sparkLine'

export const TREND_BOX: ChartBox = { width: 300, height: 40, inset: 4 }
export const WEEK_BOX: ChartBox = { width: 100, height: 28, inset: 3 }

/** Red, amber, blue and green, as they are told apart on the dark header. */
const RING_COLOURS: [fromPercentage: number, colour: string][] = [
  [30, '#EF4444'],
  [15, '#F59E0B'],
  [5, '#60A5FA'],
  [Number.NEGATIVE_INFINITY, '#34D399'],
]

/** The share of travellers with symptoms; null while nobody has told how many were screened. */
export function symptomaticRing(screened: number | null, symptomatic: number | null) {
  if (screened === null) return null
  const percent = screened ? Math.round(((symptomatic ?? 0) / screened) * 100) : 0
  return { percent, colour: RING_COLOURS.find(([from]) => percent >= from)?.[1] }
}

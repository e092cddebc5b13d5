import { t } from '@/shell/language/translate'
import {
  areaPath,
  type ChartBox,
  type Point,
  polyline,
  sparkPoints,
} from '@/shell/widgets/figures/sparkLine'
import type { TrendDay } from './homeData'

export const TREND_BOX: ChartBox = { width: 300, height: 40, inset: 4 }
export const WEEK_BOX: ChartBox = { width: 100, height: 28, inset: 3 }

const CIRCUMFERENCE = 251.33 // of a circle with the radius 40

/** The state colours as they are told apart on the dark header. */
export const NIGHT_COLOURS = {
  red: '#EF4444',
  amber: '#F59E0B',
  blue: '#60A5FA',
  green: '#34D399',
}

const RING_COLOURS: [fromPercentage: number, colour: string][] = [
  [30, NIGHT_COLOURS.red],
  [15, NIGHT_COLOURS.amber],
  [5, NIGHT_COLOURS.blue],
]

/** The share of travellers with symptoms as an arc from the top, clockwise. */
export function symptomaticRing(screened: number | null, symptomatic: number | null) {
  const percentage = screened ? Math.round(((symptomatic ?? 0) / screened) * 100) : 0
  const drawn = Math.min(Math.max(percentage, 0), 100)
  return {
    percentage,
    colour: RING_COLOURS.find(([from]) => percentage >= from)?.[1] ?? NIGHT_COLOURS.green,
    dash: CIRCUMFERENCE,
    offset: CIRCUMFERENCE - (drawn / 100) * CIRCUMFERENCE,
  }
}

export interface WeekSpark {
  key: keyof TrendDay
  label: string
  /** The oldest first. */
  values: number[]
  today: number
  points: string
  area: string
  end: Point
}

export function weekSparks(trend: TrendDay[]): WeekSpark[] {
  const spark = (key: keyof TrendDay, label: string): WeekSpark => {
    const values = trend.map(day => day[key])
    const points = sparkPoints(values, WEEK_BOX)
    return {
      key,
      label,
      values,
      today: values.at(-1) ?? 0,
      points: polyline(points),
      area: areaPath(points, WEEK_BOX),
      end: points.at(-1) ?? { x: 0, y: 0 },
    }
  }
  return [
    spark('total', t('Screened')),
    spark('symptomatic', t('Symptomatic')),
    spark('referrals', t('Referred')),
  ]
}

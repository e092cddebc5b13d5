import { formatCount, largestOf, percentChange, percentOf, sumOf } from '@/records/numbers'
import { serverToday } from '@/records/time/calendar'
import { formatDayKey } from './dayText'

export interface ChartBar {
  /** The labels of the first and the last item in the bar. */
  from: string
  to: string
  value: number
  /** Whole per cent of the highest bar. */
  pct: number
  /** The one highlighted bar. */
  hi: boolean
}

export interface TrendDay {
  date: string
  total: number
  symptomatic: number
}

interface BarOptions {
  max?: number
  /** The newest bar, or the first of the highest. */
  highlight?: 'last' | 'max'
}

/** Groups items into at most `max` bars, from the newest back: only the oldest bar may be short. */
export function bucketBars(
  items: readonly { label: string; value: number }[],
  { max = 14, highlight = 'last' }: BarOptions = {},
): ChartBar[] {
  const size = Math.max(1, Math.ceil(items.length / max))
  const groups = []
  for (let end = items.length; end > 0; end -= size) {
    const group = items.slice(Math.max(0, end - size), end)
    const value = sumOf(group, item => item.value)
    groups.unshift({ from: group[0]?.label ?? '', to: group.at(-1)?.label ?? '', value })
  }
  const top = largestOf(groups, group => group.value)
  const marked =
    highlight === 'max' ? groups.find(({ value }) => value > 0 && value === top) : groups.at(-1)
  return groups.map(group => ({ ...group, pct: percentOf(group.value, top), hi: group === marked }))
}

const totalOf = (days: readonly TrendDay[]) => sumOf(days, day => day.total)

/** One or two sentences on a series of days, the oldest first. */
export function describeTrend(days: readonly TrendDay[]): string {
  if (days.length === 0) return 'No screenings in this period.'
  const span = `${formatCount(days.length)} ${days.length === 1 ? 'day' : 'days'}`
  const all = totalOf(days)
  if (all === 0) return `No screenings in the ${span} shown.`
  if (days.length >= 14) return describeLastWeek(days)
  const most = largestOf(days, day => day.total)
  const busiest = formatDayKey(days.find(day => day.total === most)?.date)
  return `${formatCount(all)} screened over ${span}. Busiest day ${busiest} with ${formatCount(most)}.`
}

/** In per cent. Today has only begun, so it is left out, and its weekday in the week before. */
function weeklyChange(days: readonly TrendDay[]) {
  const [week, before] = [days.slice(-7), days.slice(-14, -7)]
  const change = percentChange(totalOf(week), totalOf(before))
  if (change === null || days.at(-1)?.date !== serverToday()) return change
  const [whole, wholeBefore] = [totalOf(week.slice(0, -1)), totalOf(before.slice(0, -1))]
  return whole === wholeBefore ? 0 : (percentChange(whole, wholeBefore) ?? change)
}

function describeLastWeek(days: readonly TrendDay[]) {
  const week = days.slice(-7)
  const change = describeChange(weeklyChange(days))
  const symptomatic = formatCount(sumOf(week, day => day.symptomatic))
  return `Last 7 days: ${formatCount(totalOf(week))} screened, ${change}. ${symptomatic} with symptoms.`
}

function describeChange(percent: number | null) {
  if (percent === null) return 'none in the 7 days before'
  if (percent === 0) return 'the same as the 7 days before'
  return `${percent > 0 ? 'up' : 'down'} ${formatCount(Math.abs(percent))}% on the 7 days before`
}

export const HOUR_AXIS = ['00:00', '12:00', '24:00']

export const hourLabel = (hour: number) => `${String(hour % 24).padStart(2, '0')}:00`

export interface HourChart {
  bars: ChartBar[]
  caption: string
}

/** Twelve bars of two hours from the counts of the hours 0 to 23, the busiest highlighted. */
export function buildHourChart(counts: readonly (number | undefined)[]): HourChart {
  const blocks = Array.from({ length: 12 }, (_, block) => ({
    label: hourLabel(2 * block),
    value: (counts[2 * block] || 0) + (counts[2 * block + 1] || 0),
  }))
  const bars = bucketBars(blocks, { max: 12, highlight: 'max' })
  const busiest = bars.find(bar => bar.hi)
  if (!busiest) return { bars, caption: 'No screenings to place by hour.' }
  const total = sumOf(bars, bar => bar.value)
  const hours = `${busiest.from}–${hourLabel(2 * bars.indexOf(busiest) + 2)}`
  const share = `${formatCount(busiest.value)} of ${formatCount(total)} screenings`
  return { bars, caption: `Busiest ${hours}, with ${share} (${percentOf(busiest.value, total)}%).` }
}

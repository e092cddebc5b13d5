/*
 * Turns datasets into the numbers, labels and colours that the dashboard's charts draw. The
 * functions keep no state and work from their arguments alone, with percentages taken from the
 * counts through `percentOf`.
 */
import { percentOf, sumOf } from '@/records/numbers'
import { daysInclusive } from '@/records/time/calendar'
import { KPI_THRESHOLDS } from '@/shell/kpiThresholds'
import { bucketBars, buildHourChart, describeTrend, type TrendDay } from '../../chartBars'
import type { Dataset } from './datasets'

const RING_COLOURS = { green: '#43A047', amber: '#FF9800', red: '#E53935' }
/** Every stage of the funnel has a bar that can be seen. */
const LEAST_FUNNEL_PERCENT = 3

/**
 * Each limit belongs to the band above it: a rate equal to `green` is already amber, and one equal
 * to `amber` is red.
 */
function symptomaticRateBand(rate: number) {
  const { green, amber } = KPI_THRESHOLDS.symptomaticRate
  if (rate < green) return 'green'
  return rate < amber ? 'amber' : 'red'
}

export const isRateHigh = (rate: number) => symptomaticRateBand(rate) === 'red'

/** The period's share of travellers with symptoms, and the colour of its ring. */
export function symptomaticRate({ symptomatic, total }: Dataset<'periodSum'>) {
  const sr = percentOf(symptomatic, total)
  return { sr, srColor: RING_COLOURS[symptomaticRateBand(sr)] }
}

/**
 * A rate of 0 gives 3, while 40 stays 40. Below 3 the result is a size to draw and no longer the
 * true rate.
 */
export const funnelPct = (rate: number) => Math.max(rate, LEAST_FUNNEL_PERCENT)

export function trendChart(series: readonly TrendDay[]) {
  const trendBars = bucketBars(series.map(({ date, total }) => ({ label: date, value: total })))
  // The newest bar stands for the width of them all in the caption. Without any bar the width is
  // 1.
  const newest = trendBars.at(-1)
  const daysPerTrendBar = newest ? daysInclusive(newest.from, newest.to) : 1
  return { trendBars, trendCaption: describeTrend(series), daysPerTrendBar }
}

export function hourChart({ buckets }: Dataset<'hmap'>) {
  // An hour that the server left out stays undefined in the list of 24, so that each value keeps
  // its place by hour.
  const totals = new Map(buckets.map(({ bucket, total }) => [bucket, total]))
  return buildHourChart(Array.from({ length: 24 }, (_, hour) => totals.get(hour)))
}

const TEMPERATURE_BANDS = [
  { key: 'high_fever', label: '≥38.5 °C', colour: '#E53935' },
  { key: 'low_grade_fever', label: '37.5–38.4 °C', colour: '#FF7043' },
  { key: 'normal', label: '36.0–37.4 °C', colour: '#26A69A' },
  { key: 'hypothermia', label: 'Under 36.0 °C', colour: '#1E88E5' },
] as const

/** None while nobody has been measured. */
export function temperatureBands({ temperature }: Dataset<'epi'>) {
  // The keys must match those of `bands` in the `epi` dataset. A band that is missing counts as 0.
  const bands = TEMPERATURE_BANDS.map(band => ({
    ...band,
    count: temperature?.bands?.[band.key] ?? 0,
  }))
  const measured = sumOf(bands, band => band.count)
  // The share is of those measured, not of all screened: counts of 1, 1, 2 and 0 give 25, 25, 50
  // and 0 per cent.
  return measured ? bands.map(band => ({ ...band, percent: percentOf(band.count, measured) })) : []
}

/** Each sex with its share of all, in whole per cent. */
export function genderShares(rows: Dataset<'epi'>['by_gender']) {
  const all = sumOf(rows, row => row.total)
  return rows.map(row => ({ ...row, genderPct: percentOf(row.total, all) }))
}

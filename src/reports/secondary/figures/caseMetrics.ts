import { percentOf } from '@/records/numbers'
import { localDateKey } from '@/records/time/timeText'
import type { ReportCase, RiskBand } from './reportCase'

export const DAY_MINUTES = 1440

/** A day with so many high or critical cases is marked. */
const SPIKE_CASES = 3

/** Each takes the cases up to its bound in minutes that no earlier one has taken. */
const TTD_BUCKETS = [
  { label: '<30m', upTo: 30 },
  { label: '30-60m', upTo: 60 },
  { label: '1-4h', upTo: 240 },
  { label: '4-12h', upTo: 720 },
  { label: '12-24h', upTo: DAY_MINUTES },
  { label: '>24h', upTo: Number.POSITIVE_INFINITY },
]

const FUNNEL_STAGES = [
  { key: 'opened', label: 'Opened', hasReached: () => true },
  {
    key: 'in_progress',
    label: 'In progress',
    hasReached: (one: ReportCase) => one.status === 'IN_PROGRESS' || one.decided,
  },
  { key: 'dispositioned', label: 'Dispositioned', hasReached: (one: ReportCase) => one.decided },
  { key: 'closed', label: 'Closed', hasReached: (one: ReportCase) => one.status === 'CLOSED' },
] as const

export type CaseMetrics = ReturnType<typeof caseMetrics>

export function caseMetrics(cases: readonly ReportCase[]) {
  const count = (isOne: (one: ReportCase) => boolean) => cases.filter(isOne).length
  const dispositioned = count(one => one.decided)
  return {
    total: cases.length,
    dispositioned,
    closed: count(one => one.status === 'CLOSED'),
    high: count(one => one.risk === 'HIGH'),
    critical: count(one => one.risk === 'CRITICAL'),
    notAssessed: count(one => one.risk === 'NONE'),
    medianTtd: shortDuration(decisionTimes(cases).median),
    dispRate: percentOf(dispositioned, cases.length),
  }
}

/**
 * In minutes. A decision in the very second of the opening does not count, and of two middle values
 * the upper one is the median.
 */
export function decisionTimes(cases: readonly ReportCase[]) {
  const times = cases.flatMap(({ minutes }) => minutes || []).sort((a, b) => a - b)
  return { times, median: times[Math.floor(times.length / 2)] }
}

/** A duration in the largest unit that it fills. */
export function roundDuration(minutes: number) {
  const whole = Math.round(minutes)
  if (whole < 60) return { count: whole, unit: 'm' } as const
  if (whole < DAY_MINUTES) return { count: Math.round(whole / 60), unit: 'h' } as const
  return { count: Math.round(whole / DAY_MINUTES), unit: 'd' } as const
}

function shortDuration(minutes: number | undefined) {
  if (minutes === undefined) return '—'
  const { count, unit } = roundDuration(minutes)
  return `${count}${unit}`
}

export function caseFunnel(cases: readonly ReportCase[]) {
  return FUNNEL_STAGES.map(({ key, label, hasReached }) => {
    const count = cases.filter(hasReached).length
    return { key, label, count, pct: percentOf(count, cases.length) }
  })
}

export interface DecisionBucket {
  label: string
  count: number
}

/** Unlike the median, these count a decision that took no time. */
export function decisionBuckets(cases: readonly ReportCase[]): DecisionBucket[] {
  const buckets = TTD_BUCKETS.map(bucket => ({ ...bucket, count: 0 }))
  for (const { minutes } of cases) {
    const bucket = minutes !== null && buckets.find(({ upTo }) => minutes <= upTo)
    if (bucket) bucket.count += 1
  }
  return buckets
}

export interface DailyRiskRow extends Record<RiskBand, number> {
  /** YYYY-MM-DD */
  key: string
  /** The day of the month. */
  short: number
  total: number
}

export const highOrCritical = (day: DailyRiskRow) => day.HIGH + day.CRITICAL
export const isSpike = (day: DailyRiskRow) => highOrCritical(day) >= SPIKE_CASES

/** The cases of each of the last days on the phone's own calendar, the oldest day first. */
export function dailyRiskHistogram(cases: readonly ReportCase[], days = 14, now = Date.now()) {
  const empty = { LOW: 0, MEDIUM: 0, HIGH: 0, CRITICAL: 0, NONE: 0, total: 0 }
  const rows = lastLocalDays(days, now).map(
    (date): DailyRiskRow => ({ key: localDateKey(date), short: date.getDate(), ...empty }),
  )
  const byDay = new Map(rows.map(row => [row.key, row]))
  for (const { day, risk } of cases) {
    const row = byDay.get(day)
    if (!row) continue
    row[risk] += 1
    row.total += 1
  }
  return rows
}

/** Each at noon, so that a change to or from summer time never moves a day. */
function lastLocalDays(days: number, now: number) {
  const today = new Date(now)
  const first = today.getDate() + 1 - days
  return Array.from(
    { length: days },
    (_, n) => new Date(today.getFullYear(), today.getMonth(), first + n, 12),
  )
}

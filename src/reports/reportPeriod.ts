import { sessionStore } from '@/records/keyValueStorage'
import { DAY_MS } from '@/records/time/calendar'

/** Both reports remember their period here, until the session ends. */
const PERIOD_KEY = 'analytics.period'

export const REPORT_PERIODS = [
  { value: 'today', label: 'Today' },
  { value: '7d', label: 'Last 7 days' },
  { value: '30d', label: 'Last 30 days' },
  { value: '90d', label: 'Last 90 days' },
  { value: 'all', label: 'All time' },
] as const

export type ReportPeriod = (typeof REPORT_PERIODS)[number]['value']

const periodNamed = (key: unknown) => REPORT_PERIODS.find(({ value }) => value === key)

export function loadReportPeriod(fallback: ReportPeriod = 'today'): ReportPeriod {
  return periodNamed(sessionStore.get(PERIOD_KEY))?.value ?? fallback
}

export function saveReportPeriod(period: ReportPeriod) {
  sessionStore.set(PERIOD_KEY, period)
}

export const reportPeriodLabel = (period: string) => periodNamed(period)?.label ?? period

/**
 * Where a period begins on the phone's own clock; 0 for all time. The whole days of the server's
 * calendar are in `periodRange.ts`.
 */
export function reportPeriodStartMs(period: ReportPeriod, now = Date.now()): number {
  if (period === 'all') return 0
  if (period === 'today') return new Date(now).setHours(0, 0, 0, 0)
  return now - Number.parseInt(period, 10) * DAY_MS
}

/** How many filters are not as they were at first. */
export function countChangedFields<Filters extends object>(current: Filters, defaults: Filters) {
  const textOf = (filters: Filters, key: string) => String(Reflect.get(filters, key) ?? '')
  return Object.keys(current).filter(key => textOf(current, key) !== textOf(defaults, key)).length
}

import { addDays } from '@/records/time/calendar'
import { t } from '@/shell/language/translate'

export const ALERT_LIST_PERIODS = [
  { key: '7d', label: () => t('7 Days'), days: 7 },
  { key: '30d', label: () => t('30 Days'), days: 30 },
  { key: '90d', label: () => t('90 Days'), days: 90 },
  { key: 'all', label: () => t('All Time'), days: null },
] as const

export type Period = (typeof ALERT_LIST_PERIODS)[number]

export const [, DEFAULT_PERIOD, , ALL_TIME] = ALERT_LIST_PERIODS

/** Days of the phone's calendar as YYYY-MM-DD, both included; null for all time. */
type PeriodWindow = { from: string; to: string } | null

export function periodWindow({ days }: Period, today: string): PeriodWindow {
  return days ? { from: addDays(today, -days), to: today } : null
}

export function isInPeriod(day: string, window: PeriodWindow) {
  return !window || (day >= window.from && day <= window.to)
}

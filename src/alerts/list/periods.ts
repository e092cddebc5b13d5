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

/**
 * The server's date on which a period begins; empty for all time. It has no last day, since a phone
 * whose date lies behind would hide the newest alerts.
 */
export function firstDay({ days }: Period, today: string) {
  return days ? addDays(today, -days) : ''
}

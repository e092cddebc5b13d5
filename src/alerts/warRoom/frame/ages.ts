import { formatDayMonth, minutesSince } from '@/records/time/timeText'
import { t } from '@/shell/language/translate'
import { agoText } from '@/shell/wording'

const DAY_MINUTES = 24 * 60

/** For the ribbon: hours for two days, then days. */
export function openAge(createdAt: unknown) {
  const minutes = minutesSince(createdAt, 'server')
  if (minutes === null) return { value: '0', unit: t('h') }
  if (minutes >= 2 * DAY_MINUTES) {
    return { value: String(Math.floor(minutes / DAY_MINUTES)), unit: t('d') }
  }
  return { value: minutes < 60 ? '<1' : String(Math.floor(minutes / 60)), unit: t('h') }
}

/** "5m ago"; after a week the day itself. Empty without a time. */
export function relativeAge(time: unknown) {
  const minutes = minutesSince(time, 'server')
  if (minutes === null) return ''
  if (minutes < 1) return t('just now')
  return minutes < 7 * DAY_MINUTES ? agoText(time, 'server') : formatDayMonth(time, 'server')
}

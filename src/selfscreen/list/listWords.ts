/*
 * Puts into translated words whose rows the list shows, which days they cover and why a load
 * failed. Each function works from its argument alone, but for the language and, in the window's
 * label, today's date.
 */
import { type MaybeUser, userScope } from '@/records/access/roles'
import { DAY_MS } from '@/records/time/calendar'
import { parseTimestamp } from '@/records/time/timestamps'
import { formatDayMonth, isToday } from '@/records/time/timeText'
import { t, tf, tn } from '@/shell/language/translate'

/** The days that the server's list covers. */
export interface DateWindow {
  from: string
  to: string
  all: boolean
}

export interface LoadError {
  status: number
  message: string
}

export function scopeName(user: MaybeUser) {
  switch (userScope(user).level) {
    case 'NATIONAL':
      return t('All points of entry')
    case 'POE':
      return user?.poe_name || t('Your point of entry')
    case 'DISTRICT': {
      // The ending goes because the template adds its own: "Northgate District" becomes "Northgate
      // district", not "Northgate District district".
      const name = user?.district_name?.replace(/ district$/i, '')
      return name ? tf('{name} district', { name }) : t('Your district')
    }
    case 'PHEOC': {
      const name = user?.province_name?.replace(/ province$/i, '')
      return name ? tf('{name} province', { name }) : t('Your province')
    }
    default:
      return t('Your area')
  }
}

const lastDays = (days: number) => tn(days, 'last {n} day', 'last {n} days')

export function windowLabel(window: DateWindow | null) {
  if (window?.all) return t('all dates')
  if (!window?.from || !window.to) return lastDays(30)
  const { from, to } = window
  // Both ends count: the 1st to the 30th lie 29 days apart and make 30. A window that ends before
  // today, or is reversed, is named by its two dates.
  const days = Math.round((parseTimestamp(to, 'wall') - parseTimestamp(from, 'wall')) / DAY_MS) + 1
  if (days > 0 && isToday(to, 'wall')) return lastDays(days)
  return `${formatDayMonth(from, 'wall')} – ${formatDayMonth(to, 'wall')}`
}

export function errorLine({ status, message }: LoadError) {
  // A message that itself opens with these words would say them twice, so it is dropped.
  const line = tf('Could not load ({status})', { status })
  return message && !/^could not load/i.test(message) ? `${line} — ${message}` : line
}

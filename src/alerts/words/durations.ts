import { readCount } from '@/records/values'
import { tf, tn } from '@/shell/language/translate'
import { formatMinutesText } from '@/shell/wording'

export interface WholeDuration {
  count: number
  unit: 'minute' | 'hour' | 'day'
}

/** A length of time in the one unit that suits it, rounded down; null when it is no number. */
export function wholeDuration(value: unknown): WholeDuration | null {
  const signed = readCount(value)
  if (signed === null) return null
  const hours = Math.abs(signed)
  if (hours < 2) return { count: Math.max(Math.floor(hours * 60), 1), unit: 'minute' }
  if (hours < 48) return { count: Math.floor(hours), unit: 'hour' }
  return { count: Math.floor(hours / 24), unit: 'day' }
}

/** "12 minutes", "47 hours", "3 days". */
export function durationFromHours(hours: unknown) {
  const duration = wholeDuration(hours)
  if (!duration) return ''
  const { count, unit } = duration
  if (unit === 'minute') return tn(count, '{n} minute', '{n} minutes')
  return unit === 'hour' ? tn(count, '{n} hour', '{n} hours') : tn(count, '{n} day', '{n} days')
}

/** "12m", "47h", "3d"; a dash when it is no number. */
export function shortHoursText(hours: unknown) {
  const duration = wholeDuration(hours)
  if (!duration) return '—'
  const { count: n, unit } = duration
  if (unit === 'minute') return tf('{n}m', { n })
  return unit === 'hour' ? tf('{n}h', { n }) : tf('{n}d', { n })
}

/** "1 h 30 min", "15 days". */
export function formatHours(value: unknown) {
  const hours = readCount(value)
  return hours === null ? '' : formatMinutesText(Math.round(hours * 60))
}

/*
 * Turns a timestamp into a short age, as a length of waiting or as a time ago. The formatters
 * share one calculation and differ in wording and language. For an unreadable time, the waiting
 * ages give a dash and the other an empty text.
 */
import { parseTimestamp } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'

/** The time since then, rounded in the largest unit that it has reached; null when unreadable. */
function elapsed(at: unknown) {
  const then = parseTimestamp(at, 'device')
  if (!then) return null
  // A phone's clock may lag behind the timestamp; the age is then 0, not negative.
  const seconds = Math.max(0, Math.floor((Date.now() - then) / 1000))
  if (seconds < 60) return { unit: 'second', n: seconds } as const
  // The unit is chosen before rounding, so 3590 s reads as 60 minutes, not 1 hour.
  if (seconds < 3600) return { unit: 'minute', n: Math.round(seconds / 60) } as const
  if (seconds < 86_400) return { unit: 'hour', n: Math.round(seconds / 3600) } as const
  return { unit: 'day', n: Math.round(seconds / 86_400) } as const
}

const AGES = { second: 'under a minute', minute: '{n} min', hour: '{n} h', day: '{n} d' }

/** In English, for a text that is copied. */
export function englishWaitAge(at: unknown) {
  const age = elapsed(at)
  return age ? AGES[age.unit].replace('{n}', String(age.n)) : '—'
}

export function formatWaitAge(at: unknown) {
  const age = elapsed(at)
  return age ? tf(AGES[age.unit], { n: age.n }) : '—'
}

export function formatAgo(at: unknown) {
  const age = elapsed(at)
  if (!age) return ''
  const { unit, n } = age
  if (unit === 'second') return t('just now')
  if (unit === 'minute') return tf('{n}m ago', { n })
  return unit === 'hour' ? tf('{n}h ago', { n }) : tf('{n}d ago', { n })
}

import { formatTime } from '@/records/time/timeText'
import { t, tf } from '@/shell/language/translate'

const MINUTE_MS = 60_000

/** Whole minutes from one time to another, never below 0. */
export function wholeMinutes(from: number, to: number) {
  return Math.max(0, Math.floor((to - from) / MINUTE_MS))
}

/** How long the oldest record has been waiting to be sent. */
export function waitText(minutes: number) {
  if (minutes < 1) return t('under a minute')
  if (minutes < 60) return tf('{minutes} min', { minutes })
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return tf('{hours} h {minutes} min', { hours, minutes: minutes % 60 })
  return tf('{days} d {hours} h', { days: Math.floor(hours / 24), hours: hours % 24 })
}

/** When the page was last brought up to date; 0 stands for never. */
export function updatedLine(loadedAt: number, now: number, online: boolean) {
  if (!loadedAt) return online ? t('Loading…') : t('Offline — showing what this device last saw')
  const minutes = wholeMinutes(loadedAt, now)
  const parts = [tf('Updated {time}', { time: formatTime(loadedAt) })]
  if (minutes) parts.push(tf('{count} min ago', { count: minutes }))
  if (!online) parts.push(t('offline'))
  return parts.join(' · ')
}

/** The age of the activity list; empty while there is none. */
export function feedAge(loadedAt: number, now: number) {
  if (!loadedAt) return ''
  const minutes = wholeMinutes(loadedAt, now)
  if (minutes === 0) return t('Updated just now')
  const age = minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h`
  return tf('Updated {age} ago', { age })
}

/** How long ago something happened, as short as it can be told. */
export function eventAge(minutes: number | null) {
  if (minutes === null) return ''
  if (minutes < 1) return t('now')
  if (minutes < 60) return `${Math.floor(minutes)}m`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours}h` : tf('{days}d', { days: Math.floor(hours / 24) })
}

import { formatTime } from '@/records/timeText'
import { t } from '@/shell/language/translate'

const MINUTE_MS = 60_000

/** Whole minutes from one time to another, never below 0. */
export function wholeMinutes(from: number, to: number) {
  return Math.max(0, Math.floor((to - from) / MINUTE_MS))
}

/** How long the oldest record has been waiting to be sent. */
export function waitText(minutes: number) {
  if (minutes < 1) return t('under a minute')
  if (minutes < 60) return `${minutes} ${t('min')}`
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return `${hours} ${t('h')} ${minutes % 60} ${t('min')}`
  return `${Math.floor(hours / 24)} ${t('d')} ${hours % 24} ${t('h')}`
}

/** When the page was last brought up to date; 0 stands for never. */
export function updatedLine(loadedAt: number, now: number, online: boolean) {
  if (!loadedAt) return online ? t('Loading…') : t('Offline — showing what this device last saw')
  const minutes = wholeMinutes(loadedAt, now)
  const parts = [`${t('Updated')} ${formatTime(loadedAt)}`]
  if (minutes) parts.push(t('{count} min ago').replace('{count}', String(minutes)))
  if (!online) parts.push(t('offline'))
  return parts.join(' · ')
}

/** The age of the activity list; empty while there is none. */
export function feedAge(loadedAt: number, now: number) {
  if (!loadedAt) return ''
  const minutes = wholeMinutes(loadedAt, now)
  if (minutes === 0) return t('Updated just now')
  const age = minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h`
  return t('Updated {age} ago').replace('{age}', age)
}

/** How long ago something happened, as short as it can be told. */
export function eventAge(minutes: number | null) {
  if (minutes === null) return ''
  if (minutes < 1) return t('now')
  if (minutes < 60) return `${Math.floor(minutes)}m`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours}h` : `${Math.floor(hours / 24)}${t('d')}`
}

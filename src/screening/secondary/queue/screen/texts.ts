/*
 * Words and tones for showing a queue row: its name, age, status and temperature, and how fresh
 * the list is. Each function works from its arguments alone and keeps no state, so a caller passes
 * the current clock or age again to renew a text.
 */
import { temperatureBand, toCelsius } from '@/records/temperature'
import { parseSqlTimestamp } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { referralSexLabel, temperatureText } from '../../labels'
import { TOO_LONG_MINUTES } from '../grouping'
import type { QueueRow } from '../queueRow'

const LONG_MINUTES = 15

export function updatedLine(lastRefreshAt: string | null, clockMs: number) {
  const refreshedMs = parseSqlTimestamp(lastRefreshAt)
  if (!refreshedMs) return t('not updated yet')
  // A refresh stamped later than the clock counts as 0 s. Rounding comes before the choice of
  // unit: 59.6 s becomes 60 and reads as 1 min, and 119 s is still 1 min.
  const seconds = Math.max(0, Math.round((clockMs - refreshedMs) / 1000))
  return seconds < 60
    ? tf('updated {seconds} s ago', { seconds })
    : tf('updated {minutes} min ago', { minutes: Math.floor(seconds / 60) })
}

export function travellerName({ traveler_full_name, gender }: QueueRow) {
  if (traveler_full_name) return traveler_full_name
  const anonymous = t('Anonymous traveler')
  return gender ? `${t(referralSexLabel(gender))} · ${anonymous}` : anonymous
}

/**
 * Only an open referral gets a tone: none at 14 minutes, a warning from 15, danger from
 * TOO_LONG_MINUTES on.
 */
export function ageTone({ notification_status }: QueueRow, minutes: number): Tone | undefined {
  if (notification_status !== 'OPEN' || minutes < LONG_MINUTES) return undefined
  return minutes < TOO_LONG_MINUTES ? 'warning' : 'danger'
}

export function statusTone({ notification_status }: QueueRow): Tone {
  if (notification_status === 'CLOSED') return 'neutral'
  return notification_status === 'OPEN' ? 'info' : 'brand'
}

/** Null when none was taken. A value that is no number is shown as it was written. */
export function temperatureOf({ temperature_value: value, temperature_unit: unit }: QueueRow) {
  if (value === null) return null
  const tones = { crit: 'danger', warn: 'warning', normal: undefined } as const
  // The band is judged in Celsius whatever the row's unit; without a band the text stays untoned.
  return {
    text: temperatureText(value, unit) || `${value}°${unit ?? 'C'}`,
    tone: tones[temperatureBand(toCelsius(value, unit)) ?? 'normal'],
  }
}

/*
 * Measures an alert against its time windows and puts the hours left into words. An unacknowledged
 * alert counts from its creation, an acknowledged one from its acknowledgement.
 */
import type { ServerAlertRow } from '@/records/kinds/alert'
import { guessClockMode, parseTimestamp } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'
import { HOUR_MS } from '../escalation/timeliness'

// Unlike the targets on the card, these windows are the same for every risk.
const ACKNOWLEDGE_WINDOW_HOURS = 24
const RESPONSE_WINDOW_HOURS = 168
/**
 * Six hours before the acknowledgement window ends.
 */
const AT_RISK_AFTER_HOURS = 18

/** 0 for a time that is missing or cannot be read. */
function hoursSince(alert: ServerAlertRow, field: 'created_at' | 'acknowledged_at', now: number) {
  const time = parseTimestamp(alert[field], guessClockMode(alert))
  // Passes a 0 on, which would otherwise count as an age of decades.
  return time && (now - time) / HOUR_MS
}

function isOlderThan(alert: ServerAlertRow, hours: number, now: number) {
  if (alert.status === 'CLOSED') return false
  // The flag on the row is enough by itself, for both limits.
  return Boolean(alert.overdue_24h) || hoursSince(alert, 'created_at', now) > hours
}

export const isOverdue = (alert: ServerAlertRow, now: number) =>
  isOlderThan(alert, ACKNOWLEDGE_WINDOW_HOURS, now)
export const isAtRisk = (alert: ServerAlertRow, now: number) =>
  isOlderThan(alert, AT_RISK_AFTER_HOURS, now)

export function hoursLeft(alert: ServerAlertRow, now: number) {
  const left = alert.acknowledged_at
    ? RESPONSE_WINDOW_HOURS - hoursSince(alert, 'acknowledged_at', now)
    : ACKNOWLEDGE_WINDOW_HOURS - hoursSince(alert, 'created_at', now)
  // Never negative, so a missed window gives exactly 0, which reads as OVERDUE.
  return Math.max(left, 0)
}

export function timeLeftText(hours: number) {
  if (hours <= 0) return t('OVERDUE')
  if (hours < 1) return tf('{n}m left', { n: Math.round(hours * 60) })
  if (hours < 24) return tf('{n}h left', { n: Math.round(hours) })
  return tf('{n}d left', { n: (hours / 24).toFixed(1) })
}

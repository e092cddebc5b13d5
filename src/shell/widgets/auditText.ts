/*
 * Builds the one-line audit text of a record from its timestamps and names. Both times go through
 * `parseTimestamp` with the same clock; the edit is then told by its age, the creation by its
 * date, and each part is left out without its time.
 */
import { type ClockMode, parseTimestamp } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'

const MINUTE_MS = 60_000

function ageText(time: number) {
  // A time ahead of this device's clock gives negative minutes and so reads "just now".
  const minutes = Math.round((Date.now() - time) / MINUTE_MS)
  if (minutes < 1) return t('just now')
  if (minutes < 60) return tf('{count} min ago', { count: minutes })
  // Each unit is rounded from the rounded one before: 90 minutes become 1.5 and so 2 h, 50 hours
  // become 2 d. From 30 days on the date takes over.
  const hours = Math.round(minutes / 60)
  if (hours < 48) return tf('{count} h ago', { count: hours })
  const days = Math.round(hours / 24)
  return days < 30 ? tf('{count} d ago', { count: days }) : dateText(time)
}

function dateText(time: number) {
  return new Date(time).toLocaleDateString(undefined, {
    day: '2-digit',
    month: 'short',
    year: 'numeric',
  })
}

export interface AuditFields {
  createdAt?: string
  updatedAt?: string
  createdBy?: string
  updatedBy?: string
  /** Whose clock wrote the two times. */
  clock?: ClockMode
}

/** Who edited a record and how long ago, who created it and when; empty without any time. */
export function auditText({
  createdAt,
  updatedAt,
  createdBy,
  updatedBy,
  clock = 'server',
}: AuditFields) {
  const edited = parseTimestamp(updatedAt, clock)
  const created = parseTimestamp(createdAt, clock)
  const parts: string[] = []
  if (edited) {
    const who = updatedBy ? tf('Edited by {name}', { name: updatedBy }) : t('Edited')
    parts.push(`${who} · ${ageText(edited)}`)
  }
  if (created) {
    const who = createdBy ? tf('Created by {name}', { name: createdBy }) : t('Created')
    parts.push(`${who} · ${dateText(created)}`)
  }
  return parts.join('  ·  ')
}

import { type ClockMode, parseTimestamp } from '@/records/timestamps'
import { t } from '@/shell/language/translate'

const MINUTE_MS = 60_000

function ageText(time: number) {
  const minutes = Math.round((Date.now() - time) / MINUTE_MS)
  if (minutes < 1) return t('just now')
  if (minutes < 60) return t('{count} min ago').replace('{count}', String(minutes))
  const hours = Math.round(minutes / 60)
  if (hours < 48) return t('{count} h ago').replace('{count}', String(hours))
  const days = Math.round(hours / 24)
  return days < 30 ? t('{count} d ago').replace('{count}', String(days)) : dateText(time)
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
  const by = (name?: string) => (name ? ` ${t('by')} ${name}` : '')
  const parts: string[] = []
  if (edited) parts.push(`${t('Edited')}${by(updatedBy)} · ${ageText(edited)}`)
  if (created) parts.push(`${t('Created')}${by(createdBy)} · ${dateText(created)}`)
  return parts.join('  ·  ')
}

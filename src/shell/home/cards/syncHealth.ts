import { readCount } from '@/records/values'
import { t, tn } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { SyncHealth } from '../homeData'

const number = (value: unknown) => readCount(value) ?? 0

/** How much of the area's records has reached the server, in percent. */
export function areaSyncShare(health: SyncHealth | null) {
  const total =
    number(health?.primary_screenings?.total) +
    number(health?.secondary_screenings?.total) +
    number(health?.notifications?.total) +
    number(health?.alerts?.total)
  if (!total) return 100
  return Math.round(((total - number(health?.grand_total_unsynced)) / total) * 100)
}

/** What the phones of the area have still to send, by kind. */
export function unsentInArea(health: SyncHealth | null) {
  return [
    { label: t('Primary'), count: number(health?.primary_screenings?.pending) },
    { label: t('Cases'), count: number(health?.secondary_screenings?.pending) },
    { label: t('Alerts'), count: number(health?.alerts?.pending) },
  ]
}

export function shareTone(share: number): Tone {
  if (share >= 95) return 'success'
  return share >= 80 ? 'warning' : 'danger'
}

/** A record may wait an hour before its officer should look for a network. */
export function waitTone(minutes: number): Tone | undefined {
  if (minutes < 60) return undefined
  return minutes < 240 ? 'warning' : 'danger'
}

export function attentionText(count: number) {
  return tn(
    count,
    '{n} record needs attention — server refused them. Tap to review.',
    '{n} records need attention — server refused them. Tap to review.',
  )
}

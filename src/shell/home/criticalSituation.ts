import { t, tn } from '@/shell/language/translate'
import type { HomeFigures } from './figures'
import type { HomeLive } from './homeData'

/** In one line, with the screen on which it can be dealt with. */
export interface CriticalSituation {
  text: string
  route: string
}

/** How much is critical, of each kind that the situation may tell of; null where nobody has said. */
export function criticalCounts(figures: HomeFigures, live: HomeLive | null) {
  const isSet = (flag: unknown) => live && Number(flag === true)
  return [
    figures.criticalAlerts,
    figures.criticalReferrals,
    isSet(live?.has_critical_alert),
    isSet(live?.queue_critical),
  ]
}

/** What is critical right now, if anything is. */
export function criticalSituation(
  { criticalAlerts, criticalReferrals }: HomeFigures,
  live: HomeLive | null,
): CriticalSituation | null {
  if (criticalAlerts) {
    const text = tn(
      criticalAlerts,
      '{n} CRITICAL alert require immediate attention',
      '{n} CRITICAL alerts require immediate attention',
    )
    return { text, route: '/alerts' }
  }
  if (criticalReferrals) {
    const text = tn(
      criticalReferrals,
      '{n} CRITICAL referral awaiting secondary screening',
      '{n} CRITICAL referrals awaiting secondary screening',
    )
    return { text, route: '/NotificationsCenter' }
  }
  const isCritical = live?.has_critical_alert === true || live?.queue_critical === true
  return isCritical ? { text: t('Critical situation detected'), route: '/alerts' } : null
}

import { t, tn } from '@/shell/language/translate'
import type { HomeFigures } from './figures'
import type { HomeLive } from './homeData'

/** What is critical right now in one line, or the empty text. */
export function criticalSituation(
  { criticalAlerts, criticalReferrals }: HomeFigures,
  live: HomeLive | null,
) {
  if (criticalAlerts > 0) {
    return tn(
      criticalAlerts,
      '{n} CRITICAL alert require immediate attention',
      '{n} CRITICAL alerts require immediate attention',
    )
  }
  if (criticalReferrals > 0) {
    return tn(
      criticalReferrals,
      '{n} CRITICAL referral awaiting secondary screening',
      '{n} CRITICAL referrals awaiting secondary screening',
    )
  }
  const isCritical = live?.has_critical_alert === true || live?.queue_critical === true
  return isCritical ? t('Critical situation detected') : ''
}

import { t } from '@/shell/language/translate'
import type { HomeFigures } from './figures'
import type { HomeLive } from './homeData'

/** What is critical right now in one line, or the empty text. */
export function criticalSituation(
  { criticalAlerts, criticalReferrals }: HomeFigures,
  live: HomeLive | null,
) {
  if (criticalAlerts > 0) {
    const alerts = criticalAlerts > 1 ? t('CRITICAL alerts') : t('CRITICAL alert')
    return `${criticalAlerts} ${alerts} ${t('require immediate attention')}`
  }
  if (criticalReferrals > 0) {
    const referrals = criticalReferrals > 1 ? t('CRITICAL referrals') : t('CRITICAL referral')
    return `${criticalReferrals} ${referrals} ${t('awaiting secondary screening')}`
  }
  const isCritical = live?.has_critical_alert === true || live?.queue_critical === true
  return isCritical ? t('Critical situation detected') : ''
}

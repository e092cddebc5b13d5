import type { PrimaryScreeningRecord } from './kinds/primaryScreening'
import type { ReferralNotification } from './kinds/referral'
import { hasServerId } from './sync/syncFields'

/**
 * The server gives a referral that was made on this phone a uuid of its own, and knows the case by
 * that alone. This path tells it, as `notification_uuid`; null where nothing is to be asked.
 */
export function referralUuidPath(
  referral: ReferralNotification | null,
  screening: PrimaryScreeningRecord | null,
): string | null {
  const isMadeHere = referral && referral.device_id !== 'SERVER'
  if (!isMadeHere || referral.server_uuid || !screening?.id || !hasServerId(screening)) return null
  return `/primary-records/${encodeURIComponent(screening.id)}`
}

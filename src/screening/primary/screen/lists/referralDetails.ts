import { t } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { NO_VALUE } from '@/shell/wording'
import type { QueuedReferral } from '../../captureState'
import { formatDayTime } from '../captureTimes'
import { directionText, serverIdText, sexText, temperatureText } from './detailTexts'

/** Everything that the sheet of a referral tells, in its order. */
export function referralDetails(referral: QueuedReferral): DetailRow[] {
  const { primary } = referral
  return [
    { label: t('Traveler'), value: primary?.traveler_full_name || NO_VALUE },
    { label: t('Sex'), value: sexText(primary) },
    { label: t('Direction'), value: directionText(primary) },
    { label: t('Temperature'), value: temperatureText(primary, NO_VALUE) },
    { label: t('Reason'), value: referral.reason_text || NO_VALUE },
    { label: t('Created'), value: formatDayTime(referral.created_at) },
    { label: t('Server ID'), value: serverIdText(referral) },
  ]
}

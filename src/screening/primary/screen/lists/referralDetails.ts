import { t } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import type { QueuedReferral } from '../../captureState'
import { formatDayTime } from '../captureTimes'
import { directionText, NOTHING, serverIdText, sexText, temperatureText } from './detailTexts'

/** Everything that the sheet of a referral tells, in its order. */
export function referralDetails(referral: QueuedReferral): DetailRow[] {
  const { primary } = referral
  return [
    { label: t('Traveler'), value: primary?.traveler_full_name || NOTHING },
    { label: t('Sex'), value: sexText(primary) },
    { label: t('Direction'), value: directionText(primary) },
    { label: t('Temperature'), value: temperatureText(primary, NOTHING) },
    { label: t('Reason'), value: referral.reason_text || NOTHING },
    { label: t('Created'), value: formatDayTime(referral.created_at) },
    { label: t('Server ID'), value: serverIdText(referral) },
  ]
}

import { t } from '@/shell/language/translate'
import { choiceSheet } from '@/shell/widgets/sheets/choiceSheet'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { CLOSE_WITHOUT_SCREENING_REASONS, type CloseReason } from './closeWithoutScreening'

interface Asking {
  travellerName?: string
  /** The officer had only opened the wrong card. */
  backToQueue?: () => unknown
}

/** Asks why a traveller is not screened; null when the case is to stay open. */
export async function askCloseReason({ travellerName, backToQueue }: Asking = {}) {
  const reasons = CLOSE_WITHOUT_SCREENING_REASONS.map(({ code, label }) => ({
    value: code,
    label: t(label),
  }))
  const reason = await choiceSheet<CloseReason>(t('Close without screening'), reasons, {
    subtitle: travellerName || t('Why is this traveller not being screened?'),
    cancelText: t('Keep the case open'),
  })
  if (reason !== 'OPENED_BY_MISTAKE') return reason
  // The mistake may be the referral or the tap on its card, and a closed traveller is seen by nobody.
  const isReferralMistaken = await confirmSheet({
    title: t('Nobody has examined this traveller.'),
    confirmText: t('Close the referral'),
    cancelText: t('Back to the queue'),
    destructive: true,
    onDecline: backToQueue,
  })
  return isReferralMistaken ? reason : null
}

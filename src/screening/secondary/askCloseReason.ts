import { t } from '@/shell/language/translate'
import { choiceSheet } from '@/shell/widgets/sheets/choiceSheet'
import { CLOSE_WITHOUT_SCREENING_REASONS, type CloseReason } from './closeWithoutScreening'

/** Asks why a traveller is not screened; null when the case is to stay open. */
export function askCloseReason(travellerName?: string): Promise<CloseReason | null> {
  const reasons = CLOSE_WITHOUT_SCREENING_REASONS.map(({ code, label }) => ({
    value: code,
    label: t(label),
  }))
  return choiceSheet(t('Close without screening'), reasons, {
    subtitle: travellerName || t('Why is this traveller not being screened?'),
    cancelText: t('Keep the case open'),
  })
}

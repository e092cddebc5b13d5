import { t } from '@/shell/language/translate'
import { castrelToast } from '@/shell/widgets/toasts'

/** For a scan that the officer has confirmed, and that the form can use nothing of. */
export function tellNothingTakenOver() {
  const message = t('Nothing could be taken over from this document. Please type the details.')
  void castrelToast(message, 'warning', { duration: 4000, position: 'bottom', replace: true })
}

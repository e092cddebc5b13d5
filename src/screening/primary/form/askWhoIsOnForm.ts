import { t } from '@/shell/language/translate'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import type { CaptureState } from '../captureState'
import { resetCaptureForm } from './nextTraveller'

/**
 * Whether to go on with a pass, after a word on whose form it is: the next traveller's is emptied.
 * False when the officer says neither; the form then stays as it is.
 */
export async function askWhoIsOnForm(state: CaptureState) {
  const scan = state.scanSequence
  let isNext = false
  const isSame = await confirmSheet({
    title: t('Same traveller?'),
    subtitle: state.form.name,
    message: t('The form is already begun. Is it for the traveller of this pass?'),
    confirmText: t('Same traveller'),
    cancelText: t('Clear · next traveller'),
    onDecline: () => (isNext = true),
  })
  if (scan !== state.scanSequence) return false
  if (isNext) resetCaptureForm(state)
  return isSame || isNext
}

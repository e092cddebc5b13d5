import type { JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { castrelToast } from '@/shell/widgets/toasts'

const DURATION_MS = 3200

export function toast(message: string, colour: 'success' | 'warning' | 'danger' = 'success') {
  void castrelToast(message, colour, { duration: DURATION_MS, replace: true })
}

/** Why the server did not do it: in its own words, where it has any. */
export function refusalText({ failure, message, status }: JsonAnswer) {
  if (failure) return t('The server could not be reached')
  return message || tf('The server answered {status}', { status })
}

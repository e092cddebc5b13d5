import type { JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { toaster } from '@/shell/widgets/toaster'

export const toast = toaster(3200)

/** Why the server did not do it: in its own words, where it has any. */
export function refusalText({ failure, message, status }: JsonAnswer) {
  if (failure) return t('The server could not be reached')
  return message || tf('The server answered {status}', { status })
}

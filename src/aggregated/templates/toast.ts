import type { JsonAnswer } from '@/records/server/requestJson'
import { toaster } from '@/shell/widgets/toaster'

export const toast = toaster(2800)

/** Whether the server took a change; when it did not, says why. */
export function isTaken(answer: JsonAnswer, fallback: string) {
  if (!answer.accepted) toast(answer.message || fallback, 'danger')
  return answer.accepted
}

import { castrelToast } from '@/shell/widgets/toasts'

export type NoticeTone = 'success' | 'warning' | 'danger'

const DURATION_MS = 2800

/** The toast of the administration screens: one at a time. */
export function notify(text: string, tone: NoticeTone, duration = DURATION_MS) {
  void castrelToast(text, tone, { duration, replace: true })
}

import { toaster } from '@/shell/widgets/toaster'

export type NoticeTone = 'success' | 'warning' | 'danger'

/** The toast of the administration screens. */
export const notify = toaster(2800)

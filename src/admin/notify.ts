import { toaster } from '@/shell/widgets/toaster'

export type NoticeTone = 'success' | 'warning' | 'danger'

/** The toast of the administration screens. */
export const notify = toaster(2800)

/** For what takes a while to read. */
export const notifyLonger = toaster(10_000)

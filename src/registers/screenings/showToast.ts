/*
 * Makes the one toast function that the export and the sending share.
 */
import { toaster } from '@/shell/widgets/toaster'

export const showToast = toaster(3200)

/*
 * Makes one toast function with 3000 for its importers to share.
 */
import { toaster } from '@/shell/widgets/toaster'

export const toast = toaster(3000)

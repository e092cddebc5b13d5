/*
 * Makes the toast function that the sync code shares, set to 3000.
 */
import { toaster } from '../toaster'

export const toast = toaster(3000)

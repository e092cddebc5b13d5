/*
 * Creates the toaster that `usePreferences` shows its messages with.
 */
import { toaster } from '../toaster'

export const toast = toaster(2500)

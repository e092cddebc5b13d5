import { castrelToast } from './toasts'

/** A screen's one toast: each message takes the place of the last. */
export function toaster(durationMs: number) {
  return (message: string, colour: Parameters<typeof castrelToast>[1] = 'success') =>
    void castrelToast(message, colour, { duration: durationMs, replace: true })
}

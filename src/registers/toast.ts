import { castrelToast } from '@/shell/widgets/toasts'

export type ToastColour = 'success' | 'warning' | 'danger'

/** A register shows one toast at a time. */
export function toastChannel(duration: number) {
  return (message: string, colour: ToastColour = 'success') =>
    void castrelToast(message, colour, { duration, replace: true })
}

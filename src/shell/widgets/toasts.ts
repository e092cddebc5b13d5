import { type ToastButton, toastController } from '@ionic/vue'
import { errorText } from '@/records/logger/errorText'
import './overlays.css'

const DURATION_MS = 2500
const MAX_CHARACTERS = 240

type ToastColour = 'primary' | 'success' | 'warning' | 'danger' | 'medium' | 'dark'

interface ToastOptions {
  /** How long it stays, in milliseconds; 0 until it is dismissed. */
  duration?: number
  buttons?: ToastButton[]
}

/** A short notice at the top of the screen. Never fails: a lost notice must not stop the work. */
export async function castrelToast(
  message: string | null | undefined,
  color: ToastColour = 'warning',
  { duration = DURATION_MS, buttons }: ToastOptions = {},
) {
  if (!message) return
  try {
    const toast = await toastController.create({
      message: String(message).slice(0, MAX_CHARACTERS),
      color,
      position: 'top',
      duration: Number.isFinite(duration) ? duration : DURATION_MS,
      cssClass: 'castrel-toast',
      buttons,
      // It lies over the screen's title and buttons.
      swipeGesture: 'vertical',
    })
    await toast.present()
  } catch (error) {
    console.debug('[castrel] toast failed:', errorText(error))
  }
}

export const castrelError = (message: string) => castrelToast(message, 'danger')
export const castrelInfo = (message: string) => castrelToast(message, 'primary')

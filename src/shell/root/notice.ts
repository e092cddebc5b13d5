import { toastController } from '@ionic/vue'

/** A passing note of the application itself, below the screen's own notices at the top. */
export async function showNotice(
  message: string,
  { duration, color = 'primary' }: { duration: number; color?: 'primary' | 'warning' },
) {
  const toast = await toastController.create({ message, duration, color, position: 'bottom' })
  await toast.present()
}

import { alertController } from '@ionic/vue'
import { t } from '@/shell/language/translate'
import './overlays.css'

interface ConfirmOptions {
  title?: string
  message?: string
  confirmText?: string
  cancelText?: string
  /** The confirmed action cannot be taken back. */
  destructive?: boolean
}

/** Asks yes or no; true only when the confirm button was pressed. */
export async function confirmSheet({
  title,
  message = '',
  confirmText = t('Confirm'),
  cancelText = t('Cancel'),
  destructive = false,
}: ConfirmOptions = {}): Promise<boolean> {
  const confirmRole = destructive ? 'destructive' : 'confirm'
  const dialog = await alertController.create({
    header: title,
    message,
    cssClass: 'castrel-confirm-sheet',
    backdropDismiss: true,
    htmlAttributes: { translate: 'no' },
    buttons: [
      { text: cancelText, role: 'cancel' },
      { text: confirmText, role: confirmRole },
    ],
  })
  const dismissed = dialog.onDidDismiss()
  await dialog.present()
  const { role } = await dismissed
  return role === confirmRole
}

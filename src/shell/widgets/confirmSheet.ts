import { alertController } from '@ionic/vue'
import { t } from '@/shell/language/translate'

interface ConfirmOptions {
  title?: string
  /** What the question is about, a name for example. */
  subtitle?: string
  message?: string
  confirmText?: string
  cancelText?: string
  /** The confirmed action cannot be taken back. */
  destructive?: boolean
  /** Runs on confirming, once; the dialog stays until it has ended. Its failure is the caller's. */
  action?: () => unknown
  /** Withdraws the question, when what it is about is gone. */
  signal?: AbortSignal
}

/** Asks yes or no; true only when the confirm button was pressed. */
export async function confirmSheet({
  title,
  subtitle,
  message = '',
  confirmText = t('Confirm'),
  cancelText = t('Cancel'),
  destructive = false,
  action,
  signal,
}: ConfirmOptions = {}): Promise<boolean> {
  const confirmRole = destructive ? 'destructive' : 'confirm'
  let running: Promise<unknown> | undefined

  async function runAction() {
    if (running) return false
    dialog.backdropDismiss = false
    dialog.setAttribute('aria-busy', 'true')
    for (const button of dialog.querySelectorAll('button')) button.disabled = true
    running = Promise.resolve().then(action)
    await Promise.allSettled([running])
    return true
  }

  const dialog = await alertController.create({
    header: title,
    subHeader: subtitle,
    message,
    cssClass: 'castrel-confirm-sheet',
    backdropDismiss: true,
    htmlAttributes: { translate: 'no' },
    buttons: [
      { text: cancelText, role: 'cancel' },
      { text: confirmText, role: confirmRole, handler: action && runAction },
    ],
  })
  const dismissed = dialog.onDidDismiss()
  await dialog.present()
  if (signal?.aborted) void dialog.dismiss()
  else signal?.addEventListener('abort', () => void dialog.dismiss())
  const { role } = await dismissed
  await running
  return running !== undefined || role === confirmRole
}

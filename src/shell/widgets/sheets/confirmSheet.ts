import { alertController } from '@ionic/vue'
import { t } from '@/shell/language/translate'
import { ignoreTaps } from './ignoreTaps'
import { keepBackKey } from './keepBackKey'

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
  /** Hears the cancel button, but not a dialog that was closed in another way. */
  onDecline?: () => unknown
  /** Withdraws the question, when what it is about is gone. */
  signal?: AbortSignal
  /** An action that gives false leaves the dialog up, for another try. */
  mayFail?: boolean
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
  onDecline,
  signal,
  mayFail,
}: ConfirmOptions = {}): Promise<boolean> {
  ignoreTaps()
  const confirmRole = destructive ? 'destructive' : 'confirm'
  let running: Promise<unknown> | undefined

  function setBusy(busy: boolean) {
    dialog.backdropDismiss = !busy
    dialog.setAttribute('aria-busy', String(busy))
    for (const button of dialog.querySelectorAll('button')) button.disabled = busy
  }

  async function runAction() {
    if (running) return false
    setBusy(true)
    running = Promise.resolve().then(action)
    const [outcome] = await Promise.allSettled([running])
    if (!mayFail || outcome.status === 'rejected' || outcome.value !== false) return true
    running = undefined
    setBusy(false)
    return false
  }

  const dialog = await alertController.create({
    header: title,
    subHeader: subtitle,
    message,
    cssClass: 'castrel-confirm-sheet',
    backdropDismiss: true,
    // The kit sets it as a property here, where the text 'no' would count as true.
    htmlAttributes: { translate: false },
    buttons: [
      { text: cancelText, role: 'cancel' },
      { text: confirmText, role: confirmRole, handler: action && runAction },
    ],
  })
  keepBackKey(dialog)
  void dialog.onWillDismiss().then(ignoreTaps)
  const dismissed = dialog.onDidDismiss()
  await dialog.present()
  ignoreTaps()
  if (signal?.aborted) void dialog.dismiss()
  else signal?.addEventListener('abort', () => void dialog.dismiss())
  const { role } = await dismissed
  if (role === 'cancel') onDecline?.()
  await running
  return running !== undefined || role === confirmRole
}

import { useBackButton } from '@ionic/vue'

/** Just below the kit's own, which sees neither a sheet nor a question while a toast is up. */
export const SHEET_BACK_PRIORITY = 99

/** The phone's back key never leaves the screen below an open question; one that is busy stays. */
export function keepBackKey(question: HTMLIonAlertElement | HTMLIonActionSheetElement) {
  const { unregister } = useBackButton(SHEET_BACK_PRIORITY, () => {
    if (question.backdropDismiss) void question.dismiss(undefined, 'backdrop')
  })
  void question.onDidDismiss().then(unregister)
}

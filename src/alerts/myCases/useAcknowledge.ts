/*
 * Acknowledges alerts in two ways that end in the same `send`: after a confirmation sheet, or
 * after a short wait with an undo. `acknowledging` holds the alerts whose request is under way,
 * `undoWaits` those still to be sent. Both belong to the user who was signed in at the call, and
 * `send` stops once that user has changed.
 */
import { reactive } from 'vue'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { askPatiently } from '@/records/server/askPatiently'
import { isUnrefused, type JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { currentUser } from '@/shell/signIn/currentUser'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { castrelToast } from '@/shell/widgets/toasts'
import { alertHeadline } from '../words/headline'

const UNDO_MS = 5000
/**
 * Slightly longer than the wait, so the button does not vanish before the undo has expired.
 */
const UNDO_NOTICE_MS = 5200
const NOTICE = { duration: 2400, replace: true }

function failureText({ failure, status }: JsonAnswer) {
  return failure
    ? t('Network error — please try again.')
    : tf('Acknowledge failed (HTTP {status}).', { status })
}

function warnOffline() {
  void castrelToast(t('You are offline. Connect to acknowledge.'), 'warning', NOTICE)
}

/** Acknowledges straight at the server, never through the outbox; `onDone` hears of each success. */
export function useAcknowledge(onDone: () => unknown) {
  const user_id = Number(useUser().id)
  const acknowledging = reactive(new Set<ServerAlertRow['id']>())
  /** A wait outlives the screen, but not its user. */
  const undoWaits = new Map<ServerAlertRow['id'], symbol>()
  const isStillSignedIn = () => Number(currentUser.value?.id) === user_id

  async function send({ id }: ServerAlertRow) {
    // Checked again here, because a wait may end after another user has signed in.
    if (acknowledging.has(id) || !isStillSignedIn()) return
    acknowledging.add(id)
    const answer = await askPatiently(`/alerts/${id}/acknowledge`, {
      method: 'PATCH',
      query: { user_id },
      body: { user_id },
    })
    if (!isStillSignedIn()) return
    if (isUnrefused(answer)) {
      void castrelToast(t('Alert acknowledged.'), 'success', NOTICE)
      // Awaited before the id is released, so the alert stays marked as busy until `onDone` has
      // finished.
      await onDone()
    } else void castrelToast(failureText(answer), 'danger', NOTICE)
    acknowledging.delete(id)
  }

  async function confirmAcknowledge(alert: ServerAlertRow) {
    if (!isOnline.value) return warnOffline()
    const headline = alertHeadline(alert)
    const isConfirmed = await confirmSheet({
      title: t('Acknowledge alert?'),
      message: tf('{headline} — records you as the responding officer.', { headline }),
      confirmText: t('Acknowledge'),
    })
    if (isConfirmed) await send(alert)
  }

  async function acknowledgeUnlessUndone(alert: ServerAlertRow) {
    if (!isOnline.value) return warnOffline()
    // A second swipe during the wait neither restarts it nor sends twice.
    if (undoWaits.has(alert.id)) return
    // Identifies this very wait, so an old undo button cannot end a later wait for the same alert.
    const wait = Symbol()
    undoWaits.set(alert.id, wait)
    /** True for whichever comes first, the undo or the end of the wait. */
    const endWait = () => undoWaits.get(alert.id) === wait && undoWaits.delete(alert.id)

    function undo() {
      if (endWait()) void castrelToast(t('Not acknowledged.'), 'medium', NOTICE)
    }

    const text = tf('Acknowledging {headline} in 5 s', { headline: alertHeadline(alert) })
    const buttons = [{ text: t('Undo'), handler: undo }]
    await castrelToast(text, 'dark', { position: 'bottom', duration: UNDO_NOTICE_MS, buttons })
    // Does nothing after an undo, which has already removed the entry.
    setTimeout(() => endWait() && send(alert), UNDO_MS)
  }

  return { acknowledging, confirmAcknowledge, acknowledgeUnlessUndone }
}

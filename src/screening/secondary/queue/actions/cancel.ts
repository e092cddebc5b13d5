/*
 * Cancels a waiting referral through the server and brings the phone into line with the outcome. A
 * request passes the status and connection checks, then a confirmation sheet, and the row leaves
 * the list before the PATCH goes out. An accepted answer is written to the store first and then to
 * the list; a refused one puts the row back if it is absent. The step after acceptance is
 * exported, because closing a case on the server ends in the same way.
 */
import { ref } from 'vue'
import { nextVersion } from '@/records/recordEnvelope'
import { requestJson } from '@/records/server/requestJson'
import { serverNowIso } from '@/records/time/clock'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { priorityLabel } from '@/shell/wording'
import { referralSexLabel } from '../../labels'
import type { QueueContext, QueueList } from '../queueList'
import type { QueueRow } from '../queueRow'
import { noteOnReferral } from '../store/storedReferrals'
import { refusalText, toast } from './toast'

/** The server has closed the referral: the store and the list follow. */
export async function followClosing(list: QueueList, row: QueueRow, closed_at: string) {
  // The new state is marked SYNCED because the server already holds it, so there is nothing to
  // send. The version is counted up from the stored record, not from the row, which may be older.
  await noteOnReferral(row.notification_uuid, stored => ({
    status: 'CLOSED',
    closed_at,
    updated_at: closed_at,
    sync_status: 'SYNCED',
    record_version: nextVersion(stored.record_version),
  }))
  list.put([{ ...row, notification_status: 'CLOSED', closed_at }])
  void list.refreshIdbStats()
}

function confirmCancel({ traveler_full_name, gender, priority }: QueueRow) {
  // An empty name falls through as well as a missing one: first to the sex label, then to the
  // general word.
  const name = traveler_full_name || (gender ? t(referralSexLabel(gender)) : t('Traveler'))
  return confirmSheet({
    title: t('Cancel This Referral?'),
    subtitle: tf('{name} · {priority} priority', { name, priority: t(priorityLabel(priority)) }),
    message: t(
      'This permanently closes the referral notification. The linked primary screening record stays completed and is kept in the audit log.',
    ),
    confirmText: t('Cancel Referral'),
    cancelText: t('Keep Referral'),
    destructive: true,
  })
}

/** Withdraws a referral that nobody is screening. Only the server can do that for good. */
export function createCancelling({ user, list }: QueueContext) {
  const cancellingId = ref<QueueRow['notification_id']>(null)

  // The null check matters: cancellingId is null while idle, so without it each row that has no
  // server id would show as being cancelled.
  const isCancelling = ({ notification_id }: QueueRow) =>
    notification_id !== null && notification_id === cancellingId.value

  async function askCancel(row: QueueRow) {
    if (row.notification_status === 'IN_PROGRESS') {
      return toast(
        t(
          'This referral is being screened · It cannot be cancelled · Use Close without screening instead',
        ),
        'warning',
      )
    }
    if (row.notification_status === 'CLOSED') {
      return toast(t('This referral is already closed.'), 'warning')
    }
    // Checked before the question, so that nobody confirms something that cannot be sent.
    if (!isOnline.value) return toast(t('Cancelling a referral needs a connection.'), 'warning')
    // The row may have got its id while the question stood.
    if (await confirmCancel(row)) await cancelReferral(list.find(row.notification_uuid) ?? row)
  }

  async function cancelReferral(row: QueueRow) {
    list.remove(row.notification_uuid)
    // Number(null) gives 0 and unreadable text gives NaN, so the test below stops both before a
    // path is built; '12' becomes 12 and passes.
    const id = Number(row.notification_id)
    if (!Number.isInteger(id) || id <= 0) {
      return toast(t('Referral not yet synced — no server record to cancel.'), 'warning')
    }

    cancellingId.value = row.notification_id
    const answer = await requestJson(`/referral-queue/${id}/cancel`, {
      method: 'PATCH',
      body: { user_id: user.id, cancel_reason: 'Cancelled by officer from referral queue.' },
    })
    // On acceptance the removed row comes back into the list as CLOSED, through followClosing.
    if (answer.accepted) {
      await followClosing(list, row, serverNowIso())
      toast(t('Referral cancelled. Primary record preserved.'))
    } else {
      // A pull may have brought it back already, and in a newer state.
      if (!list.find(row.notification_uuid)) list.put([row])
      const reason = refusalText(answer)
      toast(tf('Could not cancel this referral · {reason} · Try again', { reason }), 'danger')
    }
    cancellingId.value = null
  }

  return { isCancelling, askCancel }
}

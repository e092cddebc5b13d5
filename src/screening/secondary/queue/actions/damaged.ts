/*
 * Handles the referrals in the damaged panel: retry, dismiss or open. Retry and dismiss both
 * revise the stored record first and take the row off the panel only when that has worked, so a
 * failed write leaves it there to be tried again. A retried referral also returns to the list and
 * starts a background sync, while opening just hands the uuid to the case view.
 */
import { ref } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { nextVersion } from '@/records/recordEnvelope'
import { serverNowIso } from '@/records/time/clock'
import { t, tf } from '@/shell/language/translate'
import type { QueueLoader } from '../pull/loading'
import type { QueueContext } from '../queueList'
import type { DamagedRow } from '../store/damaged'
import { reviseReferral } from '../store/storedReferrals'
import { toast } from './toast'

const problem = (error: unknown) => ({ reason: errorText(error) || t('Unknown problem') })

/** What can be done with a referral that failed to send. */
export function createDamageActions(
  { list }: QueueContext,
  { backgroundSync }: QueueLoader,
  showCase: (uuid: string) => unknown,
) {
  const retryingUuid = ref<string | null>(null)

  function leavePanel(uuid: string) {
    list.damagedRows.value = list.damagedRows.value.filter(row => row.notification_uuid !== uuid)
    void list.refreshIdbStats()
  }

  async function retryDamaged({ notification_uuid: uuid }: DamagedRow) {
    retryingUuid.value = uuid
    try {
      // The record goes back to the state of one not yet sent, with its attempts and last error
      // cleared and its version raised.
      const rearmed = await reviseReferral(uuid, stored => ({
        sync_status: 'UNSYNCED',
        sync_attempt_count: 0,
        last_sync_error: null,
        record_version: nextVersion(stored.record_version),
      }))
      // No record came back, so there is nothing to send; the row stays on the panel until the
      // queue is refreshed.
      if (!rearmed) {
        return toast(
          t('Could not retry this record · It is no longer on this phone · Refresh the queue'),
          'warning',
        )
      }
      leavePanel(uuid)
      list.mergeIntoList([rearmed])
      toast(t('Record reset — queued for retry sync.'))
      // Started last, when the record is already stored as UNSYNCED and the sync can find it.
      backgroundSync(0)
    } catch (error) {
      toast(tf('Could not retry this record · {reason} · Try again', problem(error)), 'danger')
    } finally {
      retryingUuid.value = null
    }
  }

  async function dismissDamaged({ notification_uuid: uuid }: DamagedRow) {
    try {
      // Dismissing sets a deletion time and keeps the record in the store, with a raised version.
      await reviseReferral(uuid, stored => ({
        deleted_at: serverNowIso(),
        record_version: nextVersion(stored.record_version),
      }))
      leavePanel(uuid)
      toast(t('Damaged record dismissed and removed from queue.'), 'warning')
    } catch (error) {
      toast(tf('Could not dismiss this record · {reason} · Try again', problem(error)), 'danger')
    }
  }

  function openDamaged({ notification_uuid: uuid }: DamagedRow) {
    if (uuid) showCase(uuid)
    else toast(t('Could not use this record · It has no ID · Refresh the queue'), 'warning')
  }

  return { retryingUuid, retryDamaged, dismissDamaged, openDamaged }
}

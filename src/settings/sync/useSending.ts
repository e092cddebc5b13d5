/*
 * Sends records at a person's request and keeps what the screen shows about it: the running state,
 * the progress, the last outcome and the time of the last sync. Sending passes through one lock,
 * which also reloads the figures when it is done. Retrying a parked record takes another road: its
 * flag is cleared and the engine is asked to flush. Settling a record sends nothing itself, but
 * asks for a flush as well.
 */
import { ref, shallowRef, watch } from 'vue'
import { deviceStorage } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import {
  clearNeedsAttention,
  type ParkedRecord,
  type SyncAllResult,
  type SyncStore,
  settleRecord,
  syncAllNow,
  syncRecordNow,
} from '@/records/sync'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { countWaitingWork, waitingWork } from '@/records/waitingWork'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import {
  type CentreRecord,
  type CentreStore,
  isOfPost,
  SENDABLE_STORES,
  storeLabel,
} from './centreStores'
import { outcomeOfAll, outcomeOfStore, reasonOf, type SyncOutcome } from './sendOutcome'
import type { FailedRow } from './storeStats'
import { toast } from './toast'
import type { useSyncStats } from './useSyncStats'

const LAST_SYNC_KEY = 'poe_last_sync'

/** Sending because a person wants it: everything, one store or one record. */
export function useSending(
  { loadStats, failedRows }: ReturnType<typeof useSyncStats>,
  reloadAfterNextFlush: () => void,
) {
  const user = useUser()
  // Spread into the options of each send, so that all of them name the same user and reason.
  const asUser = { fallbackUserId: user.id, reason: 'sync-center' }
  // Serves as the lock as well as the state shown, so the sends of this screen do not overlap.
  const isSending = ref(false)
  const progress = shallowRef<{ current: number; total: number; store: SyncStore } | null>(null)
  const outcome = shallowRef<SyncOutcome | null>(null)
  const lastSync = ref(deviceStorage.get(LAST_SYNC_KEY))
  useView({ enter: () => (outcome.value = null) })
  // A late answer takes the place of a failure that is still shown.
  watch(
    () => waitingWork.value?.total === 0,
    isAllSent => {
      // An outcome that is already ok stays. Failures and partial results go, as they no longer
      // hold once nothing waits.
      if (isAllSent && outcome.value?.level !== 'ok') outcome.value = null
    },
  )

  async function whileSending(send: () => Promise<void>) {
    // A request made during a send is dropped, not queued.
    if (isSending.value) return
    isSending.value = true
    try {
      await send()
    } finally {
      // Runs after a failure too, so the lock cannot stay closed. It opens before the figures are
      // reloaded, and an error from the send still reaches the caller.
      progress.value = null
      isSending.value = false
      await loadStats()
    }
  }

  async function sendWaiting(
    stores: readonly CentreStore[],
    outcomeOf: (result: SyncAllResult) => SyncOutcome,
  ) {
    if (!isOnline.value) return toast(t('Device is offline.'), 'warning')
    await whileSending(async () => {
      // The old outcome must not stand beside the progress of a new run.
      outcome.value = null
      try {
        const result = await syncAllNow({
          ...asUser,
          stores: stores.map(({ key }) => key),
          // Other posts may have records in the same stores. Only those of the user's own post are
          // sent.
          filter: ({ poe_code }: CentreRecord) => isOfPost(poe_code, user.poe_code),
          onNext: next => (progress.value = next),
        })
        // A run that found nothing leaves the time alone. One that tried records sets it even if
        // some were not sent.
        if (result.total > 0) noteLastSync()
        // Has to come before the outcome is made, because outcomeOfAll reads the waiting work that
        // is counted here.
        await countWaitingWork()
        outcome.value = outcomeOf(result)
      } catch (error) {
        // Caught inside the lock's callback, so the failure becomes an outcome on the screen and
        // is not thrown further.
        const desc = errorText(error) || t('Unknown error')
        outcome.value = { level: 'err', title: t('Sync aborted'), desc }
      }
    })
  }

  // The value shown and the stored one are set together, so the time is still there when the
  // screen is next built.
  function noteLastSync() {
    lastSync.value = sqlTimestampNow()
    deviceStorage.set(LAST_SYNC_KEY, lastSync.value)
  }

  const sendAllWaiting = () => sendWaiting(SENDABLE_STORES, outcomeOfAll)

  // Takes a single store through the same steps as the full run, and differs only in how the
  // result is worded.
  const sendStoreWaiting = (store: CentreStore) =>
    sendWaiting([store], result => outcomeOfStore(t(store.label), result))

  // Names the one record directly, so the filter by post that the larger runs use does not apply.
  const sendFromCentre = (store: SyncStore, clientUuid: string) =>
    syncRecordNow(store, clientUuid, { ...asUser, retryParked: true, isAwaited: true })

  async function retryFailedRecord({ _storeKey, client_uuid }: FailedRow) {
    if (!isOnline.value) return toast(t('Offline.'), 'warning')
    // Checked before the lock is taken, so a record that cannot be sent from here causes neither a
    // send nor a reload.
    if (!SENDABLE_STORES.some(({ key }) => key === _storeKey)) {
      return toast(t('This record type syncs via its own view.'), 'warning')
    }
    await whileSending(async () => {
      const result = await sendFromCentre(_storeKey, client_uuid)
      if (result.ok) return toast(t('Sent.'))
      // A record that the attempt left parked is shown as danger. Other unsent ones give a
      // warning.
      toast(
        `${t(result.label)}: ${reasonOf(result)}`,
        result.state === 'parked' ? 'danger' : 'warning',
      )
    })
  }

  async function retryNeedsAttention({ _storeKey, client_uuid }: ParkedRecord) {
    if (!isOnline.value) return toast(t('Offline.'), 'warning')
    // The flag has to be gone before the engine is called. If it could not be cleared, nothing is
    // sent and the person is told to look again.
    if (!(await clearNeedsAttention(_storeKey, client_uuid))) {
      return toast(
        t('Could not clear the flag — record changed underneath. Refresh and try again.'),
        'danger',
      )
    }
    toast(t('Flag cleared — retrying once…'), 'primary')
    // Armed before the flush is asked for, so that its start cannot be missed.
    reloadAfterNextFlush()
    // Not awaited: the figures are loaded now without the flag, and once more when the awaited
    // flush has ended.
    void globalThis.__SYNC_NOW__?.('retryAttention')
    await loadStats()
  }

  /** A person has dealt with what the server refused. */
  async function settleNeedsAttention(record: ParkedRecord) {
    const isConfirmed = await confirmSheet({
      title: t('Has this been settled?'),
      subtitle: storeLabel(record._storeKey),
      message: t(
        'The record stays on this phone. It no longer counts as waiting and is not sent to the server.',
      ),
      confirmText: t('Settled'),
    })
    if (!isConfirmed) return
    try {
      // The record is passed as the person saw it. A false answer is shown as a change made
      // meanwhile.
      const isSettled = await settleRecord(record._storeKey, record)
      if (!isSettled) toast(t('The record has changed meanwhile. Look at it again.'), 'warning')
      // The flush finds what belongs to the record, and so cannot be sent either.
      globalThis.__SYNC_NOW__?.('settled')
    } catch (error) {
      toast(tf('Device store error: {message}', { message: errorText(error) }), 'danger')
    }
    // Reached after success, refusal and error alike, so the list shows what is stored now. Only a
    // cancelled sheet skips it.
    await loadStats()
  }

  async function retryAllFailed() {
    if (!isOnline.value) return toast(t('Offline — cannot retry.'), 'warning')
    let cleared = 0
    // Clearing takes the lock and gives it back before the sending starts. If sendAllWaiting were
    // called inside this callback, it would find the lock closed and do nothing.
    await whileSending(async () => {
      for (const { _storeKey, client_uuid } of failedRows.value) {
        if (await clearNeedsAttention(_storeKey, client_uuid)) cleared += 1
      }
    })
    // Everything that waits is sent, not just the records cleared above, and this happens even
    // when none was cleared.
    await sendAllWaiting()
    if (cleared === 0) toast(t('No failed records to reset.'), 'warning')
  }

  return {
    isSending,
    progress,
    outcome,
    lastSync,
    sendAllWaiting,
    sendStoreWaiting,
    retryFailedRecord,
    retryNeedsAttention,
    settleNeedsAttention,
    retryAllFailed,
  }
}

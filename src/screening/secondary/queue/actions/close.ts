/*
 * Closes a case in progress without screening, by one of two routes. A case that can be worked on
 * from this phone is closed in the local store and sent afterwards, so this route needs no
 * connection. Otherwise the case is fetched: if the phone has a draft for it, it is stored and
 * closed locally, and if not, two PATCH requests close it on the server. Both routes meet in
 * closeCaseFromQueue, which asks for the reason, holds closingUuid while the work runs and turns
 * thrown errors into toasts.
 */
import { ref } from 'vue'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { type JsonAnswer, requestJson } from '@/records/server/requestJson'
import { caseStage, isCaseFiled } from '@/records/serverCase'
import { syncRecordNow } from '@/records/sync'
import { serverNowIso } from '@/records/time/clock'
import { looseText } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { askCloseReason } from '../../askCloseReason'
import {
  type CloseReason,
  closeCaseAndReferral,
  closeReasonText,
} from '../../closeWithoutScreening'
import { readCaseDraft } from '../../form/case/draftStorage'
import { fetchCaseOfReferral, storeCaseOfReferral, workableCaseOf } from '../../referralCase'
import type { QueueContext } from '../queueList'
import { keysOf, type QueueRow } from '../queueRow'
import { followClosing } from './cancel'
import { refusalText, toast } from './toast'

const TIMEOUT_MS = 15_000

const tellFiled = () => toast(t('This case is already filed.'), 'warning')

/**
 * An unreachable server is thrown rather than shown, so that the catch in closeCaseFromQueue can
 * first look whether the case has been filed meanwhile. A refusal in an answer is told at once.
 */
function tellRefusal(answer: JsonAnswer, reason = refusalText(answer)) {
  if (answer.failure) throw new Error(answer.failureText || answer.failure)
  toast(tf('Could not close this case · {reason} · Try again', { reason }), 'danger')
}

/** Files a case in progress with a reason in place of a disposition, wherever the case lies. */
export function createClosing({ user, list }: QueueContext) {
  const closingUuid = ref<string | null>(null)

  async function closeHere(row: QueueRow, caseUuid: string, reason: CloseReason, now: string) {
    const referralUuid = row.notification_uuid
    // The draft is read before closing and handed over, so that what was typed but not yet stored
    // can go into the closed case.
    const draft = readCaseDraft(referralUuid)
    await closeCaseAndReferral({ caseUuid, referralUuid, reason, now, draft })
    list.change(referralUuid, { notification_status: 'CLOSED', closed_at: now })
    void list.refreshIdbStats()
    // Not awaited: the closing already stands on the phone, so a failed sending is logged and does
    // not turn the result into an error.
    sendClosed(caseUuid).catch(error => console.warn('[NQ] close sync deferred', error))
    toast(
      isOnline.value
        ? t('Case closed without screening.')
        : t('Case closed on this device — it is sent when the connection returns.'),
    )
  }

  /** Where somebody has filed the case before, the phone then holds that filing. */
  async function sendClosed(caseUuid: string) {
    const options = { reason: 'closed-without-screening', fallbackUserId: user.id }
    await syncRecordNow(STORES.SECONDARY_SCREENINGS, caseUuid, options)
    // Read again after the sync, because the sync may have replaced the stored case.
    const stored = await dbGet(STORES.SECONDARY_SCREENINGS, caseUuid)
    if (stored && caseStage(stored) === 'filed') tellFiled()
  }

  async function closeOnServer(row: QueueRow, reason: CloseReason, now: string) {
    const { answer, serverCase } = await fetchCaseOfReferral(keysOf(row), user.id, TIMEOUT_MS)
    // Handled before the general refusal, since the remedy differs: trying again will not help,
    // refreshing the queue may.
    if (answer.status === 404) {
      return toast(
        t(
          'Could not close this case · The server has no case for this referral · Refresh the queue',
        ),
        'danger',
      )
    }
    // An answer without a usable case is told by its status, such as 'The server answered 500';
    // with no answer at all tellRefusal throws instead.
    if (!serverCase?.id) {
      return tellRefusal(answer, tf('The server answered {status}', { status: answer.status }))
    }
    if (isCaseFiled({ case_status: serverCase.case_status })) return tellFiled()
    // A draft means this phone has findings the server case lacks. Closing by PATCH would leave
    // them out, so the case is stored here first and takes the local route.
    if (readCaseDraft(row.notification_uuid)) {
      const { record } = await storeCaseOfReferral(serverCase, keysOf(row))
      return closeHere(row, record.client_uuid, reason, now)
    }

    const path = `/secondary-screenings/${encodeURIComponent(looseText(serverCase.id))}`
    const patch = (to: string, fields: object) =>
      requestJson(to, {
        method: 'PATCH',
        body: { user_id: user.id, ...fields },
        timeoutMs: TIMEOUT_MS,
      })
    const disposition_details = closeReasonText(reason)
    // The disposition goes first and the status second. If the disposition is refused, the status
    // is not sent, so a case is not closed without its reason.
    const disposed = await patch(path, { final_disposition: 'OTHER', disposition_details })
    if (!disposed.accepted) return tellRefusal(disposed)
    const closed = await patch(`${path}/status`, { case_status: 'CLOSED' })
    if (!closed.accepted) return tellRefusal(closed)

    await followClosing(list, row, now)
    toast(t('Case closed without screening.'))
  }

  async function close(row: QueueRow, reason: CloseReason) {
    // Taken once, so the case, the referral and the list row carry the same closing time.
    const now = serverNowIso()
    const held = await workableCaseOf(keysOf(row))
    if (held) return isCaseFiled(held) ? tellFiled() : closeHere(row, held.client_uuid, reason, now)
    if (isOnline.value) return closeOnServer(row, reason, now)
    toast(
      t(
        'Could not close this case · It is not on this phone and you are offline · Try again when connected',
      ),
      'warning',
    )
  }

  async function closeCaseFromQueue(row: QueueRow) {
    // One closing runs at a time, whichever row it belongs to.
    if (!row.notification_uuid || closingUuid.value) return
    if (row.notification_status !== 'IN_PROGRESS') {
      return toast(t('Only a case in progress can be closed here.'), 'warning')
    }
    const reason = await askCloseReason({ travellerName: row.traveler_full_name })
    // Leaving the sheet without a reason changes nothing, and closingUuid has not been set yet.
    if (!reason) return
    closingUuid.value = row.notification_uuid
    try {
      // The await is needed: without it a rejection would miss the catch, and closingUuid would be
      // cleared while the work still ran.
      await close(row, reason)
    } catch (error) {
      console.warn('[NQ] close without screening failed', error)
      // The sync engine may just have heard of a colleague's filing.
      const held = await workableCaseOf(keysOf(row)).catch(() => null)
      if (held && isCaseFiled(held)) tellFiled()
      else toast(t('Could not close this case · It is still open · Try again'), 'danger')
    } finally {
      closingUuid.value = null
    }
  }

  return { closingUuid, closeCaseFromQueue }
}

/*
 * Decides whether a tap on a referral leads to the case form. Findings not yet sent from this
 * phone let it through at once; otherwise the stored case is looked at first and the server after
 * it, and a filed case closes the referral instead. When nothing stands in the way, the referral
 * is put into the store if it is absent, because the form reads it from there, and then the form
 * is shown. The openStates map keeps the outcome for each uuid, while openingUuid names the latest
 * tap still at work.
 */
import { reactive, ref } from 'vue'
import { dbGet } from '@/records/database/operations'
import { isSent } from '@/records/database/serverCopies'
import { transact } from '@/records/database/transact'
import { nextVersion } from '@/records/recordEnvelope'
import { type CaseEnding, isCaseFiled } from '@/records/serverCase'
import { serverNowIso, serverNowMs } from '@/records/time/clock'
import { looseText, upperCode } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { castrelToast } from '@/shell/widgets/toasts'
import { agoText, dotted } from '@/shell/wording'
import {
  casesOfReferral,
  fetchCaseOfReferral,
  storeCaseOfReferral,
  workableCaseOf,
} from '../../referralCase'
import { referralFromServer } from '../../serverReferral'
import { unexaminedCase } from '../../unexamined'
import type { QueueContext } from '../queueList'
import { keysOf, type QueueRow } from '../queueRow'
import { filedAt } from '../store/reconcile'
import { noteOnReferral, REFERRALS } from '../store/storedReferrals'
import { toast } from './toast'

const UNEXAMINED_TOAST_MS = 7000
/** An officer stands before the traveller: a slow server is not waited for. */
const CHECK_TIMEOUT_MS = 4000

export interface QueueOpenState {
  /**
   * The kind 'offline' does not stop the opening; the two closed kinds and 'error' do.
   */
  kind: 'checking' | 'closed' | 'closed-elsewhere' | 'offline' | 'error'
  text: string
}

/**
 * Meant for a case known to be filed: whatever is not CLOSED is called dispositioned.
 */
const filedWord = (status: unknown) =>
  upperCode(status) === 'CLOSED' ? t('closed') : t('dispositioned')

/**
 * Leads to the case form, unless the phone or the server knows that the case is filed. Findings that
 * only this phone has can always be gone on with.
 */
export function createOpening(
  { user, list, ended }: QueueContext,
  showCase: (uuid: string) => unknown,
) {
  const openingUuid = ref<string | null>(null)
  const openStates = reactive(new Map<string, QueueOpenState>())

  function openButtonLabel({ notification_uuid: uuid }: QueueRow, label: string) {
    const kind = openStates.get(uuid)?.kind
    // The running attempt is looked at before the kind, so a row marked 'offline' reads 'Opening…'
    // while it goes on.
    if (openingUuid.value === uuid) return kind === 'checking' ? t('Checking…') : t('Opening…')
    if (kind === 'closed' || kind === 'closed-elsewhere') return t('Closed')
    return kind === 'error' ? t('Retry') : label
  }

  async function hasUnsentFindings(row: QueueRow) {
    const held = await workableCaseOf(keysOf(row))
    // A held case counts only when it is neither filed nor already sent; then the server's view
    // cannot replace what the officer has entered.
    return held !== null && !isCaseFiled(held) && !isSent(held)
  }

  async function closeIfFiledHere(uuid: string) {
    const referral = await dbGet(REFERRALS, uuid)
    const cases = referral ? await casesOfReferral(referral) : []
    // What the server has told goes before the phone's own case.
    const found = cases.find(({ notification_id }) => notification_id !== uuid) ?? cases[0]
    // A referral that is not in the store gives an empty list, so it ends here and the server is
    // asked next.
    if (!found || !isCaseFiled(found)) return false

    const closed_at = filedAt(found) ?? serverNowIso()
    // Unlike the closing learnt from the server, this one leaves the version and the sync status
    // as they are.
    await noteOnReferral(uuid, () => ({ status: 'CLOSED', closed_at }))
    const status = filedWord(found.case_status)
    showClosed(uuid, closed_at, found, {
      kind: 'closed',
      text: tf('Already {status} on this device — referral closed', { status }),
      message: tf('This case is already {status}. Referral closed.', { status }),
    })
    return true
  }

  async function closeIfFiledOnServer(row: QueueRow) {
    if (!isOnline.value || !globalThis.SERVER_URL) return false
    const uuid = row.notification_uuid
    const { answer, serverCase } = await fetchCaseOfReferral(keysOf(row), user.id, CHECK_TIMEOUT_MS)
    // Being unreachable is noted for the row but does not end the attempt: without a filed case
    // the check returns false and the form opens from the phone's copy.
    if (answer.failure) {
      const text = t("Server not reachable — opening from this device's copy")
      openStates.set(uuid, { kind: 'offline', text })
    }
    if (!serverCase || !isCaseFiled({ case_status: serverCase.case_status })) return false

    // If the case cannot be stored, the referral is still closed below; the failure is only
    // logged.
    await storeCaseOfReferral(serverCase, keysOf(row)).catch(error =>
      console.warn('[NQ] case not stored', error),
    )
    // The disposition time goes before the closing time, and stays empty when the server gives
    // neither.
    const filedTime = looseText(serverCase.dispositioned_at) || looseText(serverCase.closed_at)
    const closed_at = filedTime || serverNowIso()
    // A referral already closed in the store gets no changes, so its first closing time and its
    // version stand.
    await noteOnReferral(uuid, stored =>
      stored.status === 'CLOSED'
        ? null
        : {
            status: 'CLOSED',
            closed_at: stored.closed_at || closed_at,
            record_version: nextVersion(stored.record_version),
            sync_status: 'SYNCED',
            synced_at: serverNowIso(),
          },
    )
    const status = filedWord(serverCase.case_status)
    // Reckoned from filedTime and not from closed_at, which may be the present moment; an unknown
    // time then shows as a dash instead of a false age.
    const age = agoText(filedTime, 'device', serverNowMs()) || '—'
    showClosed(uuid, closed_at, serverCase, {
      kind: 'closed-elsewhere',
      text: tf('Opened on another device — {status} {age}', { status, age }),
      message: tf('This case was already {status} on another device. Cannot resume.', { status }),
    })
    return true
  }

  function showClosed(
    uuid: string,
    closed_at: string,
    ending: CaseEnding,
    { message, ...state }: QueueOpenState & { message: string },
  ) {
    // A case filed without an examination gets its own text in both the row and the toast, in
    // place of the usual message, and the toast stays for 7 seconds.
    const unexamined = unexaminedCase(ending)
    if (unexamined) {
      const text = dotted(unexamined.title, unexamined.text)
      openStates.set(uuid, { ...state, text })
      void castrelToast(text, 'warning', { duration: UNEXAMINED_TOAST_MS, replace: true })
    } else {
      openStates.set(uuid, state)
      toast(message, 'warning')
    }
    list.change(uuid, { notification_status: 'CLOSED', closed_at })
    void list.refreshIdbStats()
  }

  /** The case form reads its referral from the store; tells whether it lies there now. */
  async function stage(row: QueueRow) {
    const { notification_uuid: client_uuid } = row
    await transact(REFERRALS, async tx => {
      // A stored referral is left untouched, since it may hold more than the list row. Looking and
      // writing share one transaction, so nothing can be written in between.
      if (await tx.get(REFERRALS, client_uuid)) return
      // The row's names are turned into those referralFromServer is given, for example
      // notification_status into status; the holder's name and public_ref are passed as null.
      const facts = {
        ...row,
        client_uuid,
        id: row.notification_id,
        status: row.notification_status,
        created_at: row.notification_created_at,
        assigned_user_name: null,
        public_ref: null,
      }
      const { server_uuid } = row
      tx.put(REFERRALS, { ...referralFromServer(facts, user), server_uuid, sync_note: null })
    })
    // Read back after the transaction, so the form is not opened on a referral that did not stay.
    return (await dbGet(REFERRALS, client_uuid)) !== null
  }

  function fail(uuid: string, text: string, message: string) {
    openStates.set(uuid, { kind: 'error', text })
    toast(message, 'danger')
  }

  async function openCase(row: QueueRow) {
    const uuid = row.notification_uuid
    if (!uuid) {
      return toast(
        t('Could not open this referral · Its ID is missing · Refresh the queue'),
        'warning',
      )
    }
    openingUuid.value = uuid
    openStates.set(uuid, { kind: 'checking', text: t('Checking with the server…') })
    try {
      // The order counts: unsent findings skip both checks, and a case found filed on the phone
      // spares the request to the server.
      const isFiled =
        !(await hasUnsentFindings(row)) &&
        ((await closeIfFiledHere(uuid)) || (await closeIfFiledOnServer(row)))
      if (isFiled) return
      if (!(await stage(row))) {
        return fail(
          uuid,
          t('Could not stage this case on the device — tap Retry'),
          t(
            'Could not open this case · It could not be saved on this phone · Free some storage and try again',
          ),
        )
      }
      // Cleared before the form is shown, so the row does not keep an old 'checking' or 'offline'
      // note.
      openStates.delete(uuid)
      // Since then the officer may have opened another referral.
      if (!ended.aborted && openingUuid.value === uuid) await showCase(uuid)
    } catch (error) {
      console.error('[NQ] openCase IDB preflight failed', error)
      fail(
        uuid,
        t('Could not open this case on the device — tap Retry'),
        t('Could not open this case · It could not be saved on this phone · Try again'),
      )
    } finally {
      // A later tap may have put its own uuid here, and that one must stay.
      if (openingUuid.value === uuid) openingUuid.value = null
    }
  }

  return { openingUuid, openStates, openButtonLabel, openCase }
}

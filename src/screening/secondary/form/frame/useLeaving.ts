/*
 * Governs leaving the form by the back key, by a button, by any other navigation, or by closing
 * the case without screening. A guard on the router asks about unsaved edits whenever the path
 * changes while the form is shown. leaveForm asks by itself first and then sets a flag, which the
 * guard uses up, so the officer is not asked twice. The name is kept separately when the view is
 * left, whether or not a draft was written.
 */
import { useIonRouter } from '@ionic/vue'
import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { kick } from '@/records/sync'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { t } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { useBackKey } from '@/shell/screen/useBackKey'
import { useView } from '@/shell/screen/useView'
import { choiceSheet } from '@/shell/widgets/sheets/choiceSheet'
import { castrelError } from '@/shell/widgets/toasts'
import { askCloseReason } from '../../askCloseReason'
import { type CloseReason, closeCaseAndReferral } from '../../closeWithoutScreening'
import { keepNameOnCase } from '../case/caseWrites'
import { nameDraftOf, removeNameDraft, writeNameDraft } from '../case/draftStorage'
import { useCaseRecords } from '../case/useCaseRecords'
import { useDraft } from '../case/useDraft'
import { caseLog } from '../caseLog'
import { answeredFields } from '../identity/profile'
import { useIdentity } from '../identity/useIdentity'

const QUEUE = '/NotificationsCenter'
/** Above the kit's own way back, below its sheets. */
const BACK_KEY_PRIORITY = 10

/** The ways out of the form other than filing. */
export const [provideLeaving, useLeaving] = defineScreenState(() => {
  const records = useCaseRecords()
  const { referralUuid, status, secondaryCase, isEditable } = records
  const { profile } = useIdentity()
  const { hasOwnEdits, currentDraft, writeCaseDraft, discardOwnEdits, clearAutosave } = useDraft()
  const router = useIonRouter()
  const { isShown } = useView({ leave: keepName })

  /** The officer has just answered the question, and the next navigation is not to ask again. */
  let isLeaveAllowed = false

  /** Only whoever has edited is asked. */
  async function confirmLeave(): Promise<boolean> {
    // A case that can no longer be edited has nothing to keep, so it is left without a question.
    if (!hasOwnEdits.value || !isEditable.value) return true
    const choice = await choiceSheet(
      t('Unsaved edits on this case'),
      [
        { value: 'keep', label: t('Keep draft'), icon: 'save' },
        { value: 'discard', label: t('Discard edits'), icon: 'trash', destructive: true },
      ],
      {
        subtitle: t('Keep them as a draft on this device, or discard them?'),
        cancelText: t('Stay (in the form)', 'Stay'),
      },
    )
    // The draft is written only for 'keep', and a failed write holds the officer in the form,
    // where the edits still are.
    if (choice === 'keep' && !writeCaseDraft()) {
      void castrelError(t('This phone could not keep the draft · Save this step, then leave'))
      return false
    }
    if (choice === 'discard') discardEdits()
    // Null means that the sheet was dismissed or "Stay" was chosen.
    return choice !== null
  }

  /** Nothing more is written from this form; a return to it loads the case again. */
  function discardEdits() {
    discardOwnEdits()
    // The name has a draft of its own, which would otherwise bring the discarded name back.
    removeNameDraft(referralUuid)
    // Also makes the form start afresh instead of showing the edits that were just discarded.
    status.value = 'loading'
  }

  function keepName() {
    // An empty name ends it here, so a name kept earlier is not overwritten by a blank.
    if (!isEditable.value || !profile.traveler_full_name) return
    writeNameDraft(referralUuid, profile)
    if (!secondaryCase.value) return
    // Blank fields are left out, so they cannot wipe what the case holds. Nobody waits for this
    // write, and a failure is only logged.
    keepNameOnCase(secondaryCase.value.client_uuid, answeredFields(nameDraftOf(profile))).catch(
      error => caseLog.warn('The name was not kept on the case', error),
    )
  }

  // The route's own leave guard would miss the way from one referral's form to another's.
  const removeGuard = useRouter().beforeEach((to, from) => {
    // A change of the query alone keeps the path and passes without a question.
    if (!isShown.value || to.path === from.path) return true
    const wasAllowed = isLeaveAllowed
    // Reset before anything else, so that one answer serves one navigation and the next is asked
    // about again.
    isLeaveAllowed = false
    return wasAllowed || confirmLeave()
  })
  // The guard sits on the app's router, not on this view, and would go on asking after the form is
  // gone.
  onScopeDispose(removeGuard)

  async function leaveForm() {
    if (!(await confirmLeave())) return
    // Set only after a yes and right before navigating, as the guard takes it for the very next
    // change of path.
    isLeaveAllowed = true
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    // Without a page to go back to, as after opening the form directly, the queue takes its place.
    if (router.canGoBack()) router.back()
    else router.replace(QUEUE)
  }
  useBackKey(BACK_KEY_PRIORITY, leaveForm)

  const backToQueue = () => router.replace(QUEUE)

  async function closeFor(reason: CloseReason) {
    // A case is needed to be closed, even if nothing has been saved yet.
    const held = await records.ensureCase()
    const { caseRecord, referral } = await closeCaseAndReferral({
      caseUuid: held.secondaryCase.client_uuid,
      referralUuid: held.referral.client_uuid,
      reason,
      now: sqlTimestampNow(),
      heldVersions: {
        case: held.secondaryCase.record_version,
        referral: held.referral.record_version,
      },
      draft: currentDraft(),
    })
    // The closed records are held and the autosave cleared before navigating: backToQueue does not
    // set the flag, so the guard judges the edits by the state left here.
    records.hold({ secondaryCase: caseRecord, referral })
    clearAutosave()
    void records.syncCaseToServer('closed-without-screening')
    kick('closed-without-screening')
    backToQueue()
  }

  async function close() {
    const reason = await askCloseReason({ backToQueue })
    if (!reason) return
    try {
      await closeFor(reason)
    } catch (error) {
      // The failure may mean that the case was closed elsewhere. The stored case is looked up
      // first, and if it is closed no error is shown.
      await records.followStoredCase()
      if (records.isClosed.value) return
      logger.report('CASE_SAVE_FAILED', `close without screening failed: ${errorText(error)}`, {
        case_uuid: secondaryCase.value?.client_uuid,
      })
      void castrelError(t('Could not close this case · It is still open · Try again'))
    }
  }

  function openInRecords() {
    const open = secondaryCase.value?.client_uuid
    router.push({ path: '/primary-screening/records', query: { open } })
  }

  return {
    leaveForm,
    backToQueue,
    openInRecords,
    // Busy from the question about the reason until the close has succeeded or failed.
    closeCaseFromForm: () => records.whileBusy('close', close),
  }
})

import { computed, ref, shallowRef } from 'vue'
import { readSession } from '@/records/access/session'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { logger } from '@/records/logger/logger'
import { caseStage, isCaseFiled } from '@/records/serverCase'
import { isKeptExamination, isSecondFiling, syncRecordNow } from '@/records/sync'
import { t } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { useUser } from '@/shell/screen/useUser'
import { castrelError, castrelToast } from '@/shell/widgets/toasts'
import { dotted } from '@/shell/wording'
import { caseLog } from '../caseLog'
import { openCase } from './caseWrites'
import { removeNameDraft } from './draftStorage'

const PARKED_NOTICE_MS = 10_000
/** They answer for more than one point of entry. */
const SUPERVISORS = ['NATIONAL_ADMIN', 'PHEOC_OFFICER', 'DISTRICT_SUPERVISOR']

/**
 * The case of which an officer has just sent more may have been ended on another phone. By then the
 * next traveller's form may be open, so the notice says whom it is about.
 */
function tellIfEndedBefore(sent: SecondaryCase, stored: SecondaryCase) {
  const about = (text: string) => dotted(stored.traveler_full_name, text)
  const tellParked = (text: string) =>
    void castrelToast(about(text), 'danger', { duration: PARKED_NOTICE_MS })
  if (isSecondFiling(stored)) {
    tellParked(
      t(
        'Another officer filed this case first · Your filing is kept on this phone · Tell your supervisor now',
      ),
    )
  } else if (isKeptExamination(stored)) {
    tellParked(
      t(
        'Another officer has ended this case · Your findings are kept on this phone · Go on and file them',
      ),
    )
  } else if (caseStage(sent) === 'closedUnscreened' && caseStage(stored) === 'filed') {
    void castrelToast(about(t('This case is already filed.')))
  }
}

/** The records behind the form, as they were last read or written. */
export const [provideCaseRecords, useCaseRecords] = defineScreenState((referralUuid: string) => {
  const user = useUser()
  const status = ref<'loading' | 'unanswered' | 'notFound' | 'loaded'>('loading')
  const referral = shallowRef<ReferralNotification | null>(null)
  const primary = shallowRef<PrimaryScreeningRecord | null>(null)
  /** Null until the first save: looking at a referral opens no case. */
  const secondaryCase = shallowRef<SecondaryCase | null>(null)
  /** A save, a filing or a closing is under way. */
  const isBusy = ref(false)
  /** Of `performance.now()`; the form's timings count from it. */
  const startedAt = ref(0)

  const isClosed = computed(() => secondaryCase.value !== null && isCaseFiled(secondaryCase.value))
  const isEditable = computed(() => status.value === 'loaded' && !isClosed.value)
  const isPoeMismatch = computed(() => {
    const theirs = referral.value?.poe_code
    if (SUPERVISORS.includes(user.role_key ?? '') || !user.poe_code || !theirs) return false
    return theirs !== user.poe_code
  })

  let lastTurn: Promise<unknown> = Promise.resolve()

  /** What is written and what comes in from others take turns, so neither meets the other half done. */
  function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = lastTurn.then(() => work())
    lastTurn = turn.catch(() => {})
    return turn
  }

  /** Runs one operation at a time, on an open case and for a user who is still signed in. */
  async function whileBusy(what: 'save' | 'close', operation: () => Promise<unknown>) {
    if (isBusy.value || !isEditable.value) return
    if (!readSession()?.is_active) {
      logger.report('SESSION_EXPIRED', `secondary: session expired at ${what}`, null, 'WARN')
      return void castrelError(t('Session expired. Please log in again.'))
    }
    isBusy.value = true
    try {
      await operation()
    } finally {
      isBusy.value = false
    }
  }

  /** The case and its referral; the first call opens the case. */
  async function ensureCase() {
    if (!referral.value) throw new Error('The referral must be loaded before its case is opened')
    if (secondaryCase.value) return { secondaryCase: secondaryCase.value, referral: referral.value }
    const opened = await openCase(user, referral.value, primary.value?.gender)
    hold(opened)
    removeNameDraft(referralUuid)
    caseLog.ok('openCase() complete', { user_id: user.id })
    return opened
  }

  function hold(stored: { secondaryCase: SecondaryCase; referral?: ReferralNotification | null }) {
    secondaryCase.value = stored.secondaryCase
    referral.value = stored.referral ?? referral.value
  }

  /** Learns what the sync engine or the queue did to the case. */
  async function followStoredCase() {
    const held = secondaryCase.value
    if (!held) return
    // A read that fails is made up for by the next one; every write reads for itself.
    const stored = await dbGet(STORES.SECONDARY_SCREENINGS, held.client_uuid).catch(() => null)
    if (stored && secondaryCase.value === held) secondaryCase.value = stored
  }
  useAppEvent('sync-engine:flush-end', followStoredCase)

  /** Never fails: what is not sent now goes with the sync engine's next run. */
  async function syncCaseToServer(reason = 'after-save') {
    const sent = secondaryCase.value
    if (!sent) return
    const options = { reason, fallbackUserId: user.id }
    await syncRecordNow(STORES.SECONDARY_SCREENINGS, sent.client_uuid, options)
    await followStoredCase()
    if (secondaryCase.value) tellIfEndedBefore(sent, secondaryCase.value)
  }

  function caseIdForNotices() {
    const held = secondaryCase.value
    return held?.id ?? held?.server_id ?? held?.client_uuid ?? null
  }

  return {
    referralUuid,
    user,
    status,
    referral,
    primary,
    secondaryCase,
    isBusy,
    startedAt,
    isClosed,
    isEditable,
    isPoeMismatch,
    inTurn,
    whileBusy,
    ensureCase,
    hold,
    followStoredCase,
    syncCaseToServer,
    caseIdForNotices,
  }
})

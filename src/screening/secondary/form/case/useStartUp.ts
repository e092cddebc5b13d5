import { promiseTimeout } from '@vueuse/core'
import { onScopeDispose, watch } from 'vue'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { logger } from '@/records/logger/logger'
import { isCaseFiled } from '@/records/serverCase'
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { useFollowing } from '@/shell/screen/useFollowing'
import { usePoll } from '@/shell/screen/usePoll'
import { ignoreTaps } from '@/shell/widgets/sheets/ignoreTaps'
import { resumeStep } from '../../caseRules'
import { caseLog } from '../caseLog'
import { RELEVANCE_VERSION, useChecklist } from '../disposition/useChecklist'
import { CASE_STEPS, useSteps } from '../frame/useSteps'
import { useIdentity } from '../identity/useIdentity'
import { useProvenance } from '../prefill/useProvenance'
import { changedPaths } from './answers'
import { type CaseRows, readCaseRows } from './caseRows'
import {
  findCase,
  findPrimaryRecord,
  findReferral,
  isWholeScreening,
  refreshDeclaration,
  storedCaseOf,
  storedScreeningOf,
  takeOthersFindings,
} from './findRecords'
import { useCaseRecords } from './useCaseRecords'
import { useDraft } from './useDraft'
import { useFilling } from './useFilling'

/** An officer stands before the traveller: a slow server holds up a save no longer than this. */
const PATIENCE_MS = 4000
/** By then the form opens with what the phone has, and takes in the rest when it comes. */
const OPENING_MS = 5000
/** Until the server has spoken. */
const ASK_AGAIN_MS = 10_000
const FOLLOW_MS = 60_000

/** Finds the referral with all that belongs to it, fills the form, and follows what others do. */
export const [provideStartUp, useStartUp] = defineScreenState(() => {
  const records = useCaseRecords()
  const { goToStep } = useSteps()
  const { provenanceSources } = useProvenance()
  const { travelRows, showsErrors } = useIdentity()
  const { sectionState } = useChecklist()
  const draft = useDraft()
  const { fillForm, prefillAnswers } = useFilling()
  const { referralUuid, user, status, isClosed, isEditable, inTurn } = records

  let isStarting = false
  let hasEnded = false
  /** The server itself has not told all that it was last asked. */
  let isUnanswered = false
  const noAnswer = () => (isUnanswered = true)
  /** How many questions are on their way. */
  let asking = 0
  /** How often the form has filled itself anew with what others have found. */
  let newsTaken = 0
  /** As far as it is known by now; the form shows it with the next news. */
  let screening: PrimaryScreeningRecord | null = null
  /** The answers as they stood when the form last came into view. */
  let shownAnswers = draft.answers.value

  const follow = () => (status.value === 'loaded' ? followColleagues() : _doInitPage())
  const { isShown } = useFollowing(follow, { everyMs: 0 })
  // The sync engine may have joined a colleague's case to this phone's.
  watch(
    () => records.secondaryCase.value?.record_version,
    () => inTurn(takeNews),
  )
  usePoll(() => isUnanswered && askAgain(), ASK_AGAIN_MS)
  usePoll(askAgain, FOLLOW_MS)
  // What still arrives after the form has ended finds nothing to fill.
  onScopeDispose(() => {
    hasEnded = true
    status.value = 'loading'
  })

  async function _doInitPage() {
    if (isStarting) return
    isStarting = true
    if (status.value !== 'unanswered') status.value = 'loading'
    records.startedAt.value = performance.now()
    const loaded = await load().catch(error => {
      caseLog.error('UNHANDLED ERROR in _doInitPage', error)
      return null
    })
    isStarting = false
    if (hasEnded) return
    if (loaded) status.value = 'loaded'
    else status.value = isUnanswered ? 'unanswered' : 'notFound'
    logger.timing('secondary', 'open', performance.now() - records.startedAt.value, {
      sources: provenanceSources.value,
      resumed: records.secondaryCase.value !== null,
      relevance_version: RELEVANCE_VERSION,
    })
    if (loaded) await takeAnswersOf(loaded.look)
  }

  /** Null without a referral; otherwise with the look at the server, which may go on. */
  async function load() {
    const engine = loadDiseaseEngine().catch(error =>
      caseLog.warn('The engine did not load', error),
    )
    isUnanswered = false
    const referral = await findReferral(referralUuid, user, noAnswer)
    if (!referral) {
      caseLog.warn('NOTIFICATION NOT FOUND', {
        hint: 'Primary screening may not have synced its notification yet, or the device is offline.',
      })
      return null
    }
    screening = await storedScreeningOf(referral)
    const look = lookAtServer(referral)
    await Promise.all([Promise.race([look, promiseTimeout(OPENING_MS)]), engine])
    const stored = await storedCaseOf(referral)
    const rows = stored && (await readCaseRows(stored.client_uuid))

    records.referral.value = referral
    records.primary.value = screening
    records.secondaryCase.value = stored
    if (records.isPoeMismatch.value) {
      caseLog.info(`POE mismatch — user:${user.poe_code} notif:${referral.poe_code}`)
    }
    if (isClosed.value) {
      caseLog.info(`Case is ${stored?.case_status} — opened VIEW-ONLY; continue/edit blocked.`)
    }
    draft.withoutEdit(() => {
      fillForm(referral, stored, rows)
      const takesDraft = stored ? !isClosed.value : referral.status !== 'CLOSED'
      const hadDraft = takesDraft && draft.restoreCaseDraft()
      goToStep(openingStep(stored, rows, hadDraft))
    })
    shownAnswers = draft.answers.value
    return { look }
  }

  /** What the server tells lies in the store afterwards, and the screening also in `screening`. */
  async function lookAtServer(
    referral: ReferralNotification,
    isExamining = () => draft.hasUnsavedEdits.value,
  ) {
    isUnanswered = false
    await counted(
      Promise.all([
        findPrimaryRecord(referral, user, noAnswer).then(found => (screening = found ?? screening)),
        findCase(referral, user, { isExamining, noAnswer }),
      ]),
    )
  }

  function counted<Answer>(question: Promise<Answer>) {
    asking += 1
    return question.finally(() => (asking -= 1))
  }

  /** Where the officer goes on. */
  function openingStep(stored: SecondaryCase | null, rows: CaseRows | null, hadDraft: boolean) {
    if (!stored || !rows) return 1
    if (isClosed.value) return 4
    const unfinished = hadDraft ? CASE_STEPS.find(({ n }) => sectionState(n) !== 'full') : undefined
    const savedStep = resumeStep({
      ...rows,
      analysed: Boolean(stored.syndrome_classification && stored.risk_level),
      identitySaved: (stored.traveler_full_name?.trim().length ?? 0) >= 2,
    })
    return unfinished?.n ?? savedStep
  }

  /**
   * Asks what others have found since, while the form stays in view. A save waits for the answer,
   * since it would undo what the form does not show yet.
   */
  async function followColleagues() {
    const referral = records.referral.value
    if (!referral || isClosed.value) return records.followStoredCase()
    shownAnswers = draft.answers.value
    const look = lookAtServer(referral)
    await inTurn(async () => {
      await Promise.race([look, promiseTimeout(PATIENCE_MS)])
      await takeNews()
    })
    await takeAnswersOf(look)
  }

  /**
   * A decision is to be signed in the knowledge of what others have found. Tells whether the form has
   * taken in any of it meanwhile.
   */
  async function lookBeforeFiling(): Promise<boolean> {
    const referral = records.referral.value
    if (!referral || !isOnline.value) return false
    const before = newsTaken
    const news = takeOthersFindings(referral, user)
      .then(() => inTurn(takeNews))
      .catch(error => caseLog.warn('No look before filing', error))
    await Promise.race([news, promiseTimeout(PATIENCE_MS)])
    return newsTaken > before
  }

  /** Nobody waits for these: they come in beneath what the officer has done since. */
  const takeNewsOf = (look: Promise<unknown>) => look.then(() => inTurn(takeNews))
  const takeAnswersOf = (look: Promise<unknown>) =>
    Promise.all([takeNewsOf(look), takeFresherDeclaration()])

  /** Adds no question to one that is still on its way. */
  async function askAgain() {
    const isInView = document.visibilityState === 'visible'
    if (asking > 0 || !isInView || !isOnline.value) return
    const referral = records.referral.value
    if (!referral) return isUnanswered && _doInitPage()
    if (!isEditable.value) return
    if (isUnanswered) await takeAnswersOf(lookAtServer(referral))
    // Whoever has had the form before them may be examining: a mere close does not lock them out.
    else await takeNewsOf(lookAtServer(referral, () => true))
  }

  /** Takes in what is stored by now, beneath the officer's own changes and at the step in view. */
  async function takeNews() {
    const referral = records.referral.value
    if (!referral || !isEditable.value) return
    const stored = await storedCaseOf(referral)
    const rows = stored && (await readCaseRows(stored.client_uuid))
    if (!stored && records.secondaryCase.value) return
    const isScreeningNews = isWholeScreening(screening) && !isWholeScreening(records.primary.value)
    const isCaseNews = stored !== null && rows !== null && draft.isNews({ fields: stored, rows })
    if (isScreeningNews) records.primary.value = screening
    if (stored && (isCaseNews || isCaseFiled(stored))) records.secondaryCase.value = stored
    if (isClosed.value || !(isCaseNews || isScreeningNews)) return
    newsTaken += 1
    holdTaps()
    const begunRows = travelRows.value.filter(row => !row.country_code)
    const pointsOut = showsErrors.value
    draft.fillBeneath(shownAnswers, () => {
      fillForm(referral, stored, rows)
      travelRows.value.push(...begunRows)
      showsErrors.value = pointsOut
    })
  }

  async function takeFresherDeclaration() {
    const known = records.referral.value
    const self_screen = known && (await counted(refreshDeclaration(known, user, noAnswer)))
    const referral = records.referral.value
    if (!referral || !self_screen) return
    records.referral.value = { ...referral, self_screen }
    if (!isEditable.value) return
    const before = draft.answers.value
    draft.withoutEdit(prefillAnswers)
    if (changedPaths(before, draft.answers.value).length > 0) holdTaps()
  }

  /** A tap that was on its way would turn an answer that has just been filled in to its opposite. */
  function holdTaps() {
    if (isShown.value) ignoreTaps()
  }

  function loadAgain() {
    status.value = 'loading'
    return _doInitPage()
  }

  return { loadAgain, lookBeforeFiling, takeNews }
})

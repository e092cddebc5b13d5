import { promiseTimeout } from '@vueuse/core'
import { onScopeDispose, watch } from 'vue'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { logger } from '@/records/logger/logger'
import { isCaseFiled } from '@/records/serverCase'
import { defineScreenState } from '@/shell/screen/screenState'
import { useFollowing } from '@/shell/screen/useFollowing'
import { resumeStep } from '../../caseRules'
import { caseLog } from '../caseLog'
import { RELEVANCE_VERSION, useChecklist } from '../disposition/useChecklist'
import { CASE_STEPS, useSteps } from '../frame/useSteps'
import { useIdentity } from '../identity/useIdentity'
import { useProvenance } from '../prefill/useProvenance'
import { type CaseRows, readCaseRows } from './caseRows'
import {
  findCase,
  findPrimaryRecord,
  findReferral,
  isWholeScreening,
  refreshDeclaration,
  storedCaseOf,
} from './findRecords'
import { useCaseRecords } from './useCaseRecords'
import { useDraft } from './useDraft'
import { useFilling } from './useFilling'

/** An officer stands before the traveller: a slow server holds up a save no longer than this. */
const PATIENCE_MS = 4000
/** What a colleague has found is worth waiting for in the background. */
const NEWS_TIMEOUT_MS = 30_000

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
  /** The answers as they stood when the form last came into view. */
  let shownAnswers = draft.answers.value

  const follow = () => (status.value === 'loaded' ? followColleagues() : _doInitPage())
  useFollowing(follow, { everyMs: 0 })
  // The sync engine may have joined a colleague's case to this phone's.
  watch(
    () => records.secondaryCase.value?.record_version,
    () => inTurn(takeNews),
  )
  // What still arrives after the form has ended finds nothing to fill.
  onScopeDispose(() => (status.value = 'loading'))

  async function _doInitPage() {
    if (isStarting) return
    isStarting = true
    status.value = 'loading'
    records.startedAt.value = performance.now()
    try {
      status.value = (await load()) ? 'loaded' : 'notFound'
    } catch (error) {
      caseLog.error('UNHANDLED ERROR in _doInitPage', error)
      status.value = 'notFound'
    }
    isStarting = false
    logger.timing('secondary', 'open', performance.now() - records.startedAt.value, {
      sources: provenanceSources.value,
      resumed: records.secondaryCase.value !== null,
      relevance_version: RELEVANCE_VERSION,
    })
    if (status.value === 'loaded') await takeFresherDeclaration()
  }

  async function load(): Promise<boolean> {
    const engine = loadDiseaseEngine().catch(error =>
      caseLog.warn('The engine did not load', error),
    )
    const referral = await findReferral(referralUuid, user)
    if (!referral) {
      caseLog.warn('NOTIFICATION NOT FOUND', {
        hint: 'Primary screening may not have synced its notification yet, or the device is offline.',
      })
      return false
    }
    const [primary, stored] = await Promise.all([
      findPrimaryRecord(referral, user),
      findCase(referral, user),
      engine,
    ])
    const rows = stored && (await readCaseRows(stored.client_uuid))

    records.referral.value = referral
    records.primary.value = primary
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
    return true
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
    const isExamining = draft.hasUnsavedEdits.value
    let screening = records.primary.value
    const answered = Promise.all([
      findPrimaryRecord(referral, user).then(found => (screening = found)),
      findCase(referral, user, { isExamining, timeoutMs: NEWS_TIMEOUT_MS }),
    ])
    await inTurn(async () => {
      await Promise.race([answered, promiseTimeout(PATIENCE_MS)])
      await takeNews(screening)
    })
    await answered
    await inTurn(() => takeNews(screening))
    await takeFresherDeclaration()
  }

  /** Takes in what is stored by now, beneath the officer's own changes and at the step in view. */
  async function takeNews(screening = records.primary.value) {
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
    const self_screen = known && (await refreshDeclaration(known, user))
    const referral = records.referral.value
    if (!referral || !self_screen) return
    records.referral.value = { ...referral, self_screen }
    if (isEditable.value) draft.withoutEdit(prefillAnswers)
  }

  return { loadAgain: _doInitPage }
})

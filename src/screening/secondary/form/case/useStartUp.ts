import { whenever } from '@vueuse/core'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { logger } from '@/records/logger/logger'
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { useView } from '@/shell/screen/useView'
import { resumeStep } from '../../caseRules'
import { analyseEvidence } from '../analysis/askEngine'
import { useAnalysis } from '../analysis/useAnalysis'
import { useDeclaredDiseases } from '../analysis/useDeclaredDiseases'
import { caseLog } from '../caseLog'
import { RELEVANCE_VERSION, useChecklist } from '../disposition/useChecklist'
import { useDecision } from '../disposition/useDecision'
import { RESPONSE_OPTIONS, useExposures } from '../exposures/useExposures'
import { CASE_STEPS, useSteps } from '../frame/useSteps'
import { useIdentity } from '../identity/useIdentity'
import { codeAmong } from '../options'
import { usePrefills } from '../prefill/usePrefills'
import { useProvenance } from '../prefill/useProvenance'
import { useSymptoms } from '../symptoms/useSymptoms'
import { type CaseRows, readCaseRows } from './caseRows'
import { readNameDraft } from './draftStorage'
import { findCase, findPrimaryRecord, findReferral, refreshDeclaration } from './findRecords'
import { useCaseRecords } from './useCaseRecords'
import { useDraft } from './useDraft'

/** Finds the referral with all that belongs to it, and then fills the form in one go. */
export const [provideStartUp, useStartUp] = defineScreenState(() => {
  const records = useCaseRecords()
  const { goToStep } = useSteps()
  const { provenanceSources, clearProvenance } = useProvenance()
  const identity = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { restoreDecision, resetDecision } = useDecision()
  const analysis = useAnalysis()
  const { resetDeclaredDiseases } = useDeclaredDiseases()
  const { sectionState } = useChecklist()
  const { withoutEdit, followStoredAnswers, restoreCaseDraft } = useDraft()
  const prefills = usePrefills()
  const { referralUuid, user, status, isEditable } = records

  let isStarting = false
  const { isShown } = useView({
    enter: () => (status.value === 'loaded' ? records.followStoredCase() : _doInitPage()),
  })
  whenever(isOnline, () => isShown.value && status.value === 'notFound' && _doInitPage())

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
    withoutEdit(() => {
      emptyForm()
      if (stored && rows) resume(stored, rows)
      else beginNewCase(referral)
    })
    return true
  }

  /** A page that stayed alive starts anew after its edits were discarded. */
  function emptyForm() {
    clearProvenance()
    analysis.resetAnalysis()
    resetDeclaredDiseases()
    identity.resetIdentity()
    symptoms.initSymptomRows()
    exposures.initExposuresFromCatalog()
    resetDecision()
    goToStep(1)
  }

  function beginNewCase(referral: ReferralNotification) {
    followStoredAnswers()
    prefills.prefillIdentity()
    Object.assign(identity.profile, readNameDraft(referralUuid))
    identity.followAge()
    if (referral.status === 'CLOSED') return
    prefills.prefillAnswers()
    restoreCaseDraft()
  }

  function restoreAnswers(stored: SecondaryCase, rows: CaseRows) {
    identity.restoreIdentity(stored, rows.travel)
    symptoms.restoreSymptoms(stored, rows.symptoms)
    for (const row of rows.exposures) {
      const response = codeAmong(RESPONSE_OPTIONS, row.response) || 'UNKNOWN'
      exposures.prefillExposure({ ...row, response, details: row.details || null })
    }
    restoreDecision(stored, rows.actions)
    analysis.suspected.value = rows.suspected
  }

  function resume(stored: SecondaryCase, rows: CaseRows) {
    restoreAnswers(stored, rows)
    followStoredAnswers()
    if (records.isClosed.value) {
      caseLog.info(`Case is ${stored.case_status} — opened VIEW-ONLY; continue/edit blocked.`)
      return goToStep(4)
    }
    prefills.prefillIdentity()
    prefills.prefillAnswers()
    if (stored.syndrome_classification) {
      // Only the verdict was stored. A substitute must not take the place of a graver one.
      const result = analyseEvidence(analysis.evidence.value)
      if (!result.isSubstitute) analysis.holdAnalysis(result)
    }
    const savedStep = resumeStep({
      ...rows,
      analysed: Boolean(stored.syndrome_classification && stored.risk_level),
      identitySaved: (stored.traveler_full_name?.trim().length ?? 0) >= 2,
    })
    const hadDraft = restoreCaseDraft()
    const unfinished = hadDraft ? CASE_STEPS.find(({ n }) => sectionState(n) !== 'full') : undefined
    goToStep(unfinished?.n ?? savedStep)
  }

  async function takeFresherDeclaration() {
    const known = records.referral.value
    const self_screen = known && (await refreshDeclaration(known, user))
    const referral = records.referral.value
    if (!referral || !self_screen) return
    records.referral.value = { ...referral, self_screen }
    if (isEditable.value) withoutEdit(prefills.prefillAnswers)
  }

  return { loadAgain: _doInitPage }
})

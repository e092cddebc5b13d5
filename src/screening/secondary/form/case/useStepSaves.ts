import { t } from '@/shell/language/translate'
import { hapticError } from '@/shell/plugins/haptics'
import { defineScreenState } from '@/shell/screen/screenState'
import { castrelError } from '@/shell/widgets/toasts'
import { useAnalysisRun } from '../analysis/useAnalysisRun'
import { caseLog } from '../caseLog'
import { useDecision } from '../disposition/useDecision'
import { useSteps } from '../frame/useSteps'
import { identityIssues } from '../identity/profileIssues'
import { useIdentity } from '../identity/useIdentity'
import { useReadingCheck } from '../symptoms/useReadingCheck'
import { type CaseChange, CaseClosedError, saveCase } from './caseWrites'
import { isWholeScreening } from './findRecords'
import { useCaseRecords } from './useCaseRecords'
import { useDraft } from './useDraft'
import { useStartUp } from './useStartUp'
import { useStoredAnswers } from './useStoredAnswers'

/**
 * The buttons that end the first three steps. Each stores on the phone and waits for no network, but
 * for a moment after a return, when a colleague's findings may be on their way.
 */
export const [provideStepSaves, useStepSaves] = defineScreenState(() => {
  const records = useCaseRecords()
  const { primary, secondaryCase, isClosed, inTurn, whileBusy, hold, syncCaseToServer } = records
  const { goToStep } = useSteps()
  const { profile, showsErrors } = useIdentity()
  const { decision } = useDecision()
  const { answers, withGivers, markSaved } = useDraft()
  const { takeNews } = useStartUp()
  const { identityAnswers, symptomAnswers, allAnswers } = useStoredAnswers()
  const acceptsReading = useReadingCheck()
  const runAnalysis = useAnalysisRun()

  /** Notes the steps that are saved while nobody at this phone knows what the screener has found. */
  function withScreeningNote(change: CaseChange): CaseChange {
    const { fields, rows = {} } = change
    const saved = Object.keys(rows)
    const earlier = secondaryCase.value?.steps_without_screening ?? []
    const others = earlier.filter(step => !saved.includes(step))
    const steps_without_screening = isWholeScreening(primary.value) ? others : [...others, ...saved]
    return { ...change, fields: { ...fields, steps_without_screening } }
  }

  /** Tells whether it was stored. A case that was closed meanwhile shows as closed. */
  async function store(takeChange: () => CaseChange, failure: string): Promise<boolean> {
    try {
      const opened = await records.ensureCase()
      const [change, written] = [withScreeningNote(withGivers(takeChange())), answers.value]
      hold({ secondaryCase: await saveCase(opened.secondaryCase, change) })
      markSaved(change, written)
      return true
    } catch (error) {
      if (error instanceof CaseClosedError) hold({ secondaryCase: error.stored })
      else caseLog.warn(failure, error)
      return false
    }
  }

  function tellNotSaved() {
    if (!isClosed.value) void castrelError(t('This step was not saved · Try again'))
  }

  /** Missing answers are pointed out, but only filing insists on them. */
  async function saveIdentity() {
    showsErrors.value = true
    if (identityIssues(profile).length > 0) hapticError()
    const isStored = await store(identityAnswers, 'saveStep1: failed to save; staying on the step')
    if (!isStored) return tellNotSaved()
    goToStep(2)
    void syncCaseToServer()
  }

  /** Goes on even when it fails: the next step stores the same answers again. */
  async function saveSymptoms() {
    if (!acceptsReading()) return
    if (await store(symptomAnswers, 'saveStep2: failed to save (non-fatal)'))
      void syncCaseToServer()
    goToStep(3)
  }

  async function saveAndAnalyse() {
    if (!acceptsReading()) return
    if (!(await store(allAnswers, 'saveStep3: failed to save exposures; staying on the step'))) {
      return tellNotSaved()
    }
    // The case may hold findings of others that the form does not show yet.
    await takeNews().catch(error => caseLog.warn('saveStep3: analysing what the form shows', error))
    runAnalysis()
    const { syndrome_classification, risk_level } = decision
    const fields = { syndrome_classification, risk_level: risk_level || null }
    await store(() => ({ fields }), 'saveStep3: could not keep the verdict on the case')
    goToStep(4)
    void syncCaseToServer()
  }

  const save = (step: () => Promise<unknown>) => whileBusy('save', () => inTurn(step))

  return {
    saveStep1AndNext: () => save(saveIdentity),
    saveStep2AndNext: () => save(saveSymptoms),
    saveStep3AndAnalyse: () => save(saveAndAnalyse),
  }
})

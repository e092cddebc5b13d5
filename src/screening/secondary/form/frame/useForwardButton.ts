/*
 * Works out the label, the hint and the action of the button that leads to the next step. Each
 * step has its own function, and a computed value calls the one for the step in view unless the
 * form is busy. A flag beside it marks the short time after a step change in which a tap may still
 * be meant for the button before.
 */
import { useTimeoutFn } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import { t, tf } from '@/shell/language/translate'
import { UNREAD_MS } from '@/shell/widgets/sheets/ignoreTaps'
import { useAnalysis } from '../analysis/useAnalysis'
import { useCaseRecords } from '../case/useCaseRecords'
import { useStepSaves } from '../case/useStepSaves'
import { useChecklist } from '../disposition/useChecklist'
import { useExposures } from '../exposures/useExposures'
import { useFiling } from '../filing/useFiling'
import { useIdentity } from '../identity/useIdentity'
import { useSymptoms } from '../symptoms/useSymptoms'
import { type Step, useSteps } from './useSteps'

interface ForwardButton {
  label: string
  hint?: string
  /** Missing while the step is not ready; the label then says what is needed. */
  press?: () => unknown
}

/** The one button that leads on from the step in view. */
export function useForwardButton() {
  const { isBusy } = useCaseRecords()
  const { step, goToStep } = useSteps()
  const { profileProblems } = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { result } = useAnalysis()
  const { readyToFile, fileButtonLabel } = useChecklist()
  const saves = useStepSaves()
  const { dispositionCase } = useFiling()

  // Missing answers are only named in the hint. The button can still be pressed, unlike those of
  // steps 2 and 3, which have no action until something is answered.
  function leaveIdentity(): ForwardButton {
    const missing = profileProblems.value.map(text => t(text)).join(' · ')
    const hint = missing
      ? tf('Still missing: {missing}', { missing })
      : t('Save and continue to symptoms')
    return { label: t('Save & continue'), hint, press: saves.saveStep1AndNext }
  }

  function leaveSymptoms(): ForwardButton {
    if (symptoms.answeredRows.value.length > 0) {
      return { label: t('Next'), hint: t('Continue to exposures'), press: saves.saveStep2AndNext }
    }
    const hint = t('Mark at least one symptom Yes or No before continuing.')
    return { label: t('Assess at least one symptom'), hint }
  }

  function leaveExposures(): ForwardButton {
    if (exposures.answers.size > 0) {
      const hint = t('Run intelligence analysis')
      return { label: t('Analyse →'), hint, press: saves.saveStep3AndAnalyse }
    }
    const hint = t('Answer at least one exposure question before continuing.')
    return { label: t('Answer at least one exposure'), hint }
  }

  // Functions rather than finished buttons, so that only the step in view is evaluated and
  // tracked.
  const buttons: Record<Step, () => ForwardButton> = {
    1: leaveIdentity,
    2: leaveSymptoms,
    3: leaveExposures,
    4: () => ({
      label: t('Review complete — Disposition →'),
      press: result.value ? () => goToStep(5) : undefined,
    }),
    5: () => ({
      label: fileButtonLabel.value,
      press: readyToFile.value ? dispositionCase : undefined,
    }),
  }

  const forward = computed<ForwardButton>(() => {
    // While busy there is no action, which keeps a second tap from starting the same save again.
    // Step 4 keeps its own button throughout.
    if (!isBusy.value || step.value === 4) return buttons[step.value]()
    return { label: step.value === 3 ? t('Analysing…') : t('Saving…') }
  })

  /** The step has just changed, and a tap still means the button of the step before. */
  const isUnread = ref(false)
  // Not started at once, because the first step shown has no button before it.
  const reading = useTimeoutFn(() => (isUnread.value = false), UNREAD_MS, { immediate: false })
  watch(step, () => {
    isUnread.value = true
    // Starting again cancels a running timer, so after two quick changes the time counts from the
    // second.
    reading.start()
  })

  return { forward, isUnread }
}

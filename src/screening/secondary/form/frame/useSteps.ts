/*
 * Holds the number of the step in view and logs how long each step was open when it is left.
 * Others can read the step but change it only through goToStep and goBack.
 */
import { readonly, ref, watch } from 'vue'
import { logger } from '@/records/logger/logger'
import { defineScreenState } from '@/shell/screen/screenState'

export const CASE_STEPS = [
  { n: 1, label: 'Identity & travel' },
  { n: 2, label: 'Symptoms' },
  { n: 3, label: 'Exposures' },
  { n: 4, label: 'Analysis' },
  { n: 5, label: 'Disposition' },
] as const

export type Step = (typeof CASE_STEPS)[number]['n']

/** The step in view. Any step can be reached at any time: only saving and filing check anything. */
export const [provideSteps, useSteps] = defineScreenState(() => {
  const step = ref<Step>(1)

  function goToStep(wanted: number) {
    // An unknown number changes nothing, so goBack on step 1 asks for 0 and stays.
    step.value = CASE_STEPS.find(({ n }) => n === wanted)?.n ?? step.value
  }

  let changedAt = performance.now()
  watch(step, (to, from) => {
    logger.timing('secondary', 'section', performance.now() - changedAt, { from, to })
    changedAt = performance.now()
  })

  return { step: readonly(step), goToStep, goBack: () => goToStep(step.value - 1) }
})

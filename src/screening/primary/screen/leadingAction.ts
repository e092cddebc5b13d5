import { isFever } from '@/records/temperature'
import type { CaptureDerived } from '../capture'
import type { CaptureState } from '../captureState'

export type LeadingAction = 'read' | 'next' | 'symptomatic' | 'save'

/** Of all the buttons at the foot of the screen one leads at a time: what the officer does next. */
export function leadingAction(state: CaptureState, derived: CaptureDerived): LeadingAction | null {
  const { activeStep, pasteOpen, form } = state
  const isLastStep = activeStep === derived.steps.at(-1)
  if (activeStep === 'who' && pasteOpen) return 'read'
  if (isFever(derived.parsedTemperature) && form.symptoms !== 1) return 'symptomatic'
  // Whoever is followed up is asked for symptoms first, though the save does without the answer.
  const isHealthAhead = derived.followUp.required && form.symptoms === null && !isLastStep
  if (derived.unmetRequirements.length === 0 && !isHealthAhead) return 'save'
  return activeStep === null || isLastStep ? null : 'next'
}
